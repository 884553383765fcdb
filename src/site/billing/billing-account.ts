import type { AccountSummary, CostOrder, PaymentCustomer, PaymentSource, PendingPayment } from '@/common/api/billing';
import { HttpFailure, isRefusal } from '@/common/api/http';
import { isEmptyAnswer, type UntypedRecord } from '@/common/api/resource';
import { tabStore } from '@/common/device/tab-store';
import { holdPage } from '@/common/lib/hold-page';
import { lastRun } from '@/common/lib/last-run';
import { liveRecord } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { type Amount, samePrice, toCents, toDollars } from '@/common/lib/money';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { promiseTimeout } from '@vueuse/core';
import { effectScope } from 'vue';
import { BillingService, PaymentsService } from './billing-services';

type Answers = [AccountSummary, PaymentCustomer, { Enabled?: boolean }, PendingPayment[]];

/** A payment, in cents, and the state of the account before it. */
interface Attempt {
  readonly cents: number;
  /** The amount with its fee, as the list of payments shows it. */
  readonly total: number;
  readonly balance: number;
  readonly pending: readonly string[];
  /** A child of the user's dealer. Its payments can't be listed, as that call only knows the user's own dealer. */
  readonly isBranch: boolean;
}

/**
 * The waiting times, in ms, before each check whether a payment without an answer was made. There are several, because
 * it may still be on its way, and nobody must pay twice.
 */
const LOOKS = [0, 4000, 6000];

const timesOf = (payments: readonly PendingPayment[]) => payments.map(({ created_at }) => created_at);
const paidSince = ({ isBranch, pending }: Attempt, now: readonly PendingPayment[]) =>
  isBranch ? [] : now.filter(({ created_at }) => !pending.includes(created_at));

/** Colleagues may pay at the same moment, so only exactly the same amount counts. */
const hasArrived = (attempt: Attempt, [{ currentBalance }, , , now]: Answers): boolean =>
  attempt.isBranch
    ? toCents(currentBalance) === attempt.balance - attempt.cents
    : paidSince(attempt, now).some(({ amount }) => amount === attempt.total);

/** A dealer's account with the maker. The page and its dialogs share one object, so that nothing is paid twice. */
export class BillingAccount extends liveRecord<object>() {
  isLoading = false;
  /** The day of the month on which the billing cycle begins. */
  billingCycle = 0;
  /** In dollars, like the next two. */
  currentBalance = 0;
  currentCharges = 0;
  pastDueCharges = 0;
  dealerId = 0;
  dealerCode = '';
  customerId: number | '' = '';
  orbiCustomerId = '';
  isAutoPayment = false;
  /** Auto Pay ended because its payment method was replaced or deleted. */
  hasAutoPayEnded = false;
  hasConfirmedPayment = false;
  errors: string[] = [];
  scheduledPayments: PendingPayment[] = [];
  paymentSources: PaymentSource[] = [];
  paymentSource: PaymentSource | null = null;
  orbiFundingAccountId = '';
  accountSubType = '';
  /** Whether a payment is being made, even if its dialog was closed. */
  isCharging = false;
  /** The last payment, as long as nobody knows whether it was made. */
  unsettled: (Attempt & { readonly isRefused: boolean }) | null = null;
  /** What the user should check before another payment. */
  caution = '';
  /** In a scope of its own: a payment continues after its page was left, and the answers still count then. */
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
  /**
   * Where the tab's storage keeps the payment method of Auto Pay: replacing or deleting the method leaves the whole
   * page.
   */
  private get noteName(): string {
    return `auto_pay_${this.dealerId}`;
  }
  dismissAutoPayEnd(): void {
    tabStore.set(this.noteName, '');
    this.hasAutoPayEnded = false;
  }

  /**
   * Finds out whether the last payment was made, even if it was refused: when a connection breaks, browsers repeat the
   * request by themselves, and the second may be refused because the first was accepted.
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

  /** Reads the account again when the user wants to continue. A payment that has not arrived by now may be repeated. */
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
  /** Whether the account was read without errors. */
  isRead(): boolean {
    return !this.isLoading && !this.errors.length;
  }
  /** Whether something prevents payments until the account is read again. */
  hasTrouble(): boolean {
    return !this.isLoading && !this.isCharging && !this.isSettled;
  }
  isKnown(): boolean {
    return !this.isLoading && this.isSettled;
  }
  /** Whether the user can pay now: the account is known, has a payment method, and no other payment is being made. */
  canBePaid(): boolean {
    return this.isKnown() && !this.isCharging && this.hasPaymentSource();
  }

  /**
   * Pays an amount in dollars. Reads the account again in any case, as the old balance would invite the user to pay
   * twice. This also tells whether a payment without an answer was made; until then it stands in `unsettled`.
   */
  async chargeAccount(amount: Amount, userEmail: string): Promise<UntypedRecord> {
    const source = this.paymentSource;
    if (!source || !this.canBePaid()) throw new Error('This account can not be paid now.');
    return holdPage(() => this.charge(source.id, toCents(amount), userEmail));
  }

  private async charge(sourceId: PaymentSource['id'], cents: number, userEmail: string): Promise<UntypedRecord> {
    const { dealerId, dealerCode } = this;
    this.isCharging = true;
    this.hasConfirmedPayment = false;
    let answer: UntypedRecord = {};
    let failure: unknown;
    let before: Attempt | undefined;
    try {
      before = await this.prepare(cents);
      answer = await PaymentsService.chargeAccount(sourceId, cents, dealerId, userEmail);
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
    if (!this.hasConfirmedPayment) throw failure;
    return answer;
  }

  /**
   * Refuses the payment if the account has changed since it was shown: somebody else may have paid, which also changes
   * the fee, or an earlier payment without an answer was made after all.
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

  /** Switches Auto Pay of the full amount on or off. */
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

  /**
   * Waits for a change. If it fails, reads the account: the change may have been made all the same, now or by an
   * earlier try.
   */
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
  /** There is at most one active payment method. */
  getActivePaymentSource(): PaymentSource | null {
    return this.paymentSources.find(({ is_deactivated }) => !is_deactivated) ?? null;
  }
  getSourceDisplayName(): string {
    if (!this.paymentSource) return '';
    const { name, account_number_masked } = this.paymentSource;
    return [this.getOrbiAccountType(), name, account_number_masked].join(' ');
  }
  /** Bank accounts pay no fee for past due charges. */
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

  /** Wraps a record so that missing fields are read as empty texts. */
  safeObj<Row extends object>(record?: Row | null): Row {
    return new Proxy(record ?? ({} as Row), {
      get: (row, name) => (name in row ? Reflect.get(row, name) : ''),
      set: () => false,
    });
  }
}

let shown: BillingAccount | undefined;

/**
 * Returns a new account for each page. But if a payment is still running or unsettled, returns the account that waits
 * for it.
 */
export function accountFor(dealerId: number): BillingAccount {
  const isWaiting = shown?.isCharging || shown?.unsettled;
  if (!shown || !isWaiting || shown.dealerId !== dealerId) shown = new BillingAccount();
  return shown;
}
