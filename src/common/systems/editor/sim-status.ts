import type { State } from '@/common/widgets/state-mark';

const LOOKS: Readonly<Record<string, State>> = {
  new: 'ok',
  active: 'ok',
  inactive: 'unclear',
  'inactive-pending': 'unclear',
  error: 'unclear',
  'invalid / unknown': 'unclear',
  unauthorized: 'bad',
};

/** How the status of a SIM is marked. One that is on its way has no mark. */
export const simStatusAlert = (status: string): State | undefined => LOOKS[status];
