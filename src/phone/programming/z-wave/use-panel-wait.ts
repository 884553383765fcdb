import type { OnProgress } from '@/common/api/job-service';
import type { Step } from '@/common/connections/progress';
import { lastRun } from '@/common/lib/last-run';
import { useTimeoutFn } from '@vueuse/core';
import { computed, onScopeDispose, reactive, ref } from 'vue';
import type { Devices } from './use-devices';

/** How long the good end stands there, in milliseconds. */
const SHOWN = 5000;

/**
 * A dialog in which the panel waits for a device that comes or goes. Closed early, the panel's work goes on. Where it
 * fails, the dialog stands as before.
 */
export function usePanelWait(list: Devices, close: () => void) {
  const isClosed = lastRun()();
  const state = ref<'ready' | 'running' | 'done'>('ready');
  /** What the panel has told so far. */
  const told = ref<string[]>([]);
  const steps = computed(() =>
    told.value.map((title, place): Step => {
      const isNow = state.value === 'running' && place === told.value.length - 1;
      return { title, state: isNow ? 'now' : 'done', details: [] };
    }),
  );
  const closing = useTimeoutFn(close, SHOWN, { immediate: false });
  onScopeDispose(() => {
    if (state.value === 'done') void list.refresh();
  });

  async function run(work: (onProgress: OnProgress) => Promise<unknown>): Promise<void> {
    state.value = 'running';
    told.value = ['Asking the panel'];
    try {
      await work(({ details }) => {
        if (details?.message && details.message !== told.value.at(-1)) told.value.push(details.message);
      });
    } catch (failure) {
      state.value = 'ready';
      throw failure;
    }
    state.value = 'done';
    if (isClosed()) return list.refresh();
    closing.start();
    await list.reading.read();
  }

  return reactive({ state, steps, run });
}
export type PanelWait = ReturnType<typeof usePanelWait>;
