import { PROPS } from '@/common/config/props';
import { UserService } from '@/common/session/user-service';
import { useIntervalFn } from '@vueuse/core';
import { onMounted, ref, type ShallowRef } from 'vue';
import type { BillingAccount } from './billing-account';

/** The processor's own script, which finds the page's form and button by their ids. */
interface Checkout {
  setClientKey(key: string): void;
  setCustomerReference(reference: string): void;
  setCustomerAccountReference(reference: string): void;
  setIdCustomer(id: string): void;
  setApiEvent(event: string): void;
}
const checkout = () => (globalThis as { OrbipayCheckoutSimple?: Checkout }).OrbipayCheckoutSimple;

/** The state of the processor's script. If a dialog closes before the script has loaded, the next dialog uses it. */
let script: 'asked for' | 'failed' | undefined;

function fetchInto(form: HTMLElement): void {
  script = 'asked for';
  const element = document.createElement('script');
  element.id = 'orbipay-checkout-script';
  element.src = PROPS.orbiPayHostedForms;
  element.addEventListener('error', () => {
    script = 'failed';
    element.remove();
  });
  form.append(element);
}

/**
 * The payment processor's card form. It is a frame whose content this site can't read, and opens once the script is
 * ready.
 */
export function useHostedForm(
  account: BillingAccount,
  form: Readonly<ShallowRef<HTMLElement | null>>,
  button: Readonly<ShallowRef<HTMLElement | null>>,
) {
  const state = ref<'loading' | 'open' | 'failed'>('loading');
  const dealerCode = String(UserService.dealerInfo?.dealer_code);

  function open(processor: Checkout): void {
    processor.setClientKey(PROPS.orbiPayClientId);
    processor.setCustomerReference(dealerCode);
    processor.setCustomerAccountReference(`${dealerCode}-account`);
    if (account.hasPaymentCustomer()) processor.setIdCustomer(account.orbiCustomerId);
    processor.setApiEvent('create_funding_account');
    button.value!.click();
  }

  // The processor's script may load others before it is ready.
  const wait = useIntervalFn(
    () => {
      const processor = checkout();
      if (processor) open(processor);
      else if (script !== 'failed') return;
      state.value = processor ? 'open' : 'failed';
      wait.pause();
    },
    200,
    { immediate: false },
  );
  function start(): void {
    state.value = 'loading';
    if (!checkout() && script !== 'asked for') fetchInto(form.value!);
    wait.resume();
  }
  onMounted(start);
  return { state, start };
}
