/** Waits for all of them, also where one fails: who tries again must not overtake what is still on its way. */
export async function allEnded(works: Iterable<unknown>): Promise<void> {
  const failed = (await Promise.allSettled(works)).find((end) => end.status === 'rejected');
  if (failed) throw failed.reason;
}
