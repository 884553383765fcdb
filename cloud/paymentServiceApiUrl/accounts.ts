/*
 * Lets a dealer connect an account in steps that share one random key. The oauth route checks the
 * caller and stores the dealer with the return address under that key, so the page that follows
 * needs no session. Posting the form uses the key up, records the dealer if the answer is to
 * connect, and sends the browser back. The status route reads the same record.
 */
import type { PaymentAccount } from '@/common/api/store';
import { html } from 'hono/html';
import { type Call, routeGroup, formOf } from '../access/service';
import { notFound, refuse } from '../core/errors';
import { ownAddress } from '../core/own-address';
import { page } from '../core/page';
import { connecting, paymentAccounts } from '../world/store/payment-accounts';

const service = routeGroup();

/** Answers 404 if the dealer has never connected an account. */
service.get('/api/v1/dealers/:dealer', (call) => {
  const { id } = call.var.caller.dealer(call.req.param('dealer'));
  if (!call.var.world.of(paymentAccounts).has(id)) throw notFound();
  return call.json({ dealer: { velsor_id: id, stripe_connected: true } } satisfies PaymentAccount);
});

/** Only this address contains the session. The browser is sent on at once to one without it. */
service.get('/oauth', (call) => {
  const { world, caller } = call.var;
  if (caller.login.accessible_type !== 'Dealer') throw refuse(403, 'Only a dealer connects an account.');
  const dealer = caller.must('canEditOnDemandPricing').login.accessible_id;
  const key = crypto.randomUUID();
  // The address is checked before anything is stored, so a refused one leaves no entry behind.
  world.of(connecting).set(key, { dealer, back: ownAddress(call, call.req.query('redirect_uri') ?? '') });
  return call.redirect(`connect?key=${key}`);
});

function begun(call: Call) {
  const key = call.req.query('key') ?? '';
  const found = call.var.world.of(connecting).get(key);
  if (!found) throw notFound();
  return { key, ...found };
}

service.get('/connect', (call) => {
  // Called only for its 404: without an entry, the form could not be answered.
  begun(call);
  return call.html(
    page(
      'Connect an account',
      html` <p>What you sell will be paid to this account.</p>
        <form method="post">
          <button name="answer" value="connect">Connect</button>
          <button name="answer" value="cancel">Cancel</button>
        </form>`,
    ),
  );
});

service.post('/connect', async (call) => {
  const { world } = call.var;
  const { key, dealer, back } = begun(call);
  // A key counts for one answer, also a cancelling one. Posting again gets 404.
  world.of(connecting).delete(key);
  if ((await formOf(call)).answer === 'connect') world.of(paymentAccounts).add(dealer);
  // With 303 the browser reads the return address by GET instead of repeating the post.
  return call.redirect(back, 303);
});

export default service;
