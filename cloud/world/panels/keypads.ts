/** A text that a keypad shows instead of its own. */
interface Shown {
  readonly panel: number;
  readonly keypad: string;
  readonly type: string;
  readonly text: string;
  readonly at: string;
}

/** The texts that were sent to keypads and not cleared yet. */
export const keypads = () => new Map<string, Shown>();
