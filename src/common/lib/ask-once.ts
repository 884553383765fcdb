/**
 * Runs the work when it is first needed, and gives every caller the same result. After a failure, the next call runs it
 * again.
 */
export function askOnce<T>(work: () => Promise<T>): () => Promise<T> {
  let result: Promise<T> | undefined;
  return () =>
    (result ??= work().catch((failure) => {
      result = undefined;
      throw failure;
    }));
}
