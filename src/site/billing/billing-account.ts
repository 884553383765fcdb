import type { AccountSummary, PaymentCustomer, PaymentSource, PendingPayment } from '@/common/api/billing';
import { HttpFailure, isUnanswered } from '@/common/api/http';
import type { Open } from '@/common/api/resource';
import { lastRun } from '@/common/lib/last-run';
import { liveRecord } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { type Amount, samePrice, toCents } from '@/common/lib/money';
import { promiseTimeout, useEventListener } from '@vueuse/core';
import { effectScope } from 'vue';
import { BillingService, PaymentsService } from './billing-services';

type Answers = [AccountSummary, PaymentCustomer, { Enabled?: boolean }, PendingPayment[]];

/** A payment of which nobody knows whether it was made, in cents, and how the account stood before. */
interface Attempt {
  readonly cents: number;
  readonly balance: number;
  readonly pending: readonly string[];
}

/**
 * Milliseconds until a payment without an answer is looked for, and looked for again: it may still be on its way, and who
 * pays once more pays twice.
 */
const LOOKS = [0, 4000, 6000];
/** A payments service that breaks down may have done its work before. */
const mayBeMade = (failure: unknown) =>
  isUnanswered(failure) || (failure instanceof HttpFailure && failure.status >= 500);

const timesOf = (payments: readonly PendingPayment[]) => payments.map(({ created_at }) => created_at);
const madeSince = ({ cents, pending }: Attempt, now: readonly PendingPayment[]) =>
  now.filter(({ amount, created_at }) => amount >= cents && !pending.includes(created_at));

/** The balance tells it of a dealer whose pending payments can't be seen. */
const wasMade = (attempt: Attempt, [{ currentBalance }, , , now]: Answers): boolean =>
  madeSince(attempt, now).length > 0 || toCents(currentBalance) <= attempt.balance - attempt.cents;

/** A dealer's account with the maker. The page and all its dialogs show this one, so that nothing is paid twice. */
export class BillingAccount extends liveRecord<object>() {
  isLoading = false;
  /** The day of the month on which the bills begin. */
  billingCycle = 0;
  /** Dollars, like the next two. */
  currentBalance = 0;
  currentCharges = 0;
  pastDueCharges = 0;
  dealerId = 0;
  dealerCode = '';
  customerId: number | '' = '';
  orbiCustomerId = '';
  isAutoPayment = false;
  hasConfirmedPayment = false;
  errors: string[] = [];
  scheduledPayments: PendingPayment[] = [];
  paymentSources: PaymentSource[] = [];
  paymentSource: PaymentSource | null = null;
  orbiFundingAccountId = '';
  accountSubType = '';
  /** A payment is being made, whether or not its dialog is still open. */
  isCharging = false;
  /** Until the account can be read again. */
  unsettled: Attempt | null = null;
  /** A payment goes on when its page is left: the answers still count then. */
  private readonly begin = effectScope(true).run(lastRun)!;

  async get(dealerCode: string, dealerId: number): Promise<Answers> {
    const isLate = this.begin();
    this.errors = [];
    this.isLoading = true;
    Object.assign(this, { dealerCode, dealerId });
    try {
      const answers: Answers = await Promise.all([
        BillingService.getAccountSummary(dealerCode),
        PaymentsService.getCustomerAccount(dealerCode),
        PaymentsService.getAutoPayment(dealerCode),
        this.getScheduledPayments(),
      ]);
      if (isLate()) return answers;
      const [summary, customer, autopay, pending] = answers;
      this.initBillingAccount(this.safeObj(summary));
      this.initPaymentAccount(this.safeObj(customer));
      this.initAutoPayment(autopay);
      this.scheduledPayments = pending;
      if (this.unsettled) this.hasConfirmedPayment = wasMade(this.unsettled, answers);
      this.unsettled = null;
      this.isLoading = false;
      return answers;
    } catch (failure) {
      if (!isLate()) {
        this.errors.push('Unable to retrieve Billing Account Information.');
        this.isLoading = false;
      }
      throw failure;
    }
  }

  initBillingAccount(summary: AccountSummary): void {
    this.billingCycle = summary.billingCycle;
    this.currentBalance = summary.currentBalance;
    this.currentCharges = summary.currentCharges;
    this.pastDueCharges = summary.pastDueCharges;
    this.dealerCode = summary.dealerCode;
  }
  initPaymentAccount(account: PaymentCustomer): void {
    this.paymentSources = account.payment_sources;
    this.customerId = account.id;
    this.orbiCustomerId = account.orbipay_id ?? '';
    this.paymentSource = this.getActivePaymentSource();
    if (!this.paymentSource) return;
    this.orbiFundingAccountId = this.paymentSource.remote_id;
    this.accountSubType = this.paymentSource.account_sub_type;
  }
  initAutoPayment(autopay?: { Enabled?: boolean } | null): void {
    this.isAutoPayment = autopay?.Enabled === true;
  }

  private get isSettled(): boolean {
    return !this.errors.length && !this.unsettled;
  }
  /** Something that a payment must wait for, until the account is read again. */
  hasTrouble(): boolean {
    return !this.isLoading && !this.isCharging && !this.isSettled;
  }
  isKnown(): boolean {
    return !this.isLoading && this.isSettled;
  }
  /** What is not known can't be paid, and nothing is while a payment is still being made. */
  canBePaid(): boolean {
    return this.isKnown() && !this.isCharging && this.hasPaymentSource();
  }

