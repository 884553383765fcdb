import { wait } from './wait';

/** Each tells whether closing the page now would lose something. */
const reasons = new Set<() => boolean>();
const wouldLose = () => [...reasons].some((isReason) => isReason());
const warn = (event: Event) => {
  if (wouldLose()) event.preventDefault();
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

/** Does work that would be cut off if the page were closed, wherever the user is by then. */
export async function holdPage<T>(work: () => Promise<T>): Promise<T> {
  const letGo = askBeforeClosing(() => true);
  try {
    return await work();
  } finally {
    letGo();
  }
}

/** Resolves when nothing is unsaved, at work or open on the screen, which can then be built anew. */
export async function untilIdle(): Promise<void> {
  while (wouldLose() || document.querySelector('.q-dialog, .q-menu')) await wait(300);
}
