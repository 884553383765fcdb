import type { AccountSummary, CostOrder, PaymentCustomer, PaymentSource, PendingPayment } from '@/common/api/billing';
import { HttpFailure, isRefusal } from '@/common/api/http';
import { isEmptyAnswer, type Open } from '@/common/api/resource';
import { tabStore } from '@/common/device/tab-store';
import { lastRun } from '@/common/lib/last-run';
import { liveRecord } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { type Amount, samePrice, toCents, toDollars } from '@/common/lib/money';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { promiseTimeout, useEventListener } from '@vueuse/core';
import { effectScope } from 'vue';
import { BillingService, PaymentsService } from './billing-services';

type Answers = [AccountSummary, PaymentCustomer, { Enabled?: boolean }, PendingPayment[]];

/** A payment, in cents, and how the account stood before it. */
interface Attempt {
  readonly cents: number;
  /** With its fee, as it would be listed. */
  readonly total: number;
  readonly balance: number;
  readonly pending: readonly string[];
  /** Its payments are not listed: the call tells only of the user's own dealer. */
  readonly isBranch: boolean;
}

/**
 * Milliseconds until a payment without an answer is looked for, and looked for again: it may still be on its way, and who
 * pays once more pays twice.
 */
const LOOKS = [0, 4000, 6000];

const timesOf = (payments: readonly PendingPayment[]) => payments.map(({ created_at }) => created_at);
const paidSince = ({ isBranch, pending }: Attempt, now: readonly PendingPayment[]) =>
  isBranch ? [] : now.filter(({ created_at }) => !pending.includes(created_at));

