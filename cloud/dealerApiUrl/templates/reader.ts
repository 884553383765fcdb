import type { Right } from '../../access/rights';
import type { Call } from '../../access/service';

/**
 * The dealer in the address, if the caller may read the defaults for new systems. Templates contain the keys of panels.
 */
export function readerOf({ var: { caller }, req }: Call, user: Right = 'canEditSystems'): number {
  const { id } = caller.dealer(req.param('dealer'));
  if (!caller.may(user, id)) caller.must('canViewDefaultProgramming', id);
  return id;
}
