import { useTimeoutFn } from '@vueuse/core';
import { nextTick } from 'vue';

/** Gives the keyboard to the element with this id, once what the present event draws is there. */
export const focus = (id: string): void => {
  setTimeout(() => document.getElementById(id)?.focus());
};

/** The keyboard comes up when the new screen stands still. Who has gone to another place by then stays there. */
export function beginAt(id: string): void {
  let start: Element | null;
  void nextTick(() => (start = document.activeElement));
  useTimeoutFn(() => {
    const field = document.getElementById(id);
    const { activeElement: place } = document;
    const isFree = place === start || place?.contains(field); // a dialog takes the focus itself as it opens
    if (isFree && !place?.matches('input, textarea')) field?.focus();
  }, 500);
}
