/*
 * Shows a dealer's pending payments, calculates what an amount costs with its fee, and charges a
 * payment source. Amounts are in cents, and each route demands the right to make payments.
 * Calculating a cost changes nothing here; a charge is made only after the source, the amount and
 * the email were checked against the account and the caller.
 */
import type { ChargeOrder, CostOrder, PendingPayment } from '@/common/api/billing';
import { bodyOf, routeGroup } from '../access/service';
import { refuse } from '../core/errors';
import { check, isRecord, oneOf } from '../core/records';
import { accountOf, owed } from '../world/billing/accounts';
import { charge, pendingOf, WEB, withFee } from '../world/billing/payments';

const service = routeGroup();

/**
 * Gives false for a good amount, otherwise the complaint. 250 passes, but 0, -5, 2.5 and the text
 * '250' don't.
 */
const isCents = (amount: unknown) => !(Number.isInteger(amount) && Number(amount) > 0) && 'is no sum in whole cents';

/** The pending payments of the caller's own dealer, as the call names none. */
service.get('/payments/pending', (call) => {
  const { accessible_id } = call.var.caller.must('canMakeDealerPayments').login;
  const pending = pendingOf(call.var.world, accessible_id);
  return call.json(
    pending.map(({ at, cents }): PendingPayment => ({ amount: cents, created_at: new Date(at).toISOString() })),
  );
});

service.post('/adjusted_cost', async (call) => {
  call.var.caller.must('canMakeDealerPayments');
  // A missing amount becomes 0, which isCents refuses like any other wrong sum.
  const { amount = 0, modifiers } = await bodyOf<CostOrder>(call);
  check({ amount }, { amount: [isCents] });
  if (!isRecord(modifiers)) throw refuse(422, { modifiers: ['are missing'] });
  const { past_due, account_type } = modifiers as CostOrder['modifiers'];
  return call.json({ total: withFee(amount, Number(past_due) || 0, String(account_type)) });
});

service.post('/payments/orbipay', async (call) => {
  const { world, caller } = call.var;
  const { payment_source_id = 0, amount = 0, dealer_id, description = WEB, email } = await bodyOf<ChargeOrder>(call);
  const { id } = caller.dealer(dealer_id);
  caller.must('canMakeDealerPayments', id);
  const account = accountOf(world, id);
  // A deactivated source counts as not found, so both cases get the same complaint.
  const source = account.sources.find((one) => one.id === payment_source_id && !one.is_deactivated);
  check(
    { payment_source_id, amount, email },
    {
      payment_source_id: [() => !source && 'is no active source of this dealer'],
      amount: [isCents, () => amount > owed(account) && 'is more than is owed'],
      email: [oneOf(caller.login.email)],
    },
  );
  // The check has already refused a missing source, so it exists here. The charge itself can still
  // fail, which is answered with 422.
  const { cents, error } = charge(world, account, source!, amount, String(description));
  if (error) throw refuse(422, error);
  return call.json({ amount: cents, description });
});

export default service;
