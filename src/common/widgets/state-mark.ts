import {
  mdiAlert,
  mdiAlertOctagon,
  mdiCheckCircle,
  mdiClockOutline,
  mdiHelpCircle,
  mdiMinusCircleOutline,
  mdiPencil,
} from '@quasar/extras/mdi-v7';

/** Icon and color for each state. A mark always has an icon and a word, as not everybody sees the color. */
export const STATE_LOOKS = {
  ok: [mdiCheckCircle, 'positive'],
  warn: [mdiAlert, 'warning'],
  bad: [mdiAlertOctagon, 'negative'],
  unclear: [mdiHelpCircle, 'negative'],
  off: [mdiMinusCircleOutline, 'secondary'],
  waiting: [mdiClockOutline, 'warning'],
  changed: [mdiPencil, 'primary'],
} as const;

export type State = keyof typeof STATE_LOOKS;
