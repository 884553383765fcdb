import { mdiCheckBold } from '@quasar/extras/mdi-v7';
import { QIcon } from 'quasar';
import { h, type VNode } from 'vue';

/** Returns an element and not markup, so that pages never have to insert markup. No caller yet. */
export const checkmark = (input: unknown): VNode | '' =>
  input
    ? h(QIcon, { name: mdiCheckBold, color: 'positive', role: 'img', 'aria-hidden': 'false', 'aria-label': 'Yes' })
    : '';

/** No caller yet. */
export const checkmark_unicode = (input: unknown): string => (input ? '✔' : '');
