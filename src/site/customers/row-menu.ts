/** What can be done with one row of a table. */
export interface RowAction {
  readonly label: string;
  /** Who is here has the right to it. */
  readonly may: boolean;
  readonly run: () => unknown;
  readonly class?: string;
}
