import { useWindowSize } from '@vueuse/core';
import { computed, reactive } from 'vue';

/** The width of the window in four steps, one of which is true. */
export function useInnerWindowSize() {
  const { width } = useWindowSize({ includeScrollbar: true });
  const within = (from: number, to = Infinity) => computed(() => width.value >= from && width.value < to);
  return reactive({
    isXtraSmall: within(0, 768),
    isSmall: within(768, 992),
    isMed: within(992, 1200),
    isLarge: within(1200),
  });
}
