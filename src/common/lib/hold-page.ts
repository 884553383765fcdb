/** Each tells whether closing the page now would lose something. */
const reasons = new Set<() => boolean>();
const warn = (event: Event) => {
  if ([...reasons].some((isReason) => isReason())) event.preventDefault();
};

/**
 * As long as there is this reason, the browser asks before it closes the page, and so does signing out. Returns a
 * function that takes the reason back.
 */
export function askBeforeClosing(isReason: () => boolean): () => void {
  reasons.add(isReason);
  addEventListener('beforeunload', warn);
  return () => void reasons.delete(isReason);
}
/** The user has agreed to lose all that: the browser must not ask again. */
export const closeFreely = (): void => reasons.clear();

/** The ends of all work that is running. */
const ends = new Set<Promise<void>>();
/** Resolves when all work that is running now has ended, whatever its outcome. Undefined if there is none. */
export const untilWorkEnds = (): Promise<unknown> | undefined => (ends.size ? Promise.all(ends) : undefined);

/** Does work that would be cut off if the page were closed, wherever the user is by then. */
export async function holdPage<T>(work: () => Promise<T>): Promise<T> {
  const letGo = askBeforeClosing(() => true);
  let hasEnded = () => {};
  const end = new Promise<void>((done) => {
    hasEnded = done;
  });
  ends.add(end);
  try {
    return await work();
  } finally {
    ends.delete(end);
    hasEnded();
    letGo();
  }
}
