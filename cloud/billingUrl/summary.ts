/*
 * Answers with the balance of a dealer's account in dollars, split into what is past due and what
 * is not.
 */
import type { AccountSummary } from '@/common/api/billing';
import { toDollars } from '@/common/lib/money';
import { accountByCode } from '../access/paying';
import { routeGroup } from '../access/service';
import { owed, pastDue } from '../world/billing/accounts';

const service = routeGroup();

service.get('/api/v1/account/:code/payment/details', (call) => {
  const dealerCode = call.req.param('code');
  const account = accountByCode(call, dealerCode);
  // If 500 is owed and 200 of it is past due, the current charges are 300, so both parts add up to
  // the balance.
  return call.json({
    billingCycle: account.cycle,
    currentBalance: toDollars(owed(account)),
    currentCharges: toDollars(owed(account) - pastDue(account)),
    pastDueCharges: toDollars(pastDue(account)),
    dealerCode,
  } satisfies AccountSummary);
});

export default service;
