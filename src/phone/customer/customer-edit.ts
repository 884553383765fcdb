import { HttpFailure } from '@/common/api/http';
import type { Customer as Fields } from '@/common/api/customers';
import { Customer } from '@/common/customers/customer';
import type { Form } from '@/common/forms/form';
import { copy } from '@/common/lib/model';
import { useCurrentState } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { computed, reactive, ref } from 'vue';
import { readCustomer } from './context-customer';

type AccessType = Fields['access_type'];

/** Which kinds of customer the dealer may have. */
const accessTypes = () =>
  (
    [
      { value: 'kvr', label: 'KVR', isOffered: !UserService.enabledCustomApp() },
      { value: 'custom', label: 'Custom App', isOffered: UserService.enabledCustomApp() },
      { value: 'pellora', label: 'Pellora', isOffered: UserService.enabledSalesApp() },
      { value: 'company_store', label: 'Company Store', isOffered: UserService.enabledCompanyStore() },
    ] satisfies { value: AccessType; label: string; isOffered: boolean }[]
  ).filter(({ isOffered }) => isOffered);

/** A new customer of the dealer, or the one in context; what is typed stays out of the context until it is saved. */
export function useCustomerEdit(form: Form) {
  const states = useStates();
  const isNew = useCurrentState().value.name === 'dealer.customernew';
  const customer = new Customer({});
  const status = ref<'loading' | 'ready' | 'failed'>('loading');

  async function load(): Promise<void> {
    status.value = 'loading';
    try {
      if (isNew) await customer.new(UserService.dealer_id);
      else customer.extendMe(copy((await readCustomer()).toJson().customer));
      status.value = 'ready';
    } catch (json) {
      status.value = 'failed';
      alerts.push({ type: 'error', text: 'The customer could not be loaded.', json });
    }
  }
  void load();

  function showRefusals(failure: unknown): void {
    const { errors } = ((failure instanceof HttpFailure && failure.data) || {}) as {
      errors?: Record<string, string[]>;
    };
    for (const [field, words] of Object.entries(errors ?? {})) form.set(field, 'panelerrors', words.join(', '));
  }

  async function saveCustomer(): Promise<void> {
    let saved: { customer: Fields };
    try {
      saved = await (isNew ? customer.create() : customer.update());
    } catch (json) {
      showRefusals(json);
      alerts.push({ type: 'error', text: 'The customer could not be saved.', json });
      return;
    }
    alerts.push({ type: 'success', text: 'The customer was saved.' });
    await states.go('dealer.customer.customersummary', {
      dealer_id: String(UserService.dealer_id),
      customer_id: String(saved.customer.id),
    });
  }

  return reactive({
    customer: customer as Customer & Fields,
    status,
    title: computed(() => (customer.id ? customer.name : `New Customer ${UserService.dealerInfo?.name ?? ''}`)),
    mayEdit: isNew ? UserService.canAddCustomers() : UserService.canEditCustomers(),
    accessTypes: UserService.enabledSalesApp() || UserService.enabledCompanyStore() ? accessTypes() : [],
    load,
    saveCustomer,
    cancel: () => states.back(),
  });
}
