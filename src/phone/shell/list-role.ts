import type { Directive } from 'vue';

/** Names a virtual list. Its rows lie in an element of the kit's own, which has to be the list: it can take the focus. */
export const vListOf: Directive<HTMLElement, string> = (list, { value }) => {
  list.role = 'none';
  const rows = list.querySelector('.q-virtual-scroll__content')!;
  rows.role = 'list';
  rows.ariaLabel = value;
};
