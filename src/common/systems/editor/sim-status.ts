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

/** The mark for the status of a SIM. None while the SIM is being changed. */
export const simStatusAlert = (status: string): State | undefined => LOOKS[status];
