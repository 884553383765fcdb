import { mdiEyeOutline, mdiPencilOutline } from '@quasar/extras/mdi-v7';

/** The face of a button that opens a record's form. */
export const wayIn = (mayEdit: boolean) =>
  mayEdit ? { icon: mdiPencilOutline, label: 'Edit' } : { icon: mdiEyeOutline, label: 'View' };
