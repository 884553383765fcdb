import { isUnanswered } from '@/common/api/http';
import type { OnProgress } from '@/common/api/job-service';
import type { Step } from '@/common/connections/progress';
import { lastRun } from '@/common/lib/last-run';
import { refusal } from '@/common/ui/failures';
import { useTimeoutFn } from '@vueuse/core';
import { computed, onScopeDispose, reactive, ref } from 'vue';
import type { Devices } from './use-devices';

const UNKNOWN =
  'No answer came. The panel may still be waiting for a device: press its button, then close this and look at the list.';
/** How long the success is shown, in milliseconds. */
const SHOWN_FOR = 5000;

/**
 * A dialog in which the panel waits for a device to be added or removed. If it is closed early, the panel continues. If
 * the work fails, it can be tried again.
 */
export function usePanelWait(list: Devices, close: () => void) {
  const isClosed = lastRun()();
  const state = ref<'ready' | 'running' | 'done'>('ready');
  /** The steps that the panel has reported so far. */
  const messages = ref<string[]>([]);
  const steps = computed(() =>
    messages.value.map((title, place): Step => {
      const isNow = state.value === 'running' && place === messages.value.length - 1;
      return { title, state: isNow ? 'now' : 'done', details: [] };
    }),
  );
  const closing = useTimeoutFn(close, SHOWN_FOR, { immediate: false });
  let isUnknown = false;
  onScopeDispose(() => {
    if (state.value === 'done' || isUnknown) void list.refresh();
  });

  async function run(work: (onProgress: OnProgress) => Promise<unknown>): Promise<void> {
    state.value = 'running';
    messages.value = ['Asking the panel'];
    try {
      await work(({ details }) => {
        if (details?.message && details.message !== messages.value.at(-1)) messages.value.push(details.message);
      });
    } catch (failure) {
      state.value = 'ready';
      isUnknown ||= isUnanswered(failure);
      throw isUnanswered(failure) ? refusal(UNKNOWN) : failure;
    }
    state.value = 'done';
    if (isClosed()) return list.refresh();
    closing.start();
    await list.reading.read();
  }

  return reactive({ state, steps, run });
}
export type PanelWait = ReturnType<typeof usePanelWait>;
