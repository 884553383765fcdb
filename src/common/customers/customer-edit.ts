import { HttpFailure } from '@/common/api/http';
import type { Customer as Fields } from '@/common/api/customers';
import { appProperties } from '@/common/config/app-properties';
import type { Form } from '@/common/forms/form';
import { whileClosed } from '@/common/forms/while-closed';
import { noteRead } from '@/common/lib/whole-record';
import { stateChange } from '@/common/router/current';
import { useCurrentState } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { computed, reactive, ref } from 'vue';
import { Customer } from './customer';

type AccessType = Fields['access_type'];

const ACCESS_TYPES = {
  // On the phone the custom app takes its place.
  kvr: { label: 'KVR', isOffered: () => appProperties.type === 'tradewell' || !UserService.enabledCustomApp() },
  custom: { label: 'Custom App', isOffered: () => UserService.enabledCustomApp() },
  pellora: { label: 'Pellora', isOffered: () => UserService.enabledSalesApp() },
  company_store: { label: 'Company Store', isOffered: () => UserService.enabledCompanyStore() },
} satisfies Record<AccessType, { label: string; isOffered: () => boolean }>;

/** What the dealer offers, and what this customer is already. Nothing where there is no choice. */
function accessTypes(own?: AccessType): { label: string; value: AccessType }[] {
  const types = Object.entries(ACCESS_TYPES).map(([value, { label, isOffered }]) => ({
    value: value as AccessType,
    label,
    isOffered: isOffered(),
  }));
  if (types.filter(({ isOffered }) => isOffered).length < 2) return [];
  return types.filter(({ value, isOffered }) => isOffered || value === own);
}

const SUMMARIES = {
  fieldkit: 'dealer.customer.customersummary',
  tradewell: 'app.customers.customersummary',
} as const;

/** A new customer of the dealer, or the one that `read` fills in; what is typed stays here until it is saved. */
export function useCustomerEdit(form: Form, read: (customer: Customer) => Promise<unknown>) {
  const states = useStates();
  const isNew = ['dealer.customernew', 'app.customers.new'].includes(useCurrentState().value.name);
  const customer = new Customer({});
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  const ownType = ref<AccessType>();
  keepUnsaved(form);

  async function load(): Promise<void> {
    status.value = 'loading';
    try {
      await (isNew ? customer.new(UserService.dealer_id) : read(customer));
      noteRead(customer);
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
    const { errors } = ((failure instanceof HttpFailure && failure.data) || {}) as {
      errors?: Record<string, string[]>;
    };
    for (const [field, words] of Object.entries(errors ?? {})) form.set(field, 'panelerrors', words.join(', '));
    const fields = Object.keys(errors ?? {});
    return fields.length > 0 && fields.every((field) => form.control(field));
  }

  async function write(): Promise<boolean> {
    try {
      await (customer.id ? customer.update() : customer.create());
    } catch (json) {
      // What stands at its field is read there, and no message may lie over it.
      if (showRefusals(json)) form.check();
      else alerts.push({ type: 'error', text: 'The customer could not be saved.', json });
      return false;
    }
    alerts.push({ type: 'success', text: 'The customer was saved.' });
    form.pristine();
    return true;
  }

  async function saveCustomer(): Promise<void> {
    const change = stateChange;
    if (!(await whileClosed(form, write)) || stateChange !== change) return;
    await states.closeTo(SUMMARIES[appProperties.type!], {
      dealer_id: String(UserService.dealer_id),
      customer_id: String(customer.id),
    });
  }

  return reactive({
    customer: customer as Customer & Fields,
    isNew,
    status,
    mayEdit: isNew ? UserService.canAddCustomers() : UserService.canEditCustomers(),
    accessTypes: computed(() => accessTypes(ownType.value)),
    load,
    saveCustomer,
    /** A state or a code of the old country must not stay. Only for what the user does: a load brings them along. */
    clearZipAndState(): void {
      Object.assign(customer, { state_province: null, postal_code: null });
    },
  });
}
