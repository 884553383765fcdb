type IsReason = () => boolean;
/** Each tells whether closing the page now would lose something: work that it would cut off, or unsaved text. */
const reasons = { work: new Set<IsReason>(), text: new Set<IsReason>() };
const isAny = (of: Set<IsReason>) => [...of].some((isReason) => isReason());
/** Whether closing the page now would cut off running work. */
export const isAtWork = (): boolean => isAny(reasons.work);

let areDraftsStored = false;
/** The page is about to be reloaded, and its unsaved text is stored: the browser warns only of running work. */
export const noteDraftsStored = (now: boolean): void => {
  areDraftsStored = now;
};
const warn = (event: Event) => {
  if (isAtWork() || (!areDraftsStored && isAny(reasons.text))) event.preventDefault();
};

/**
 * As long as there is this reason, the browser asks before it closes the page, and so does signing out. Returns a
 * function that takes the reason back.
 */
export function askBeforeClosing(isReason: IsReason, about: keyof typeof reasons = 'work'): () => void {
  reasons[about].add(isReason);
  addEventListener('beforeunload', warn);
  return () => void reasons[about].delete(isReason);
}
/** The user has agreed to lose all that: the browser must not ask again. */
export const closeFreely = (): void => removeEventListener('beforeunload', warn);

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
