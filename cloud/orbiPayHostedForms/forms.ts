/*
 * Serves the payment form that library.js opens in a frame on a shop's page, and answers what the
 * customer submits. The frame's query string names the shop, the customer and the event, and
 * because the form has no action, the browser posts to the same address and those settings arrive
 * again. A refused entry brings the form back with a reason. An accepted one is stored as a
 * funding account under a new token, and the answering page hands that token to the shop's page.
 */
import { PROPS } from '@/common/config/props';
import { html, raw } from 'hono/html';
import { type Call, routeGroup, formOf } from '../access/service';
import { masked } from '../world/billing/accounts';
import { fundingAccounts } from '../world/billing/processor';
import script from './library.js?raw';

const service = routeGroup();

// The script builds the form's address relative to its own, so this route and `/form` have to stay
// side by side.
service.get('/forms.js', (call) => call.body(script, 200, { 'Content-Type': 'text/javascript' }));

const KINDS = { credit_card: 'Card', checking: 'Checking account', savings: 'Savings account' };
/**
 * Checks own keys, so an inherited name such as "toString" is not taken for a kind.
 */
const isKind = (kind: string): kind is keyof typeof KINDS => Object.hasOwn(KINDS, kind);

const page = (call: Call, body: unknown) =>
  call.html(
    html`<!doctype html>
      <html lang="en">
        <meta name="viewport" content="width=device-width" />
        <title>Payment method</title>
        <style>
          body {
            font: 15px/1.4 system-ui;
            margin: 0;
            padding: 8px;
            color-scheme: light;
          }
          label {
            display: grid;
            gap: 4px;
            margin-bottom: 12px;
          }
          input,
          select,
          button {
            font: inherit;
            padding: 8px;
            box-sizing: border-box;
            width: 100%;
          }
          [role='alert'] {
            color: #b00020;
          }
        </style>
        ${body}
      </html>`,
  );

/** The form for a card or bank account. A number that was refused is not shown again. */
const form = (call: Call, { name = '', kind = '' } = {}, wrong = '') =>
  page(
    call,
    html`<form method="post" autocomplete="off">
      ${wrong && html`<p role="alert">${wrong}</p>`}
      <label
        >Kind<select name="kind">
          ${Object.entries(KINDS).map(([value, text]) => html`<option value="${value}" ${value === kind ? 'selected' : ''}>${text}</option>`)}
        </select></label
      >
      <label>Name<input name="name" value="${name}" maxlength="50" required /></label>
      <label>Number<input name="number" inputmode="numeric" required /></label>
      <button>Save payment method</button>
    </form>`,
  );

/** The customer for whom a known shop opens the form. */
function customerIn(call: Call): string | undefined {
  // Without a `customer` in the query this also gives undefined, and the caller answers as for an
  // unknown shop.
  const { client_key, customer, event } = call.req.query();
  return client_key === PROPS.orbiPayClientId && event === 'create_funding_account' ? customer : undefined;
}
const unknown = (call: Call) => page(call, html`<p role="alert">This shop is not known here.</p>`);

service.get('/form', (call) => (customerIn(call) ? form(call) : unknown(call)));

service.post('/form', async (call) => {
  const customer = customerIn(call);
  if (!customer) return unknown(call);
  const { name = '', kind = '', number: typed = '' } = await formOf(call);
  // Spaces and dashes may be typed: "1234 5678-9012 3456" is checked as 16 digits.
  const number = typed.replace(/[\s-]/g, '');
  const again = (wrong: string) => form(call, { name, kind }, wrong);
  if (!name.trim()) return again('A name is needed.');
  if (!isKind(kind)) return again('This kind is not known.');
  const length = kind === 'credit_card' ? 16 : 9;
  if (!RegExp(`^\\d{${length}}$`).test(number)) return again(`The number must have ${length} digits.`);
  const isCard = kind === 'credit_card';
  if (isCard && number.endsWith('0000')) return again('The card was declined.');

  const token = crypto.randomUUID();
  const account_number_masked = masked(number.slice(-4));
  // Such a card is accepted and stored but marked as failing, whereas one that ends in 0000 is
  // refused at once.
  const fails = isCard && number.endsWith('0001');
  // Stored before the page is returned, because its script passes the token on as soon as it runs.
  // The record holds the masked number, made from the last four digits, and not the full one.
  call.var.world
    .of(fundingAccounts)
    .set(token, { customer, name, account_sub_type: kind, account_number_masked, fails });
  // library.js turns each key of this message into a hidden field of the shop's form, so renaming
  // a key renames a submitted field.
  return page(
    call,
    html`<p>Thank you. The payment method is being saved.</p>
      <script>
        parent.postMessage(${raw(JSON.stringify({ token, account_number_masked }))}, '*');
      </script>`,
  );
});

export default service;
