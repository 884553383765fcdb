import { afterAll } from 'vitest';

/**
 * Stops all timers after the tests of a file. What they started would fail, as the page of the tests is gone by then.
 */
const begun = new Set<WeakRef<NodeJS.Timeout>>();
const { setTimeout: begin } = globalThis;
globalThis.setTimeout = Object.assign((...args: Parameters<typeof begin>) => {
  const timer = begin(...args);
  begun.add(new WeakRef(timer)); // what it refers to can go once it has ended
  return timer;
}, begin);
afterAll(() => {
  for (const timer of begun) clearTimeout(timer.deref());
});
