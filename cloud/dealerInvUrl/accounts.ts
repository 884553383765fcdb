/*
 * Serves the payment account of a dealer: its sources, its auto pay, and the adding and ending of
 * a source. Each route finds the account through accountByCode, which needs a caller; the form
 * route builds that caller itself. Auto pay and the ending of a source both depend on the one
 * source that activeSource returns.
 */
import type { AutoPayOrder, PaymentCustomer } from '@/common/api/billing';
import { accountByCode } from '../access/paying';
import { Caller } from '../access/caller';
import { bodyOf, routeGroup, formOf } from '../access/service';
import { loginOf } from '../access/sessions';
import { notFound, refuse } from '../core/errors';
import { ownAddress } from '../core/own-address';
import { auditRow } from '../world/audit/row';
import { written } from '../world/audit/trail';
import { activeSource, addSource, endSource, pastDue } from '../world/billing/accounts';
import { startAutoPay } from '../world/billing/payments';
import { fundingAccounts } from '../world/billing/processor';

const service = routeGroup();

service.get('/api/v1/CustomerAccount/DealerCode/:code', (call) => {
  const { customer, sources } = accountByCode(call, call.req.param('code'));
  // id and orbipay_id come before the spread, so they stay 0 and null only where customer doesn't
  // bring its own.
  return call.json({
    id: 0,
    orbipay_id: null,
    ...customer,
    payment_sources: sources.map(
      ({ id, remote_id, name, account_sub_type, account_number_masked, is_deactivated }) => ({
        id,
        remote_id,
        name,
        account_sub_type,
        account_number_masked,
        is_deactivated,
      }),
    ),
  } satisfies PaymentCustomer);
});

service.get('/api/v1/autopay/dealer_codes/:code', (call) =>
  call.json({ Enabled: accountByCode(call, call.req.param('code')).autoPay !== null }),
);

service.put('/api/v1/autopay', async (call) => {
  const { dealerCode, enabled, paymentSourceId } = await bodyOf<AutoPayOrder>(call);
  const account = accountByCode(call, dealerCode);
  // Switching off needs neither a source nor a paid account.
  if (!enabled) account.autoPay = null;
  else {
    const source = activeSource(account);
    if (!source || source.id !== paymentSourceId)
      throw refuse(422, { paymentSourceId: ['is no active source of this dealer'] });
    if (pastDue(account)) throw refuse(422, 'What is past due must be paid first.');
    // Sending the same source again changes nothing, so auto pay isn't started a second time.
    if (account.autoPay?.source !== source) startAutoPay(call.var.world, account, source);
  }
  return call.json({ Enabled: account.autoPay !== null });
});

const FUNDING = '/api/v1/Payments/FundingAccount';

/** The browser itself sends this form: the session is one of its fields, and the answer leads back to the site. */
service.post(FUNDING, async (call) => {
  const { world } = call.var;
  const { auth_token, dealerCode, token = '', origination_url = '' } = await formOf(call);
  const caller = new Caller(world, loginOf(world, auth_token));
  const account = accountByCode({ var: { world, caller } }, dealerCode);
  // Comes before the token is used up, so a form with a refused address can be sent again with the
  // same token.
  const back = ownAddress(call, origination_url);
  const funding = world.of(fundingAccounts).get(token);
  if (!funding || funding.customer !== dealerCode) throw refuse(422, { token: ['is unknown'] });
  // A token adds one source only: the same form sent twice finds nothing the second time.
  world.of(fundingAccounts).delete(token);
  const { customer: _, ...source } = funding;
  // Counts the sources already listed: dealer 741 with two of them gets F741-3.
  addSource(world, account, { ...source, remote_id: `F${account.dealer_id}-${account.sources.length + 1}` });
  // Of the source, only the name goes into the log, not the account number or the token.
  const fields = { event_type: 'POST', api: 'payment_methods', concept_item_name: source.name };
  world.of(written).push({ row: auditRow(caller.login, world.clock.now(), { dealer: account.dealer_id }, fields) });
  return call.redirect(back, 303);
});

service.delete(FUNDING, (call) => {
  const account = accountByCode(call, call.req.query('dealerCode'));
  const source = activeSource(account);
  // The query holds text, hence Number. The id of a source that isn't the active one gives a 404,
  // and so does a missing id, which becomes NaN.
  if (!source || source.id !== Number(call.req.query('paymentSourceId'))) throw notFound();
  endSource(account);
  return call.json({});
});

export default service;
