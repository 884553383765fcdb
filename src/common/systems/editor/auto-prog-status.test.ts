/*
 * Tests the watch on an order against a scripted gateway and fake timers, so that minutes of
 * polling pass at once. Each test starts a watch, moves the clock and checks the reads, the status
 * on the editor and how the promise settled. The last test also covers the alert after the user
 * has left.
 */
import { HttpFailure, transport } from '@/common/api/http';
import { alerts } from '@/common/ui/alerts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope, reactive } from 'vue';
import { type AutoProgStatus, autoProgWatch } from './auto-prog-status';
import type { SystemScreen } from './screen';
import { tellTemplateEnd } from './template-end';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A watch on an order that goes through these states, one a read; the last one stays. */
function watch(...states: AutoProgStatus['Status'][]) {
  // The answer is taken from the list as soon as a read is called, even if a newer watch then
  // discards it.
  const read = vi.fn<() => Promise<AutoProgStatus>>(async () => ({
    Status: states.length > 1 ? states.shift()! : states[0],
  }));
  // The watch registers its cleanup with the active scope, so `scope.stop()` stands for leaving
  // the page.
  const scope = effectScope();
  const editor = reactive({
    panel: { id: 5013 },
    controlSystem: { name: 'Home' },
    dealerService: { getAutoProgStatus: read },
  }) as never;
  // The watch writes `autoProgStatus` to the same editor that it is merged into, so the tests can
  // read it there.
  const { checkAutoProgStatus } = scope.run(() => Object.assign<SystemScreen, object>(editor, autoProgWatch(editor)))!;
  const ended = vi.fn<(end: unknown) => void>();
  const start = () =>
    void checkAutoProgStatus().then(
      () => ended('complete'),
      (reason) => ended(reason),
    );
  start();
  return { read, scope, editor: editor as SystemScreen, ended, start };
}

test.each([
  [['new', 'running', 'complete'], 'complete', 3],
  [['retry', 'fail'], 'fail', 2],
] as const)('the order that goes %s ends with %s', async (states, end, reads) => {
  const { read, ended } = watch(...states);
  // Reads happen at 0, 3000 and 6000 ms, and the end is reported one pause after the last: at 9000
  // ms for three states, not a millisecond earlier.
  await vi.advanceTimersByTimeAsync(reads * 3000 - 1);
  expect(ended).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(ended.mock.calls).toEqual([[end]]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(read).toHaveBeenCalledTimes(reads);
});

test('an order that never ends is given up after ten minutes', async () => {
  const { read, ended } = watch('running');
  await vi.advanceTimersByTimeAsync(3_600_000);
  // One read at the start and 200 repeats, 3 seconds apart, make ten minutes. After that the
  // promise stays pending, so `ended` is not called.
  expect(read).toHaveBeenCalledTimes(201);
  expect(ended).not.toHaveBeenCalled();
});

test('the watch goes on if the gateway fails at its first question', async () => {
  const { read, ended, start } = watch('running', 'running', 'complete');
  // The watch started by the helper has already used up one 'running'. The failure meets the first
  // read of the watch that replaces it, which asks again instead of rejecting.
  read.mockRejectedValueOnce(new HttpFailure(502));
  start();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(ended.mock.calls).toEqual([['complete']]);
});

test('a lost answer does not end the watch, and a new watch takes the place of the old one', async () => {
  const { read, scope, editor, ended, start } = watch('running');
  await vi.advanceTimersByTimeAsync(1000);
  start();
  // Due at 4000 ms, in the second watch. It already knows a state, so 'running' stays.
  read.mockRejectedValueOnce('no answer');
  await vi.advanceTimersByTimeAsync(3000);
  expect(editor.autoProgStatus).toEqual({ Status: 'running' });
  read.mockResolvedValueOnce({ Status: 'retry' });
  await vi.advanceTimersByTimeAsync(3000);
  expect(editor.autoProgStatus).toEqual({ Status: 'retry' });
  // The same failure on a first read, with no state known yet, resets the status and rejects. The
  // two replaced watches never settle, hence a single call of `ended`.
  read.mockRejectedValueOnce('no answer');
  start();
  await vi.advanceTimersByTimeAsync(0);
  expect(editor.autoProgStatus).toEqual({ Status: 'unknown' });
  expect(ended.mock.calls).toEqual([['no answer']]);
  start();
  await vi.advanceTimersByTimeAsync(0);
  // Forgets the earlier reads but keeps the scripted answers, so only reads after the stop would
  // count.
  read.mockClear();
  scope.stop();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(read).not.toHaveBeenCalled();
});

test('who leaves while a template is on its way is told how that ends, unless the page is open again', async () => {
  transport.auth_token = 'anything';
  const { read, scope, editor } = watch('running');
  scope.run(() => tellTemplateEnd(editor));
  await vi.advanceTimersByTimeAsync(0);
  scope.stop();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(alerts).toEqual([]);
  read.mockResolvedValue({ Status: 'fail' });
  await vi.advanceTimersByTimeAsync(20_000);
  // `splice` also empties the shared list, so that the check at the end starts from nothing.
  expect(alerts.splice(0)).toMatchObject([{ title: 'Home', text: 'Auto Programming Failed', stays: true }]);

  const again = watch('running', 'complete');
  again.scope.run(() => tellTemplateEnd(again.editor));
  await vi.advanceTimersByTimeAsync(0);
  again.scope.stop();
  // A second scope on the same editor stands for the page being opened again before the order
  // completes.
  effectScope().run(() => tellTemplateEnd(again.editor));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(alerts).toEqual([]);
});
