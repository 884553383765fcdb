// No caller yet: the names here were agreed on for work to come.

const isPromise = (value: unknown): value is PromiseLike<unknown> =>
  typeof (value as PromiseLike<unknown> | null | undefined)?.then === 'function';

/** Waits until all promises have settled. Rejects with a list of errors, each at the position of its promise. */
async function waitForAllPromisesToResolve(promises?: unknown): Promise<void> {
  if (promises === undefined) return Promise.reject('No promises provided.');
  const all: unknown[] = Array.isArray(promises) ? promises : [promises];
  if (!all.every(isPromise)) return Promise.reject('Not all promises are valid.');
  const outcomes = await Promise.allSettled(all);
  if (outcomes.every(({ status }) => status === 'fulfilled')) return;
  return Promise.reject(outcomes.map((one) => (one.status === 'rejected' ? (one.reason as unknown) : undefined)));
}

export const QueueService = { waitForAllPromisesToResolve };
