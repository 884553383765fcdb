import { mdiEyeOutline, mdiPencilOutline } from '@quasar/extras/mdi-v7';

/** The icon and label of a button that opens a record's form. */
export const editOrView = (mayEdit: boolean) =>
  mayEdit ? { icon: mdiPencilOutline, label: 'Edit' } : { icon: mdiEyeOutline, label: 'View' };
