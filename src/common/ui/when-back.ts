import { log } from '@/common/lib/log';
import { useDocumentVisibility } from '@vueuse/core';
import { watch } from 'vue';

/**
 * Runs `work` each time the user returns to the window, until the screen is left. By then the data on the screen may be
 * hours old. Failures only go into the log, because the user has not asked for anything.
 */
export function whenBack(work: () => Promise<unknown>): void {
  const visibility = useDocumentVisibility();
  watch(visibility, () => {
    if (visibility.value === 'visible') work().catch(log.debug);
  });
}
