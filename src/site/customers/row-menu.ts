/** What can be done with one row of a table. */
export interface RowAction {
  readonly label: string;
  /** Whether the user has the right to it. */
  readonly may: boolean;
  readonly run: () => unknown;
  readonly class?: string;
}
