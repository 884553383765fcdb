import type { Right } from '../../access/rights';
import type { Call } from '../../access/service';

/** The dealer in the address, for somebody who may read what new systems get: templates hold the keys of panels. */
export function readerOf({ var: { caller }, req }: Call, user: Right = 'canEditSystems'): number {
  const { id } = caller.dealer(req.param('dealer'));
  if (!caller.may(user, id)) caller.must('canViewDefaultProgramming', id);
  return id;
}
