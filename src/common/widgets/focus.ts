import { useTimeoutFn } from '@vueuse/core';
import { nextTick } from 'vue';

/** Focuses the element with this id, after the changes of the current event were drawn. */
export const focus = (id: string): void => {
  setTimeout(() => document.getElementById(id)?.focus());
};

/**
 * Focuses the first field of a new phone screen after it has slid in, as this opens the keyboard. Does nothing if the
 * user has focused something else by then.
 */
export function focusFirstField(id: string): void {
  let start: Element | null;
  void nextTick(() => (start = document.activeElement));
  useTimeoutFn(() => {
    const field = document.getElementById(id);
    const { activeElement: place } = document;
    const isFree = place === start || place?.contains(field); // a dialog takes the focus itself as it opens
    if (isFree && !place?.matches('input, textarea')) field?.focus();
  }, 500);
}
