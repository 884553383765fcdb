import { useTimeoutFn } from '@vueuse/core';

/** Gives the keyboard to the element with this id, once what the present event draws is there. */
export const focus = (id: string): void => {
  setTimeout(() => document.getElementById(id)?.focus());
};

/** The keyboard comes up when the new screen stands still. Who types by then goes on in that field. */
export const beginAt = (id: string): void =>
  void useTimeoutFn(() => {
    if (!document.activeElement?.matches('input, textarea')) focus(id);
  }, 500);
