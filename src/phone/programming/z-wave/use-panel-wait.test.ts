/*
 * Checks when `usePanelWait` closes its dialog and has the devices read again, with an effect
 * scope playing the dialog.
 */
import { HttpFailure } from '@/common/api/http';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import type { Devices } from './use-devices';
import { usePanelWait } from './use-panel-wait';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  ['left open, it closes by itself', false, 1],
  ['closed by hand, it closes nothing later', true, 0],
])('after the panel is done: %s', async (_, isClosedByHand, closings) => {
  const list = { refresh: vi.fn<() => void>(), reading: { read: vi.fn<() => void>() } };
  const dialog = effectScope();
  // Closing ends the scope as a real dialog would, and it is this end that refreshes the list.
  const close = vi.fn<() => void>(() => dialog.stop());
  const wait = dialog.run(() => usePanelWait(list as unknown as Devices, close))!;
  await wait.run(() => Promise.resolve());
  expect(list.refresh).not.toHaveBeenCalled();
  // Stopping the scope also cancels the timer of 5000 milliseconds, so `close` is never called.
  if (isClosedByHand) dialog.stop();
  await vi.advanceTimersByTimeAsync(5000);
  expect(close).toHaveBeenCalledTimes(closings);
  expect(list.refresh).toHaveBeenCalledOnce();
});

test('if no answer came, the panel may be at work all the same, and the list is read again', async () => {
  const refresh = vi.fn<() => void>();
  const dialog = effectScope();
  const wait = dialog.run(() => usePanelWait({ refresh } as unknown as Devices, () => {}))!;
  // This failure counts as unanswered, so the wait replaces it with its own message and remembers
  // to refresh when the dialog goes.
  await expect(wait.run(() => Promise.reject(new HttpFailure(-1)))).rejects.toThrow('may still be waiting');
  dialog.stop();
  expect(refresh).toHaveBeenCalledOnce();
});
