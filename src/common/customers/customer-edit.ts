import type { Customer as Fields } from '@/common/api/customers';
import { appProperties } from '@/common/config/app-properties';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { followChoice } from '@/common/lib/follow-choice';
import { copy } from '@/common/lib/model';
import { lastRead, noteRead } from '@/common/lib/record-edits';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, ref } from 'vue';
import { readCustomer, useCustomer } from './context-customer';
import { Customer } from './customer';

type AccessType = Fields['access_type'];

const ACCESS_TYPES = {
  // On the phone, dealers with a custom app offer that one instead.
  kvr: { label: 'KVR', isOffered: () => appProperties.type === 'tradewell' || !UserService.enabledCustomApp() },
  custom: { label: 'Custom App', isOffered: () => UserService.enabledCustomApp() },
  pellora: { label: 'Pellora', isOffered: () => UserService.enabledSalesApp() },
  company_store: { label: 'Company Store', isOffered: () => UserService.enabledCompanyStore() },
} satisfies Record<AccessType, { label: string; isOffered: () => boolean }>;

/** The kinds of access that the dealer offers, and the customer's current one. Empty if there is only one. */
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

/** A new customer of the dealer, or the one in the address. `back` is where "Cancel" leads, if not to their summary. */
export function useCustomerEdit(form: Form, back?: () => unknown) {
  const states = useStates();
  const { dealer_id } = UserService;
  const { customer_id } = useParams();
  const isNew = !customer_id;
  const known = isNew ? undefined : useCustomer();
  /** A separate record, so that unsaved edits don't appear in the current customer. */
  const customer = new Customer({}) as Customer & Fields;
  const ownType = ref<AccessType>();

  async function read(): Promise<Customer> {
    if (known) {
      await readCustomer(known);
      customer.extendMe(copy(known.toJson().customer));
    } else await customer.new(dealer_id);
    noteRead(customer);
    ownType.value = customer.access_type;
    return customer;
  }

  const editor = useEditor(form, {
    mayEdit: isNew ? UserService.canAddCustomers() : UserService.canEditCustomers(),
    write: () => (customer.id ? customer.update() : customer.create()),
    name: () => customer.name || 'The new customer',
    failed: 'The customer could not be saved.',
    saved: () => 'The customer was saved.',
    leave: () =>
      states.closeTo(SUMMARIES[appProperties.type!], {
        dealer_id: String(dealer_id),
        customer_id: String(customer.id ?? customer_id),
      }),
    back,
  });

  return reactive({
    ...editor,
    reading: useReading('customer', read, { failed: 'The customer could not be loaded.' }),
    customer,
    isNew,
    accessTypes: computed(() => accessTypes(ownType.value)),
    /** To be called after another country was chosen. State and postal code belong to the old one. */
    clearZipAndState(): void {
      const stored = lastRead(customer);
      const sets = { state_province: null, postal_code: null };
      followChoice<Partial<Fields>>(customer, { stored, isStored: stored?.country === customer.country, sets });
    },
  });
}
