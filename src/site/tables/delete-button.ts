import ConfirmButton from '@/common/widgets/confirm-button.vue';
import { mdiTrashCanOutline } from '@quasar/extras/mdi-v7';
import { QIcon } from 'quasar';
import { h, type VNode } from 'vue';

interface Deletion {
  readonly run: () => unknown;
  /** Says which row is deleted, as the buttons of all rows look the same. */
  readonly 'aria-label': string;
  readonly title?: string;
  readonly message: string;
  readonly yes?: string;
  readonly no?: string;
  readonly disable?: boolean;
}

const LOOK = { flat: true, color: 'negative', danger: true, location: 'left', yes: 'Delete', no: 'Cancel' } as const;

/** The button in the last column of a table that deletes the row. It asks beside the button. */
export const deleteButton = (deletion: Deletion): VNode => h(ConfirmButton, { ...LOOK, label: 'Delete', ...deletion });

/** The same with an icon, for tables that have less room. */
export const deleteIcon = (deletion: Deletion & { readonly round?: boolean }): VNode =>
  h(ConfirmButton, { ...LOOK, ...deletion }, () => h(QIcon, { name: mdiTrashCanOutline, size: '18px' }));
