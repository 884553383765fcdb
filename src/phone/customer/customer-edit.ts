/*
 * Holds the state behind the form for a new or an existing customer. Setup starts load at once,
 * which fills one Customer object, and status tells the screen whether that is still running, done
 * or failed. saveCustomer then sends the same object and shows a refusal either at the fields or
 * as an alert. It goes on to the summary only if the user has neither left nor typed on while the
 * request ran.
 */
import { HttpFailure } from '@/common/api/http';
import type { Customer as Fields } from '@/common/api/customers';
import { Customer } from '@/common/customers/customer';
import type { Form } from '@/common/forms/form';
import { copy, same } from '@/common/lib/model';
import { noteRead } from '@/common/lib/whole-record';
import { stateChange } from '@/common/router/current';
import { useCurrentState } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { computed, reactive, ref } from 'vue';
import { readCustomer } from './context-customer';

type AccessType = Fields['access_type'];

/** Which kinds of customer the dealer may have, and the one that this customer is. */
const accessTypes = (own?: AccessType) =>
  (
    [
      { value: 'kvr', label: 'KVR', isOffered: !UserService.enabledCustomApp() },
      { value: 'custom', label: 'Custom App', isOffered: UserService.enabledCustomApp() },
      { value: 'pellora', label: 'Pellora', isOffered: UserService.enabledSalesApp() },
      { value: 'company_store', label: 'Company Store', isOffered: UserService.enabledCompanyStore() },
    ] satisfies { value: AccessType; label: string; isOffered: boolean }[]
  ).filter(({ value, isOffered }) => isOffered || value === own);

/** A new customer of the dealer, or the one in context; what is typed stays out of the context until it is saved. */
export function useCustomerEdit(form: Form) {
  const states = useStates();
  // Read once at setup, so it keeps its value for as long as the form is open. What can change
  // meanwhile, such as whether to create or to update, is decided by customer.id.
  const isNew = useCurrentState().value.name === 'dealer.customernew';
  const customer = new Customer({});
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  const ownType = ref<AccessType>();
  keepUnsaved(form);

  async function load(): Promise<void> {
    status.value = 'loading';
    try {
      if (isNew) await customer.new(UserService.dealer_id);
      else customer.extendMe(copy((await readCustomer()).toJson().customer));
      noteRead(customer);
      // Kept apart from customer.access_type, which changes with the user's choice. A 'pellora'
      // customer whose dealer now has only the company store still finds Pellora in the list, even
      // after another type has been picked.
      ownType.value = customer.access_type;
      status.value = 'ready';
    } catch (json) {
      status.value = 'failed';
      alerts.push({ type: 'error', text: 'The customer could not be loaded.', json });
    }
  }
  void load();

  /** True when each reason stands at its field. */
  function showRefusals(failure: unknown): boolean {
    // A failure that is no HttpFailure, or has no data, becomes an empty object. It then has no
    // errors, and the result is false.
    const { errors } = ((failure instanceof HttpFailure && failure.data) || {}) as {
      errors?: Record<string, string[]>;
    };
    for (const [field, words] of Object.entries(errors ?? {})) form.set(field, 'panelerrors', words.join(', '));
    const fields = Object.keys(errors ?? {});
    // The length is checked because every() is true for an empty list. With reasons for two fields
    // of which only one has a control, the result is false, so the alert appears although one
    // reason already stands at its field.
    return fields.length > 0 && fields.every((field) => form.control(field));
  }

  async function saveCustomer(): Promise<void> {
    // The import is a live binding that changes with each navigation. The value from before the
    // request is kept to find out afterwards whether the user has moved on.
    const change = stateChange;
    let saved: { customer: Fields };
    try {
      saved = await (customer.id ? customer.update() : customer.create());
    } catch (json) {
      // What stands at its field is read there, and no message may lie over it.
      if (showRefusals(json)) form.check();
      else alerts.push({ type: 'error', text: 'The customer could not be saved.', json });
      return;
    }
    alerts.push({ type: 'success', text: 'The customer was saved.' });
    // A field that differs from the cloud's answer counts as typed during the request. If "Smith"
    // was saved and the form now says "Smithson", the screen stays open and the form keeps its
    // unsaved mark.
    const isTypedOn = Object.entries(saved.customer).some(([name, now]) => !same(customer[name as keyof Fields], now));
    if (stateChange !== change || isTypedOn) return;
    // Must come before states.go, since leaving a form that still counts as changed would bring up
    // the question about unsaved text.
    form.pristine();
    await states.go('dealer.customer.customersummary', {
      dealer_id: String(UserService.dealer_id),
      customer_id: String(saved.customer.id),
    });
  }

  return reactive({
    customer: customer as Customer & Fields,
    status,
    title: computed(() =>
      isNew && !customer.id ? `New Customer ${UserService.dealerInfo?.name ?? ''}` : customer.name || 'Edit Customer',
    ),
    mayEdit: isNew ? UserService.canAddCustomers() : UserService.canEditCustomers(),
    accessTypes: computed(() =>
      UserService.enabledSalesApp() || UserService.enabledCompanyStore() ? accessTypes(ownType.value) : [],
    ),
    load,
    saveCustomer,
    cancel(): void {
      form.pristine();
      states.back();
    },
  });
}
