import type { Directive } from 'vue';

/**
 * Names a virtual list for screen readers. Its role belongs to the inner element of Quasar that holds the rows, because
 * that one can be focused.
 */
export const vListOf: Directive<HTMLElement, string> = (list, { value }) => {
  list.role = 'none';
  const rows = list.querySelector('.q-virtual-scroll__content')!;
  rows.role = 'list';
  rows.ariaLabel = value;
};
