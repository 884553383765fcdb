/**
 * Waits until all work has ended, even if some of it fails. Otherwise a second try could overtake calls of the first.
 */
export async function allEnded(works: Iterable<unknown>): Promise<void> {
  const failed = (await Promise.allSettled(works)).find((end) => end.status === 'rejected');
  if (failed) throw failed.reason;
}
