import { useEventListener } from '@vueuse/core';
import { ref } from 'vue';

/** True while the browser prints. A list that draws only a part of its rows must draw all of them then. */
export function useOnPaper() {
  const isOnPaper = ref(false);
  useEventListener('beforeprint', () => (isOnPaper.value = true));
  useEventListener('afterprint', () => (isOnPaper.value = false));
  return isOnPaper;
}
