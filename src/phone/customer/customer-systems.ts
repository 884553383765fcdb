import { isHardwareModelSupported } from '@/common/config/panel-models';
import { readCustomer, useCustomer } from '@/common/customers/context-customer';
import { formatPostalAddress } from '@/common/lib/postal-address';
import { type CustomerMapRow, DashboardDataService } from '@/common/reports/dashboard-data-service';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import type { Spot } from '@/common/widgets/map/map';
import { computed, reactive } from 'vue';
import { findCustomer } from './customer-place';

export interface CustomerSystem extends CustomerMapRow {
  readonly modelSupported: boolean;
  readonly postalAddress: ReturnType<typeof formatPostalAddress>;
}
type PlacedSystem = CustomerSystem & Spot;
export type CustomerSystems = ReturnType<typeof useCustomerSystems>;
export const isPlaced = (system: CustomerSystem): system is PlacedSystem =>
  system.latitude !== null && system.longitude !== null;

/** The known lines of an address. */
export const linesOf = ({ topLine, bottomLine }: CustomerSystem['postalAddress']): string[] =>
  [topLine, bottomLine].filter(Boolean);

const prepare = (row: CustomerMapRow): CustomerSystem => ({
  ...row,
  modelSupported: isHardwareModelSupported(row.hardware_model),
  postalAddress: formatPostalAddress(
    row.control_system_address_1,
    row.control_system_address_2,
    row.control_system_city,
    row.control_system_state,
    row.postal_code,
  ),
});

async function readSystems(dealerId: number, customerId: number): Promise<CustomerSystem[]> {
  if (!UserService.canViewSystems()) return [];
  const rows = await DashboardDataService.getCustomerMapData(dealerId, customerId);
  return rows.filter(({ panel_id }) => panel_id !== null).map(prepare);
}

/**
 * The current customer with all systems and their positions, for the summary and the list of systems. `also` reads what
 * else the screen needs.
 */
export function useCustomerSystems(also?: () => Promise<unknown>) {
  const states = useStates();
  // If reading fails, the screen goes back, but not if "Back" has opened it: without a signal, each step back would
  // lead to the next.
  const stays = states.cameBack();
  const dealer_id = UserService.dealer_id!;
  const customer = useCustomer();

  async function read(): Promise<readonly CustomerSystem[]> {
    const [systems] = await Promise.all([
      named('error getting systems ancillary system data', readSystems(dealer_id, customer.id!)),
      readCustomer(customer),
      also?.(),
    ]);
    void home.read();
    return systems;
  }
  const readOrLeave = () =>
    read().catch((failure) => {
      if (!stays) states.back();
      throw failure;
    });
  const reading = useReading('systems', readOrLeave, { failed: 'Error loading customer summary page' });
  // The office may have changed the address. Without a signal, the screen stays as it is.
  whenBack(async () => {
    if (reading.value) reading.value = await read();
  });
  /** Null if the position of the address can't be found. */
  const home = useReading('address', async () => (await findCustomer(customer)) ?? null, { isLater: true });
  const systems = computed(() => reading.value ?? []);

  return reactive({
    customer,
    reading,
    systems,
    home: computed(() => home.value),
    /** Whether all positions are known, so that the map can be drawn. */
    isMapReady: computed(() => home.value !== undefined),
    customerLines: computed(() => {
      const { address1, address2, city, state_province, postal_code } = customer;
      return linesOf(formatPostalAddress(address1, address2, city, state_province, postal_code));
    }),
    /** The places that must fit on the map when it opens. A filter doesn't change them. */
    extent: computed((): Spot[] => [...(home.value ? [home.value] : []), ...systems.value.filter(isPlaced)]),
    drop(gone: CustomerSystem) {
      reading.value = systems.value.filter(({ control_system_id }) => control_system_id !== gone.control_system_id);
    },
  });
}
