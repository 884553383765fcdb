import { showFailureAfterLeaving } from '@/common/forms/failed-saves';
import { lastRun } from '@/common/lib/last-run';
import { type Amount, showDollars, toCents, toDollars } from '@/common/lib/money';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { notePlace } from '@/common/ui/leaving';
import { watchDebounced } from '@vueuse/core';
import { computed, getCurrentScope, reactive, ref, shallowRef } from 'vue';
import type { BillingAccount } from './billing-account';
import { PaymentsService } from './billing-services';

const title = 'Payment';

/** The payment that the user prepares in the dialog. */
export function usePayment(account: BillingAccount) {
  const dialog = getCurrentScope()!;
  const charge = ref<Amount>(null);
  const cents = computed(() => toCents(charge.value));
  const balance = computed(() => toCents(account.currentBalance));
  /**
   * The smallest amount, in cents. Balances below a dollar can be paid too, as Auto Pay only begins when nothing is
   * owed.
   */
  const least = computed(() => Math.min(100, balance.value));
  const isConfirmed = ref(false);
  /**
   * After the payment the dialog shows the confirmed amounts until it is closed, though the balance is lower by now.
   */
  const isMade = computed(() => isConfirmed.value && account.hasConfirmedPayment);
  const isAllowed = () => isMade.value || (cents.value >= least.value && cents.value <= balance.value);

  /** What the total with its fee depends on. An answer counts only for the order that it was requested for. */
  const order = computed(() => ({ cents: cents.value, modifiers: account.getCostModifiers() }));
  const answer = shallowRef<{ readonly order: object; readonly total?: number }>();
  const current = computed(() => (isMade.value || answer.value?.order === order.value ? answer.value : undefined));
  const adjustedAmount = computed(() => current.value?.total);
  const begin = lastRun();

  async function getAdjustedAmount(): Promise<void> {
    if (isMade.value) return;
    const asked = order.value;
    const isLate = begin();
    answer.value = undefined;
    if (!(asked.cents > 0) || !dialog.active) return;
    try {
      const { total } = await PaymentsService.getAdjustedCost(toDollars(asked.cents), asked.modifiers);
      if (!isLate()) answer.value = { order: asked, total };
    } catch (failure) {
      if (isLate()) return;
      answer.value = { order: asked };
      alerts.push({ type: 'error', title, text: 'An error occurred in retrieiving adjusted amount.', json: failure });
    }
  }
  watchDebounced(order, getAdjustedAmount, { debounce: 200 });

  const canPay = () => !isMade.value && account.canBePaid() && isAllowed() && adjustedAmount.value !== undefined;

  async function makePayment(): Promise<void> {
    if (!canPay()) return;
    const total = showDollars(adjustedAmount.value);
    const comeBack = notePlace();
    isConfirmed.value = true;
    try {
      await account.chargeAccount(toDollars(cents.value), UserService.email!);
      alerts.push({ type: 'success', title, text: `Successfully made payment of ${total}.` });
    } catch (failure) {
      const isUnknown = account.unsettled !== null;
      const text = isUnknown
        ? 'Nobody knows yet whether your payment was made.'
        : `Unable to process payment. ${account.caution}`.trim();
      const json = isUnknown ? undefined : failure;
      if (dialog.active) alerts.push({ type: 'error', title, text, json });
      else showFailureAfterLeaving(json, text, comeBack);
    }
  }

  return reactive({
    charge,
    balance,
    least,
    isAllowed,
    adjustedAmount,
    /** The total could not be computed, so the user can't pay. */
    hasNoSum: computed(() => current.value !== undefined && adjustedAmount.value === undefined),
    /** The total is on its way. */
    isAsking: computed(() => cents.value > 0 && current.value === undefined),
    getAdjustedAmount,
    canPay,
    makePayment,
  });
}
