/*
 * Makes payments, sets up auto pay and replaces a card through the addresses of the cloud, then
 * looks at the balances, the ledger and the log. Orders and ledger count in cents, but summaries
 * in dollars, so 1999 there is 19.99 here. All tests share one cloud, which is reset before each
 * of them.
 */
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const { call, fetch, as, turn } = testCloud();
beforeEach(() => turn('reset'));

/**
 * The active card of dealer 741 after a reset. The id before it belongs to the card that this one
 * replaced.
 */
const CARD = 144_483;
/**
 * A valid order for the first admin. As more is spread last, a test can replace a single field.
 */
const order = (amount: number, more: object = {}) => ({
  payment_source_id: CARD,
  amount,
  dealer_id: 741,
  description: 'VELSOR WEB PYMNT',
  email: 'admin@example.com',
  ...more,
});
type Person = Awaited<ReturnType<typeof as>>;

/**
 * Accounts are found by the dealer's code, such as 70741, while an order names the dealer by its
 * id, 741.
 */
const summaryOf = async (who: Person, code: number) =>
  (await who('GET', `billingUrl/api/v1/account/${code}/payment/details`)).data;
const sourcesOf = async (who: Person, code: number) =>
  (await who('GET', `dealerInvUrl/api/v1/CustomerAccount/DealerCode/${code}`)).data.payment_sources;

test('a payment costs what was announced, lowers the balance at once, and auto pay takes the rest, once', async () => {
  const ada = await as('admin@example.com');
  expect(await summaryOf(ada, 70741)).toMatchObject({ currentBalance: 25.75, pastDueCharges: 10, billingCycle: 1 });
  const autopay = { dealerCode: '70741', enabled: true, paymentSourceId: CARD };
  expect((await ada('PUT', 'dealerInvUrl/api/v1/autopay', autopay)).status).toBe(422); // something is past due

  const modifiers = { past_due: 1000, account_type: 'credit_card' };
  // Paying by this card costs 30 cents more: 1999 becomes 2029.
  expect((await ada('POST', 'paymentsUrl/adjusted_cost', { amount: 1999, modifiers })).data).toEqual({ total: 2029 });
  expect((await ada('POST', 'paymentsUrl/payments/orbipay', order(1999))).status).toBe(200);
  // The fee doesn't count towards the debt: 25.75 less 19.99 leaves 5.76. The payment also covers
  // the 10.00 that was past due.
  expect(await summaryOf(ada, 70741)).toMatchObject({ currentBalance: 5.76, currentCharges: 5.76, pastDueCharges: 0 });
  expect((await ada('GET', 'paymentsUrl/payments/pending')).data).toMatchObject([{ amount: 2029 }]);

  // The order that was refused above passes now, because nothing is past due any more.
  expect((await ada('PUT', 'dealerInvUrl/api/v1/autopay', autopay)).data).toEqual({ Enabled: true });
  const now = new Date();
  // The first day of the month three months ahead. Date carries a month above 11 over into the
  // next year.
  await turn('clock', { now: new Date(now.getFullYear(), now.getMonth() + 3, 1).toISOString() });
  // Lists are compared with their length, so a second automatic payment in these months would fail
  // here. The 576 cents are the rest of 5.76.
  expect((await call('GET', 'console/ledger')).data).toMatchObject([{ cents: 576 }, { cents: 2029 }]);
  expect(await summaryOf(ada, 70741)).toMatchObject({ currentBalance: 0 });
});

// Each row spoils one field of a valid order and names the field that must be blamed. 2576 is one
// cent more than the balance of 25.75.
test.each([
  ['more than is owed', 'amount', { amount: 2576 }],
  ['parts of a cent', 'amount', { amount: 1998.999 }],
  ['nothing', 'amount', { amount: 0 }],
  ['a card that was replaced', 'payment_source_id', { payment_source_id: CARD - 1 }],
  ['the bank account of another dealer', 'payment_source_id', { payment_source_id: 143_762 }],
  ['somebody else’s name', 'email', { email: 'admin@example.net' }],
])('a payment of or by %s is refused', async (_, field, sent) => {
  const ada = await as('admin@example.com');
  const answer = await ada('POST', 'paymentsUrl/payments/orbipay', order(1000, sent));
  // toEqual allows no further field among the errors, so the other values of the order must have
  // passed.
  expect(answer).toEqual({ status: 422, data: { errors: { [field]: [expect.any(String)] } } });
  // A refused order must leave no trace in the ledger.
  expect((await call('GET', 'console/ledger')).data).toEqual([]);
});

test('paying less than a dollar by bank has no fee, and only some users can see invoices', async () => {
  const hal = await as('admin@example.net');
  const [{ id }] = await sourcesOf(hal, 70381);
  const sent = order(40, { payment_source_id: id, dealer_id: 381, email: 'admin@example.net' });
  // The amount is still 40, so no fee was added.
  expect((await hal('POST', 'paymentsUrl/payments/orbipay', sent)).data).toMatchObject({ amount: 40 });
  // The account of a foreign dealer looks as if it didn't exist: 404, not 403.
  expect((await hal('GET', 'billingUrl/api/v1/account/70741/payment/details')).status).toBe(404);
  expect((await hal('GET', 'dealerApiUrl/api/v1/DealerInvoices/List/741')).status).toBe(404);

  const bo = await as('books@example.com');
  // This user can list the invoices of the dealer but not open the payment details, hence 403.
  expect((await bo('GET', 'billingUrl/api/v1/account/70741/payment/details')).status).toBe(403);
  expect((await bo('GET', 'dealerApiUrl/api/v1/DealerInvoices/List/741')).data).toHaveLength(14);
  // A parent dealer sees its own payments, whatever dealer it has opened.
  const pam = await as('parent@example.net');
  expect((await pam('GET', 'paymentsUrl/payments/pending')).data).toMatchObject([{ amount: 12_000 }]);
  expect(await summaryOf(pam, 70801)).toMatchObject({ currentBalance: 30, pastDueCharges: 0 });
});

