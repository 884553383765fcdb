import type { Customer as Fields } from '@/common/api/customers';
import { appProperties } from '@/common/config/app-properties';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { noteRead } from '@/common/lib/whole-record';
import { useCurrentState } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { useReading } from '@/common/ui/reading';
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

const HOMES = { fieldkit: 'dealer.home', tradewell: 'app.dealer.dashboard' } as const;

/** A new customer of the dealer, or the one that `read` fills in; what is typed stays here until it is saved. */
export function useCustomerEdit(form: Form, read: (customer: Customer) => Promise<unknown>) {
  const states = useStates();
  const isNew = ['dealer.customernew', 'app.customers.new'].includes(useCurrentState().value.name);
  const customer = new Customer({});
  const ownType = ref<AccessType>();

  const dealer_id = String(UserService.dealer_id);
  const reading = useReading(
    'customer',
    async () => {
      await (isNew ? customer.new(UserService.dealer_id) : read(customer));
      noteRead(customer);
      ownType.value = customer.access_type;
      return customer;
    },
    { failed: 'The customer could not be loaded.' },
  );
  const editor = useEditor(form, {
    mayEdit: isNew ? UserService.canAddCustomers() : UserService.canEditCustomers(),
    write: () => (customer.id ? customer.update() : customer.create()),
    name: () => customer.name || 'The new customer',
    failed: 'The customer could not be saved.',
    saved: () => 'The customer was saved.',
    leave: () =>
      customer.id
        ? states.closeTo(SUMMARIES[appProperties.type!], { dealer_id, customer_id: String(customer.id) })
        : states.closeTo(HOMES[appProperties.type!], { dealer_id }),
  });

  return reactive({
    ...editor,
    reading,
    customer: customer as Customer & Fields,
    isNew,
    accessTypes: computed(() => accessTypes(ownType.value)),
    /** A state or a code of the old country must not stay. Only for what the user does: a load brings them along. */
    clearZipAndState(): void {
      Object.assign(customer, { state_province: null, postal_code: null });
    },
  });
}
