const warn = (event: Event) => event.preventDefault();
let running = 0;

/**
 * Does work that would be cut off if the page were closed, wherever the user is by then: until it ends, the browser asks
 * before it closes the page, and so does signing out.
 */
export async function holdPage<T>(work: () => Promise<T>): Promise<T> {
  if (running++ === 0) addEventListener('beforeunload', warn);
  try {
    return await work();
  } finally {
    if (--running === 0) removeEventListener('beforeunload', warn);
  }
}
