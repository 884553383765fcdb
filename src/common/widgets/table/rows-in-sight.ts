import { type MaybeComputedElementRef, unrefElement, useElementSize, useScroll } from '@vueuse/core';
import { computed } from 'vue';
import { useOnPaper } from '../paper';

/** Up to this number, all rows are drawn. */
const SHORT = 100;
/** Rows are added and removed in steps of this number, before they become visible. */
const STEP = 10;
/** The height of a row in the site's styles. */
const REM = 2.0625;

/**
 * Draws only the visible rows of a long page, and empty space for the others. All rows must have the same height. For
 * printing, all rows are drawn.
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
