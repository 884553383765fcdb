/*
 * Tests payments, Auto Pay, payment methods and invoices against a simulated cloud, which the
 * app's requests reach through `transport.send`. Before each test the cloud is reset, a user signs
 * in and a dealer is entered. With `turn('calls', ...)` a test makes calls to a path fail or lose
 * their answer, and `paid` then reads from the ledger what was really charged, whatever the
 * account believes. Tests that replace `send` themselves put it back at their end.
 */
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type EffectScope, effectScope, nextTick } from 'vue';
import { testCloud } from '../../../cloud/core/testing';
import { accountFor, BillingAccount } from './billing-account';
import { DealerInvoicesService, PaymentsService } from './billing-services';
import { usePayment } from './payment';

const { call, fetch, as, turn } = testCloud();
transport.send = fetch;
const EMAIL = 'admin@example.com';
const CHARGE = { path: 'payments/orbipay' };

/**
 * The charged totals in cents, with their fees, the newest first.
 */
const paid = async (): Promise<number[]> =>
  (await call('GET', 'console/ledger')).data.map(({ cents }: { cents: number }) => cents);

beforeEach(async () => {
  await turn('reset');
  transport.auth_token = (await as(EMAIL)).user.authentication_token;
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
});

/**
 * Bypasses `accountFor`, so two calls give two independent objects, as two colleagues would have.
 */
async function loaded(): Promise<BillingAccount> {
  const account = new BillingAccount();
  await account.get('70741', 741);
  return account;
}

// The fee of 0.30 is charged on top but doesn't lower the balance: 20.29 is paid, and 25.75 -
// 19.99 leaves 5.76.
test('a payment costs the announced total, and the account then shows the new balance', async () => {
  const account = await loaded();
  expect(account).toMatchObject({ currentBalance: 25.75, pastDueCharges: 10, billingCycle: 1, isLoading: false });
  expect(account.getSourceDisplayName()).toBe('card Northstar Visa ****4417');
  expect(account.canApplyPastDueFee()).toBe(true);
  const modifiers = { past_due: 1000, account_type: account.accountSubType };
  expect(await PaymentsService.getAdjustedCost('19.99', modifiers)).toEqual({ total: 20.29 });

  const first = account.chargeAccount('19.99', EMAIL);
  // The first payment is still running, so `isCharging` stops this one before it sends a request.
  await expect(account.chargeAccount('19.99', EMAIL)).rejects.toThrow('can not be paid now');
  await first;
  expect(await paid()).toEqual([2029]);
  expect(account).toMatchObject({ currentBalance: 5.76, pastDueCharges: 0, hasConfirmedPayment: true });
  expect(account.scheduledPayments).toMatchObject([{ amount: 2029 }]);
});

/** Runs the work with fake timers, so that waiting for seconds takes no time. */
async function inNoTime<Result>(work: () => Promise<Result>): Promise<Result> {
  // Only `setTimeout` is faked. The interval below must stay real, as it drives the fake clock.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  // A second passes every 5 ms, so the pauses of 4 and 6 seconds between the checks take about 50
  // ms.
  const seconds = setInterval(() => vi.advanceTimersByTime(1000), 5);
  try {
    return await work();
  } finally {
    // Runs after a failure too, or the interval and the fake clock would reach into the next test.
    clearInterval(seconds);
    vi.useRealTimers();
  }
}

// Status 0 means that no answer came, and `done` that the cloud carried out the payment all the
// same.
test.each([
  ['was made though its answer was lost counts as made', { status: 0, done: true }, 'made'],
  ['was made though the service failed counts as made', { status: 502, done: true }, 'made'],
  ['got no answer and is not there stays open', { status: 0 }, 'open'],
  ['was refused may be tried again', { status: 422, body: { error: 'card_declined' } }, 'refused'],
])('a payment that %s', async (_, fault, is) => {
  const account = await loaded();
  await turn('calls', { ...CHARGE, ...fault });
  const isMade = await inNoTime(() =>
    account.chargeAccount(10, EMAIL).then(
      () => true,
      () => false,
    ),
  );
  expect([isMade, account.hasConfirmedPayment]).toEqual([is === 'made', is === 'made']);
  expect(await paid()).toHaveLength(isMade ? 1 : 0);
  // A refusal settles the matter at once, but a payment without an answer stays in `unsettled` and
  // blocks the next one.
  expect(account.canBePaid()).toBe(is !== 'open');
  await account.refresh();
  // Refreshing gives up on the open payment and tells the user so. `splice` also empties the
  // shared list of alerts for the next test.
  expect([account.canBePaid(), alerts.splice(0).length]).toEqual([true, is === 'open' ? 1 : 0]);
});

