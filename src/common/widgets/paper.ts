import { useEventListener } from '@vueuse/core';
import { ref } from 'vue';

/** True while the browser prints: a list of pages, or one that draws only what is in sight, is whole then. */
export function useOnPaper() {
  const isOnPaper = ref(false);
  useEventListener('beforeprint', () => (isOnPaper.value = true));
  useEventListener('afterprint', () => (isOnPaper.value = false));
  return isOnPaper;
}