/** Sends a form as a browser does. */
const submit = (path: string, fields: Record<string, string>) =>
  fetch(new Request(`http://cloud.test/cloud/${path}`, { method: 'POST', body: new URLSearchParams(fields) }));

/**
 * Fills in the processor's form and reads the token from the page that comes back. Without a token
 * there, as for a declined card, the result is undefined.
 */
async function enter(number: string, kind = 'credit_card'): Promise<string | undefined> {
  const query = 'client_key=0000000000&customer=70741&event=create_funding_account';
  const answer = await submit(`orbiPayHostedForms/form?${query}`, { name: 'New Card', kind, number });
  return /"token":"([^"]+)"/.exec(await answer.text())?.[1];
}

test('a new card replaces the old one, ends auto pay, and leaves its number nowhere', async () => {
  const ada = await as('admin@example.com');
  expect(await enter('4000 1234 1234 0000')).toBeUndefined(); // declined
  const token = (await enter('4000 1234 1234 0001'))!;
  const site = 'http://cloud.test/site/#/app/dealers/741/invoices';
  const fields = { auth_token: ada.user.authentication_token, dealerCode: '70741', token, origination_url: site };
  const path = 'dealerInvUrl/api/v1/Payments/FundingAccount';
  // Neither this refusal nor the next may use up the token, since the third form sends the same
  // one and must succeed.
  expect((await submit(path, { ...fields, auth_token: '' })).status).toBe(401);
  expect((await submit(path, { ...fields, origination_url: 'https://elsewhere.example/' })).status).toBe(422);
  const answer = await submit(path, fields);
  // After a 303 the browser fetches the site with GET and doesn't send the form again.
  expect([answer.status, answer.headers.get('location')]).toEqual([303, site]);
  expect((await submit(path, fields)).status).toBe(422); // a token works only once

  // Replaced sources stay in the list and are only marked, so they are filtered out before exactly
  // one is expected.
  const active = (await sourcesOf(ada, 70741)).filter((one: { is_deactivated: boolean }) => !one.is_deactivated);
  expect(active).toMatchObject([{ name: 'New Card', account_number_masked: '****0001' }]);
  const log = JSON.stringify((await call('GET', 'console/log')).data);
  // Covers the middle of the card number and its last four digits, which the list of sources does
  // show.
  expect(log).not.toMatch(/1234|0001/);
  expect(log).not.toContain(ada.user.authentication_token);

  // The processor accepts this card, but every payment with it fails.
  const failed = await ada('POST', 'paymentsUrl/payments/orbipay', order(1000, { payment_source_id: active[0].id }));
  expect(failed).toEqual({ status: 422, data: { error: 'card_declined' } });
  // The failed payment took nothing off the balance.
  expect(await summaryOf(ada, 70741)).toMatchObject({ currentBalance: 25.75 });
  await ada('DELETE', `${path}?dealerCode=70741&paymentSourceId=${active[0].id}`);
  // Ending a source marks it as deactivated too, so no active one may be left.
  expect(await sourcesOf(ada, 70741)).toSatisfy((all: { is_deactivated: boolean }[]) =>
    all.every((one) => one.is_deactivated),
  );
});

test('a payment whose answer is lost was made all the same', async () => {
  const ada = await as('admin@example.com');
  // The next payment is carried out, but its answer is replaced by a 502. The balance shows it:
  // 25.75 less 10.00 is 15.75.
  await turn('calls', { path: 'payments/orbipay', status: 502, done: true });
  expect((await ada('POST', 'paymentsUrl/payments/orbipay', order(1000))).status).toBe(502);
  expect(await summaryOf(ada, 70741)).toMatchObject({ currentBalance: 15.75 });
});

test('the reports of the maker’s accountants hold 250 payments and what was paid since', async () => {
  const ada = await as('admin@example.com');
  const kay = await as('kvr.admin@example.org');
  const PATH = 'reportsApiUrl/api/v1/AccountingReports.';
  await ada('POST', 'paymentsUrl/payments/orbipay', order(1000));
  const counts = [];
  let rows: { Error: string | null; Description: string; Amount: number }[] = [];
  // Follows the links from page to page. The client wants the part after /cloud/, and the last
  // page has no link, which ends the loop.
  for (let next = `${PATH}GetPayments()`; next;) {
    const { data } = await kay('GET', next);
    counts.push(data.value.length);
    rows = [...rows, ...data.value];
    next = data['@odata.nextLink']?.split('/cloud/')[1];
  }
  // The 250 stored payments and the one made above, in pages of 100.
  expect(counts).toEqual([100, 100, 51]);
  // The newest payment comes last, with its fee: 1000 + 30.
  expect(rows.at(-1)).toMatchObject({ Amount: 1030, DealerCode: '70741', Description: 'VELSOR WEB PYMNT' });
  expect(rows.filter(({ Error }) => Error)).toHaveLength(5);
  expect(rows.filter(({ Description }) => Description === 'VELSOR WEB PYMNT')).toHaveLength(21);
  expect((await kay('GET', `${PATH}GetScheduledPayments()`)).data.value).toHaveLength(29);
  // A login of the support staff gets a 403 for the same report.
  expect((await (await as('kvr.support@example.org'))('GET', `${PATH}GetPayments()`)).status).toBe(403);
});