// Each row has the own amount, the colleague's amount, the fate of the own payment and the
// expected state. For a branch only the balance counts: of 25.75, a payment of 10 must leave
// exactly 15.75, but a colleague's 15 leaves 10.75.
test.each([
  ['a refused payment is not made', 20, 10, 'refused', {}],
  ['nor is it when the other was larger', 10, 20, 'refused', {}],
  [
    'of the same sum, a refused one asks for a look',
    10,
    10,
    'refused',
    { caution: expect.stringMatching('same amount') },
  ],
  ['a lost payment stays open', 10, 20, 'lost', { unsettled: {} }],
  ['a refused one for a branch is not made', 10, 15, 'refused', {}, true],
  ['a lost one for a branch stays open', 10, 15, 'lost', { unsettled: {} }, true],
  ['or nobody does, a lost one for a branch shows by the balance', 10, 0, 'made', { hasConfirmedPayment: true }, true],
])('while a colleague pays, %s', async (_, own, others, is, expected, isBranch = false) => {
  const colleague = await as(EMAIL);
  const account = await loaded();
  // Keeps the real function, since calling the spy from within itself would never end.
  const { send } = transport;
  vi.spyOn(UserService, 'parentDealerOnChild').mockReturnValue(isBranch);
  vi.spyOn(transport, 'send').mockImplementation(async (request) => {
    // The charge is sent after `prepare` has compared the account, so a payment made here goes
    // unnoticed by that check.
    if (request.url.includes(CHARGE.path)) {
      const order = {
        payment_source_id: account.paymentSource!.id,
        dealer_id: 741,
        email: EMAIL,
        amount: others * 100,
      };
      if (others) await colleague('POST', 'paymentsUrl/payments/orbipay', order);
      // Set after the colleague's payment, so that the fault is left for the own one.
      await turn('calls', { ...CHARGE, status: is === 'refused' ? 422 : 0, done: is === 'made' });
    }
    return send(request);
  });
  // The rejection doesn't matter here; the state of the account afterwards does.
  await inNoTime(() => account.chargeAccount(own, EMAIL).catch(() => {}));
  vi.restoreAllMocks();
  expect(account).toMatchObject({ hasConfirmedPayment: false, unsettled: null, caution: '', ...expected });
});

test('a payment that arrives after its answer was lost is found, and not made again', async () => {
  const account = await loaded();
  const { send } = transport;
  const landAfter = (seconds: number) => {
    transport.send = async (request) => {
      if (!request.url.includes(CHARGE.path)) return send(request);
      // The app sees a broken connection at once, while the cloud gets the request only after the
      // delay.
      setTimeout(() => void send(request), seconds * 1000);
      throw new TypeError('Failed to fetch');
    };
  };
  try {
    await inNoTime(async () => {
      // The checks come after 0, 4 and 10 seconds. A payment landing after 3 is found by the
      // second, one landing after 20 by none.
      landAfter(3);
      await account.chargeAccount(10, EMAIL);
      expect(account).toMatchObject({ hasConfirmedPayment: true, currentBalance: 15.75 });
      landAfter(20);
      await expect(account.chargeAccount(5, EMAIL)).rejects.toMatchObject({ status: -1 });
      // The fake clock must run on until the late payment lands. It costs no fee, as the first one
      // cleared the past due charges.
      await vi.waitFor(async () => expect(await paid()).toEqual([500, 1030]));
    });
  } finally {
    transport.send = send;
  }
  // The payment is in the ledger by now, but the account doesn't know it before it is read again.
  await expect(account.chargeAccount(5, EMAIL)).rejects.toThrow('can not be paid now');
  await account.refresh();
  expect(account).toMatchObject({ hasConfirmedPayment: true, currentBalance: 10.75 });
});

