import {
  mdiAlert,
  mdiAlertOctagon,
  mdiCheckCircle,
  mdiClockOutline,
  mdiHelpCircle,
  mdiMinusCircleOutline,
  mdiPencil,
} from '@quasar/extras/mdi-v7';

/** How a state looks: always a shape and a word; the colour only helps to find it. */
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
