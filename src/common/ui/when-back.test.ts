/*
 * Checks, with effect scopes standing in for screens, that whenBack reads an open screen once
 * after the work under way at its opening has ended, and a closed one not at all.
 */
import { holdPage } from '@/common/lib/hold-page';
import { expect, test, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { whenBack } from './when-back';

/** Work that ends when its `end` is called. */
function begin() {
  let end = () => {};
  const work = holdPage(() => new Promise<void>((done) => (end = done)));
  return async () => {
    end();
    await work;
    // whenBack reads in a follow-up of its own, which may run just after the work has settled.
    await nextTick();
  };
}
function open() {
  const screen = effectScope();
  const read = vi.fn<() => Promise<void>>(async () => {});
  screen.run(() => whenBack(read));
  return { read, close: () => screen.stop() };
}

test('a screen that opens while something is sent is read again when all of it has arrived', async () => {
  const ends = [begin(), begin()];
  const [left, here] = [open(), open()];
  // Stopping the scope takes its read out of the set of readers, so its count stays 0.
  left.close();
  const later = begin();
  await ends[0]();
  expect(here.read).not.toHaveBeenCalled();
  await ends[1]();
  await later(); // begun on the screen itself, which shows that on its own
  expect([here, left].map(({ read }) => read.mock.calls.length)).toEqual([1, 0]);
  here.close();
});