/** Colleagues may pay at the same moment, so nothing but the exact sum counts. */
const hasArrived = (attempt: Attempt, [{ currentBalance }, , , now]: Answers): boolean =>
  attempt.isBranch
    ? toCents(currentBalance) === attempt.balance - attempt.cents
    : paidSince(attempt, now).some(({ amount }) => amount === attempt.total);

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
  /** It was on until its payment method was replaced or deleted. */
  hasAutoPayEnded = false;
  hasConfirmedPayment = false;
  errors: string[] = [];
  scheduledPayments: PendingPayment[] = [];
  paymentSources: PaymentSource[] = [];
  paymentSource: PaymentSource | null = null;
  orbiFundingAccountId = '';
  accountSubType = '';
  /** A payment is being made, whether or not its dialog is still open. */
  isCharging = false;
  /** A payment of which nobody knows yet whether it was made. */
  unsettled: (Attempt & { readonly isRefused: boolean }) | null = null;
  /** What to look at before another payment. */
  caution = '';
  /** A payment goes on when its page is left: the answers still count then. */
  private readonly begin = effectScope(true).run(lastRun)!;

  async get(dealerCode: string, dealerId: number): Promise<Answers> {
    const isLate = this.begin();
    this.errors = [];
    this.caution = '';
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
      if (isEmptyAnswer(summary)) throw new HttpFailure(-1);
      this.initBillingAccount(this.safeObj(summary));
      this.initPaymentAccount(this.safeObj(customer));
      this.initAutoPayment(this.safeObj(autopay));
      this.scheduledPayments = pending;
      this.settle(answers);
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
    this.paymentSources = account.payment_sources || [];
    this.customerId = account.id;
    this.orbiCustomerId = account.orbipay_id ?? '';
    this.paymentSource = this.getActivePaymentSource();
    if (!this.paymentSource) return;
    this.orbiFundingAccountId = this.paymentSource.remote_id;
    this.accountSubType = this.paymentSource.account_sub_type;
  }
  initAutoPayment(autopay?: { Enabled?: boolean } | null): void {
    this.isAutoPayment = autopay?.Enabled === true;
    const source = String(this.paymentSource?.id ?? '');
    const before = tabStore.get(this.noteName);
    this.hasAutoPayEnded = !this.isAutoPayment && before !== undefined && before !== source;
    if (!this.hasAutoPayEnded) tabStore.set(this.noteName, this.isAutoPayment ? source : '');
  }
  /** The method that Auto Pay charges is noted here: to replace or delete it, the whole page is left. */
  private get noteName(): string {
    return `auto_pay_${this.dealerId}`;
  }
  dismissAutoPayEnd(): void {
    tabStore.set(this.noteName, '');
    this.hasAutoPayEnded = false;
  }

  /**
   * A refusal is never a payment that was made. But when a connection breaks, browsers send a payment again by themselves,
   * and the second may be refused because the first was made.
   */
  private settle(answers: Answers): void {
    if (!this.unsettled) return;
    const { isRefused } = this.unsettled;
    const isThere = hasArrived(this.unsettled, answers);
    if (isThere || isRefused) this.unsettled = null;
    if (!isThere) return;
    if (isRefused) this.caution = 'A payment of the same amount has just been made. Check it before you pay again.';
    else this.hasConfirmedPayment = true;
  }

  /** For somebody who wants to go on: what has not arrived by now may be paid again. */
  async refresh(): Promise<void> {
    const wasUnsettled = this.unsettled !== null;
    await this.get(this.dealerCode, this.dealerId).catch(log.error);
    if (!wasUnsettled || !this.isRead() || this.hasConfirmedPayment || this.caution) return;
    this.unsettled = null;
    const text = 'Your payment has not arrived. Check the balance before you pay again.';
    alerts.push({ type: 'info', title: 'Payment', text });
  }

  private get isSettled(): boolean {
    return !this.errors.length && !this.unsettled && !this.caution;
  }
  /** Its figures are those of the cloud. */
  isRead(): boolean {
    return !this.isLoading && !this.errors.length;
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
   * more. It also tells whether a payment without an answer was made all the same; until then that is `unsettled`.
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
    } catch (cause) {
      failure = cause;
    }
    if (before && failure instanceof HttpFailure) this.unsettled = { ...before, isRefused: isRefusal(failure) };
    for (const pause of this.unsettled?.isRefused === false ? LOOKS : [0]) {
      if (pause) await promiseTimeout(pause);
      await this.get(dealerCode, dealerId).catch(log.error);
      if (this.hasConfirmedPayment) break;
    }
    if (before && this.hasConfirmedPayment && this.hasPaidMoreThan(before))
      this.caution = 'More than one payment was made at the same moment. Check the balance before you pay again.';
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
    const isBranch = UserService.parentDealerOnChild();
    const [{ currentBalance, pastDueCharges }, pending, { total }] = await Promise.all([
      BillingService.getAccountSummary(this.dealerCode),
      this.getScheduledPayments(),
      PaymentsService.getAdjustedCost(toDollars(cents), this.getCostModifiers()),
    ]);
    const known = timesOf(this.scheduledPayments);
    const isAsShown =
      samePrice(currentBalance, this.currentBalance) &&
      samePrice(pastDueCharges, this.pastDueCharges) &&
      timesOf(pending).every((time) => known.includes(time));
    if (!isAsShown) throw new Error('The account has changed. Check the amount.');
    return { cents, total: toCents(total), balance: toCents(currentBalance), pending: timesOf(pending), isBranch };
  }

  private hasPaidMoreThan(attempt: Attempt): boolean {
    const balance = toCents(this.currentBalance);
    return paidSince(attempt, this.scheduledPayments).length > 1 || balance < attempt.balance - attempt.cents;
  }

  /** Auto Pay of the full amount, on or off. */
  async setAutoPayment(enabled: boolean): Promise<void> {
    const { dealerCode, paymentSource } = this;
    const work = PaymentsService.updateAutoPayment(dealerCode, enabled, paymentSource?.id ?? null);
    await this.see(work, () => this.isAutoPayment === enabled);
    this.initAutoPayment({ Enabled: enabled });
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
    return this.paymentSources.find(({ is_deactivated }) => !is_deactivated) ?? null;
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
  /** What the fee depends on. */
  getCostModifiers(): CostOrder['modifiers'] {
    return { past_due: toCents(this.pastDueCharges), account_type: this.accountSubType };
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
