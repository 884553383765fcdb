import { mdiCheckBold } from '@quasar/extras/mdi-v7';
import { QIcon } from 'quasar';
import { h, type VNode } from 'vue';

/** Drawn, not written as markup, so that a page shows it without trusting text. */
export const checkmark = (input: unknown): VNode | '' =>
  input
    ? h(QIcon, { name: mdiCheckBold, color: 'positive', role: 'img', 'aria-hidden': 'false', 'aria-label': 'Yes' })
    : '';

export const checkmark_unicode = (input: unknown): string => (input ? '✔' : '');
