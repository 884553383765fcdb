/** What a keypad shows in place of its own text. */
interface Shown {
  readonly panel: number;
  readonly keypad: string;
  readonly type: string;
  readonly text: string;
  readonly at: string;
}

/** What was sent to keypads and not cleared, by all that tells it apart. */
export const keypads = () => new Map<string, Shown>();
