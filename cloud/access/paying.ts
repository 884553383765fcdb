import { notFound } from '../core/errors';
import { type Account, accountOf } from '../world/billing/accounts';
import { dealers } from '../world/dealers/dealers';
import type { Call } from './service';

/** The account of the dealer with that code. Refuses callers who may not pay for it. */
export function accountByCode({ var: { world, caller } }: Pick<Call, 'var'>, code: unknown): Account {
  const dealer = world.of(dealers).find(({ dealer_code }) => dealer_code !== null && dealer_code === String(code));
  if (!dealer || !caller.sees(dealer.id)) throw notFound();
  caller.must('canMakeDealerPayments', dealer.id);
  return accountOf(world, dealer.id);
}
