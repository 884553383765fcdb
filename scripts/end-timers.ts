import { afterAll } from 'vitest';

/**
 * Stops all timers after the tests of a file. What they started would fail, as the page of the tests is gone by then.
 */
const pending = new Set<NodeJS.Timeout>();
const { setTimeout: begin } = globalThis;
globalThis.setTimeout = Object.assign((...args: Parameters<typeof begin>) => {
  const timer = begin(...args);
  pending.add(timer);
  return timer;
}, begin);
afterAll(() => {
  for (const timer of pending) clearTimeout(timer);
});
