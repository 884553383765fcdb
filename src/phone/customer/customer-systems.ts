import { formatPostalAddress } from '@/common/lib/postal-address';
import { type CustomerMapRow, DashboardDataService } from '@/common/reports/dashboard-data-service';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import type { Spot } from '@/common/widgets/map/map';
import { computed, getCurrentScope, reactive, ref, shallowRef } from 'vue';
import { findCustomer, readCustomer, useCustomer } from './context-customer';
import { told } from '@/common/ui/told';

/** The models that this app can work with. */
const SUPPORTED = [
  'ZNL',
  'ZNLN',
  'ZNLW',
  'SkyvaneV',
  'NetvaneV',
  'Twinvane',
  'NetvaneQ',
  'MicroSkyvane',
  'ZNLP',
  'ZNLplus',
  'ZNLtouch',
  'ZN20',
  'ZN40',
  'ZQ180',
  'ZQ380',
  'ZQ580',
  'Video Only',
];

export interface CustomerSystem extends CustomerMapRow {
  readonly modelSupported: boolean;
  readonly postalAddress: ReturnType<typeof formatPostalAddress>;
}
type PlacedSystem = CustomerSystem & Spot;
export type CustomerSystems = ReturnType<typeof useCustomerSystems>;
export const isPlaced = (system: CustomerSystem): system is PlacedSystem =>
  system.latitude !== null && system.longitude !== null;

/** What is known of an address, a line each. */
export const linesOf = ({ topLine, bottomLine }: CustomerSystem['postalAddress']): string[] =>
  [topLine, bottomLine].filter(Boolean);

const prepare = (row: CustomerMapRow): CustomerSystem => ({
  ...row,
  modelSupported: SUPPORTED.includes(String(row.hardware_model)),
  postalAddress: formatPostalAddress(
    row.control_system_address_1,
    row.control_system_address_2,
    row.control_system_city,
    row.control_system_state,
    row.postal_code,
  ),
});

async function readSystems(customerId: number): Promise<CustomerSystem[]> {
  if (!UserService.canViewSystems()) return [];
  const rows = await DashboardDataService.getCustomerMapData(UserService.dealer_id!, customerId);
  return rows.filter(({ panel_id }) => panel_id !== null).map(prepare);
}

/**
 * The customer in context with all its systems and where they lie: what its summary and its list of systems show.
 * `also` is what else the screen can't do without.
 */
export function useCustomerSystems(also?: (tell: typeof told) => Promise<unknown>) {
  const states = useStates();
  // Who came back stays, and the screen itself says what failed: a lost signal would lead further back at each step.
  const stays = states.cameBack();
  const tell: typeof told = stays ? (_text, work) => work : told;
  const scope = getCurrentScope()!;
  const customer = useCustomer();
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  const systems = shallowRef<readonly CustomerSystem[]>([]);
  const home = shallowRef<Spot>();
  /** Everything that has a place is known: the map can be drawn. */
  const isMapReady = ref(false);

  async function load(): Promise<void> {
    status.value = 'loading';
    try {
      [systems.value] = await Promise.all([
        tell('error getting systems ancillary system data', readSystems(customer.id!)),
        readCustomer(customer),
        also?.(tell),
      ]);
      status.value = 'ready';
      home.value = await findCustomer(customer);
      isMapReady.value = true;
    } catch (json) {
      status.value = 'failed';
      if (stays || !scope.active) return; // or the user has left already
      alerts.push({ type: 'error', text: 'Error loading customer summary page', json });
      states.back();
    }
  }
  void load();

  return reactive({
    customer,
    status,
    systems,
    home,
    isMapReady,
    customerLines: computed(() => {
      const { address1, address2, city, state_province, postal_code } = customer;
      return linesOf(formatPostalAddress(address1, address2, city, state_province, postal_code));
    }),
    /** What the map shows at first. A filter doesn't change it. */
    extent: computed((): Spot[] => [...(home.value ? [home.value] : []), ...systems.value.filter(isPlaced)]),
    load,
    drop(gone: CustomerSystem) {
      systems.value = systems.value.filter(({ control_system_id }) => control_system_id !== gone.control_system_id);
    },
  });
}
