import { untilWorkEnds } from '@/common/lib/hold-page';
import { log } from '@/common/lib/log';
import { useDocumentVisibility } from '@vueuse/core';
import { onScopeDispose, watch } from 'vue';

/** Read the data of the open screens. */
const readers = new Set<() => Promise<unknown>>();

/** Failures only go into the log, because the user has not asked for anything. */
const readQuietly = (read: () => Promise<unknown>) => read().catch(log.debug);
/** Reads the data of the open screens again. */
export const readScreens = () => Promise.all([...readers].map(readQuietly));

/**
 * Runs `read` each time the user returns to the window, until the screen is left. By then the data on the screen may be
 * hours old. Also runs it when all has arrived that they were still sending when the screen opened.
 */
export function whenBack(read: () => Promise<unknown>): void {
  readers.add(read);
  onScopeDispose(() => readers.delete(read));
  void untilWorkEnds()?.then(() => readers.has(read) && readQuietly(read));
  const visibility = useDocumentVisibility();
  watch(visibility, () => visibility.value === 'visible' && readQuietly(read));
}
