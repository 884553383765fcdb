import { useElementSize, useEventListener, useMutationObserver } from '@vueuse/core';
import { type Ref, shallowRef, watch } from 'vue';

/** If a choice shows or hides this many fields at once, the group looks different anyway. */
const MANY = 3;

/** Writes on each field of a group in which column it stands. The styles of `.props` keep it there. */
function hold(group: HTMLElement): void {
  let column = 0;
  let edge: number | undefined;
  const columns = Array.from(group.children, (field) => {
    const { left } = field.getBoundingClientRect();
    if (left !== edge) column++;
    edge = left;
    return column;
  });
  columns.forEach((place, at) => group.children[at].setAttribute('data-column', String(place)));
  group.classList.add('held');
}
const release = (group: Element) => group.classList.remove('held');

/**
 * Keeps fields in their columns while the user edits their group, so that the next click hits the field it was meant
 * for. Otherwise each line that appears below a field makes the browser balance the columns anew.
 */
export function useSteadyColumns(page: Readonly<Ref<HTMLElement | null>>): void {
  const group = shallowRef<HTMLElement | null>(null);
  let count = 0;
  useEventListener(page, 'focusin', ({ target }) => {
    group.value = (target as Element).closest<HTMLElement>('.props');
    if (!group.value) return;
    hold(group.value);
    count = group.value.childElementCount;
  });
  useMutationObserver(
    group,
    () => {
      if (Math.abs(group.value!.childElementCount - count) >= MANY) release(group.value!);
    },
    { childList: true },
  );
  watch(useElementSize(page).width, () => page.value?.querySelectorAll('.held').forEach(release));
}