  /**
   * Pays so many dollars. Whatever came of it, the whole account is read again: the old balance would invite to pay once
   * more. It also tells whether a payment that failed was made all the same; while it can't be read, that is `unsettled`.
   * That holds for a refusal, too: when a connection breaks, browsers send a payment again by themselves, and the second
   * may be refused because the first was made.
   */
  async chargeAccount(amount: Amount, userEmail: string): Promise<Open> {
    const { paymentSource: source, dealerId, dealerCode } = this;
    if (!source || !this.canBePaid()) throw new Error('This account can not be paid now.');
    const cents = toCents(amount);
    this.isCharging = true;
    this.hasConfirmedPayment = false;
    const letGo = useEventListener('beforeunload', (event) => event.preventDefault());
    let answer: Open = {};
    let failure: unknown;
    let before: Attempt | undefined;
    try {
      before = await this.prepare(cents);
      answer = await PaymentsService.chargeAccount(source.id, cents, dealerId, userEmail);
      this.hasConfirmedPayment = true;
    } catch (reason) {
      failure = reason;
    }
    for (const pause of before && mayBeMade(failure) ? LOOKS : [0]) {
      if (pause) await promiseTimeout(pause);
      if (before && failure instanceof HttpFailure) this.unsettled = before;
      await this.get(dealerCode, dealerId).catch(log.error);
      if (this.hasConfirmedPayment) break;
    }
    if (before && this.hasPaidMoreThan(before))
      this.errors.push('More than one payment was made at the same moment. Check the balance before you pay again.');
    this.isCharging = false;
    letGo();
    if (!this.hasConfirmedPayment) throw failure;
    return answer;
  }

  /**
   * Others may have paid since the account was read: their payments are not this one, and the fee is another then. Or an
   * earlier payment, which had got no answer, was made after all.
   */
  private async prepare(cents: number): Promise<Attempt> {
    const [{ currentBalance, pastDueCharges }, pending] = await Promise.all([
      BillingService.getAccountSummary(this.dealerCode),
      this.getScheduledPayments(),
    ]);
    const known = timesOf(this.scheduledPayments);
    const isAsShown =
      samePrice(currentBalance, this.currentBalance) &&
      samePrice(pastDueCharges, this.pastDueCharges) &&
      timesOf(pending).every((time) => known.includes(time));
    if (!isAsShown) throw new Error('The account has changed. Check the amount.');
    return { cents, balance: toCents(currentBalance), pending: timesOf(pending) };
  }

  /** A parent dealer's admin sees it only by the balance, as the pending payments of a branch are not told. */
  private hasPaidMoreThan(attempt: Attempt): boolean {
    const balance = toCents(this.currentBalance);
    return madeSince(attempt, this.scheduledPayments).length > 1 || balance < attempt.balance - attempt.cents;
  }

  /** Auto Pay of the full amount, on or off. */
  async setAutoPayment(enabled: boolean): Promise<void> {
    const { dealerCode, paymentSource } = this;
    const work = PaymentsService.updateAutoPayment(dealerCode, enabled, paymentSource?.id ?? null);
    await this.see(work, () => this.isAutoPayment === enabled);
    this.isAutoPayment = enabled;
  }

  async deletePaymentSource(): Promise<void> {
    const { id } = this.paymentSource!;
    await this.see(PaymentsService.deletePaymentSource(this.dealerCode, id), () => this.paymentSource?.id !== id);
  }

  /** What failed may be done all the same, now or by an earlier try: the account tells. */
  private async see(work: Promise<unknown>, isDone: () => boolean): Promise<void> {
    try {
      await work;
    } catch (failure) {
      await this.get(this.dealerCode, this.dealerId);
      if (!isDone()) throw failure;
    }
  }

  hasPaymentCustomer(): boolean {
    return Number(this.customerId) > 0;
  }
  hasPaymentSource(): boolean {
    return this.paymentSource !== null;
  }
  /** The payments side leaves one at most. */
  getActivePaymentSource(): PaymentSource | null {
    return (this.paymentSources || []).find(({ is_deactivated }) => !is_deactivated) ?? null;
  }
  getSourceDisplayName(): string {
    if (!this.paymentSource) return '';
    const { name, account_number_masked } = this.paymentSource;
    return [this.getOrbiAccountType(), name, account_number_masked].join(' ');
  }
  /** Bank accounts pay none. */
  canApplyPastDueFee(): boolean {
    return this.pastDueCharges > 0 && !['checking', 'savings'].includes(this.accountSubType);
  }
  getOrbiAccountType(): 'card' | 'bank' {
    return this.accountSubType.includes('_') ? 'card' : 'bank';
  }
  getScheduledPayments(): Promise<PendingPayment[]> {
    return PaymentsService.getScheduledPayments();
  }

  /** Reads as an empty text what the record lacks. */
  safeObj<Row extends object>(record?: Row | null): Row {
    return new Proxy(record ?? ({} as Row), {
      get: (row, name) => (name in row ? Reflect.get(row, name) : ''),
      set: () => false,
    });
  }
}

let shown: BillingAccount | undefined;

/** A new one for each page. Who comes back before a payment is settled finds the account that waits for it. */
export function accountFor(dealerId: number): BillingAccount {
  const isWaiting = shown?.isCharging || shown?.unsettled;
  if (!shown || !isWaiting || shown.dealerId !== dealerId) shown = new BillingAccount();
  return shown;
}