test("an account that can't be read can't be paid", async () => {
  const account = await loaded();
  await turn('calls', { ...CHARGE, status: 0, done: true });
  // One failure for each of the three checks, so that none can tell whether the payment was made.
  await turn('calls', { path: 'CustomerAccount', status: 500, times: 3 });
  // The caller gets the failure of the payment itself, not the 500 of the later reading.
  await inNoTime(() => expect(account.chargeAccount(10, EMAIL)).rejects.toMatchObject({ status: -1 }));
  expect(account.errors).toEqual(['Unable to retrieve Billing Account Information.']);
  expect([account.canBePaid(), account.hasConfirmedPayment]).toEqual([false, false]);
  // A plain reading is enough to settle the payment, as `get` compares it with the new answers.
  await account.get('70741', 741);
  expect(account).toMatchObject({ errors: [], currentBalance: 15.75, hasConfirmedPayment: true });
});

test('the user is told about a payment that the browser has sent twice, even if the second was refused', async () => {
  const account = await loaded();
  const { send } = transport;
  // Sends the payment twice, like a browser whose connection breaks before the first answer.
  transport.send = async (request) => {
    // The body of a request can be read only once, so the first sending needs a copy.
    if (request.url.includes(CHARGE.path)) await send(request.clone());
    return send(request);
  };
  await account.chargeAccount(10, EMAIL);
  // The balance fell by 20 instead of 10, and two new payments are listed.
  expect(account.caution).toMatch('More than one payment');
  // Reading the account clears the caution, which would otherwise block the next payment.
  await account.refresh();
  // The first sending pays the remaining 5.75, so the second is refused as nothing is owed any
  // more.
  await expect(account.chargeAccount(5.75, EMAIL)).rejects.toMatchObject({ status: 422 });
  transport.send = send;
  expect(await paid()).toEqual([575, 1000, 1030]);
  // Although 5.75 was paid, the refusal leads to a caution instead of a confirmation, as a
  // colleague could have paid the same amount.
  expect(account).toMatchObject({ currentBalance: 0, hasConfirmedPayment: false });
  expect(account.caution).toMatch('same amount');
});

test('a payment is refused if a colleague has paid since the account was read', async () => {
  const [account, colleague] = [await loaded(), await loaded()];
  await colleague.chargeAccount(10, EMAIL);
  // The fee that was shown to the user is no longer due.
  await expect(account.chargeAccount(15.75, EMAIL)).rejects.toThrow('has changed');
  await colleague.chargeAccount(15.75, EMAIL);
  // The refusal above has read the account again, so it was up to date until the colleague paid
  // once more.
  await expect(account.chargeAccount(15.75, EMAIL)).rejects.toThrow('has changed');
  expect(account).toMatchObject({ currentBalance: 0, hasConfirmedPayment: false });
  expect(await paid()).toEqual([1575, 1030]);
});

test('a user who leaves the page during a payment comes back to the same account', async () => {
  const account = accountFor(741);
  await account.get('70741', 741);
  const payment = account.chargeAccount(10, EMAIL);
  expect(accountFor(741)).toBe(account);
  // A running payment holds the account only for its own dealer.
  expect(accountFor(801)).not.toBe(account);
  await payment;
  expect(accountFor(741)).not.toBe(account);
});

test('a changed Auto Pay and a deleted payment method are recognised although the answer was lost', async () => {
  const account = await loaded();
  await account.chargeAccount(10, EMAIL);
  // The change is made but its answer lost. `see` then reads the account, finds the wanted state
  // and swallows the failure.
  await turn('calls', { path: 'autopay', status: 0, done: true });
  await account.setAutoPayment(true);
  expect(account.isAutoPayment).toBe(true);
  await turn('calls', { path: 'autopay', status: 500 });
  // Here nothing was changed, so the account read again still has Auto Pay on, and the failure is
  // passed on.
  await expect(account.setAutoPayment(false)).rejects.toMatchObject({ status: 500 });
  expect(account.isAutoPayment).toBe(true);
  await turn('calls', { path: 'FundingAccount', status: 0, done: true });
  await account.deletePaymentSource();
  expect(await loaded()).toMatchObject({ paymentSource: null, isAutoPayment: false });
});

test('the note that Auto Pay has ended with its payment method stays until the user closes it', async () => {
  const account = await loaded();
  await account.chargeAccount(10, EMAIL);
  await account.setAutoPayment(true);
  // The remembered payment method is still the current one, so switching off by hand doesn't count
  // as an ending.
  await account.setAutoPayment(false);
  expect((await loaded()).hasAutoPayEnded).toBe(false);
  await account.setAutoPayment(true);
  await account.deletePaymentSource();
  // The tab's storage still names the deleted method while the account has none, and this
  // difference shows the note.
  const after = await loaded();
  expect(after.hasAutoPayEnded).toBe(true);
  after.dismissAutoPayEnd();
  // Closing the note changes the tab's storage, so it stays closed for an account object made
  // later.
  expect((await loaded()).hasAutoPayEnded).toBe(false);
});

