import { afterAll } from 'vitest';

/** What a page still meant to do when the tests of its file are over would find no page any more. */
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
