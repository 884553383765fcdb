import { type MaybeComputedElementRef, unrefElement, useElementSize, useScroll } from '@vueuse/core';
import { computed } from 'vue';
import { useOnPaper } from '../paper';

/** So many rows are drawn without further ado. */
const SHORT = 100;
/** Rows come and go by so many, before they are seen. */
const STEP = 10;
/** The height of a row, as the site's styles have it. */
const REM = 2.0625;

/**
 * Of a long page only the rows in sight are drawn, and as much room as the others need. They are all one line high.
 * On paper all are in sight.
 */
export function useRowsInSight<Row>(box: MaybeComputedElementRef, rows: () => readonly Row[]) {
  const { y } = useScroll(() => unrefElement(box) as HTMLElement | undefined);
  const { height } = useElementSize(box);
  const row = REM * (parseFloat(getComputedStyle(document.documentElement).fontSize) || 16);
  const first = computed(() => Math.max(0, Math.floor(y.value / row / STEP) - 1) * STEP);
  const count = computed(() => (Math.ceil(height.value / row / STEP) + 3) * STEP);
  const isOnPaper = useOnPaper();
  const room = (missing: number) => (missing > 0 ? `${missing * REM}rem` : undefined);

  return computed(() => {
    const all = rows();
    if (all.length <= SHORT || isOnPaper.value) return { rows: all };
    const last = first.value + count.value;
    return { rows: all.slice(first.value, last), above: room(first.value), below: room(all.length - last) };
  });
}