test('an empty answer can mean that there are no payment methods, but never a balance of zero', async () => {
  for (const path of ['CustomerAccount', 'autopay']) await turn('calls', { path, status: 200, body: '' });
  expect(await loaded()).toMatchObject({ isAutoPayment: false, paymentSources: [], currentBalance: 25.75 });
  // This is the account summary. Read through `safeObj`, an empty one would look like an account
  // that owes nothing, so `get` throws instead.
  await turn('calls', { path: 'payment/details', status: 200, body: '' });
  await expect(loaded()).rejects.toMatchObject({ status: -1 });
});

describe('a payment in its dialog', () => {
  let payment: ReturnType<typeof usePayment>;
  let account: BillingAccount;
  let dialog: EffectScope;
  /** The total is requested when the user pauses typing. */
  const type = async (amount: string | null) => {
    payment.charge = amount;
    // Lets Vue's watchers run, or two amounts typed in a row could reach them as a single change.
    await nextTick();
  };
  beforeEach(async () => {
    UserService.email = EMAIL;
    account = await loaded();
    // Stands in for the dialog's component: stopping the scope ends the watchers that `usePayment`
    // has created in it.
    dialog = effectScope();
    payment = dialog.run(() => usePayment(account))!;
  });
  afterEach(() => dialog.stop());

  test('is made once, for the total that was shown last', async () => {
    await type('1');
    await type('19.99');
    expect(payment.canPay()).toBe(false);
    await vi.waitFor(() => expect(payment.adjustedAmount).toBe(20.29));
    // One cent more than is owed, which also discards the total shown for the previous amount.
    await type('25.76');
    expect([payment.canPay(), payment.adjustedAmount]).toEqual([false, undefined]);
    await type('19.99');
    await vi.waitFor(() => expect(payment.canPay()).toBe(true));
    // Both clicks come at the same moment, and one entry in the ledger and one alert must result.
    await Promise.all([payment.makePayment(), payment.makePayment()]);
    expect(await paid()).toEqual([2029]);
    expect(alerts.splice(0)).toMatchObject([{ type: 'success', text: 'Successfully made payment of $20.29.' }]);
  });

  test("can't be made while its total is unknown", async () => {
    await turn('calls', { path: 'adjusted_cost', status: 500 });
    await type('10');
    await vi.waitFor(() => expect(payment.hasNoSum).toBe(true));
    expect([payment.canPay(), alerts.splice(0).length]).toEqual([false, 1]);
    // Asking again gets the total, as the fault was used up by the first request.
    await payment.getAdjustedAmount();
    expect([payment.canPay(), payment.adjustedAmount]).toEqual([true, 10.3]);
  });

  // A small amount passes if it pays off everything: 0.40 of 0.40 owed is allowed, but neither
  // 0.39 of it nor 0.99 of 25.75.
  test.each([
    ['0.99', 25.75, false],
    ['0.4', 0.4, true],
    ['0.39', 0.4, false],
    ['25.75', 25.75, true],
    ['25.76', 25.75, false],
    [null, 25.75, false],
  ])('of %s with %s owed is allowed: %s', async (amount, balance, isAllowed) => {
    account.currentBalance = balance;
    await type(amount);
    expect(payment.isAllowed()).toBe(isAllowed);
  });
});

test('an account without a payment method, and with fields that the answers lack', async () => {
  const account = new BillingAccount();
  // Missing fields read as empty texts, which count as 0 in comparisons. So no fee applies and no
  // customer is found, without an error.
  account.initBillingAccount(account.safeObj({ currentBalance: 3 } as never));
  account.initPaymentAccount(account.safeObj());
  expect(account).toMatchObject({ currentBalance: 3, pastDueCharges: '', customerId: '', paymentSource: null });
  expect([account.hasPaymentCustomer(), account.canApplyPastDueFee(), account.getSourceDisplayName()]).toEqual([
    false,
    false,
    '',
  ]);
});

// The order comes from the invoice dates; the numbers only identify the first and the last entry.
test('the newest invoice comes first', async () => {
  const invoices = await DealerInvoicesService.getInvoices(741);
  expect([invoices[0].InvoiceNumber, invoices.at(-1)?.InvoiceNumber]).toEqual(['141014', '141001']);
});
