import type { Id } from '@/common/api/odata';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, type Ref, shallowRef } from 'vue';
import { type ClassName, classOf } from './system-classes';

export interface MassSystem {
  readonly id: number;
  readonly name: string;
  readonly customer: string;
}
/** Customers are told apart by id, as two of them may have the same name. */
export interface CustomerSystems {
  readonly id: number;
  readonly name: string;
  readonly systems: readonly MassSystem[];
}

type Rows = Awaited<ReturnType<typeof DashboardDataService.getDealerSystemsForMassProg>>;

/** The systems of a class, grouped by customer and sorted by the customers' names. */
export function customersIn(rows: Rows, type: ClassName | null): readonly CustomerSystems[] {
  const customers = new Map<number, { id: number; name: string; systems: MassSystem[] }>();
  for (const { customer_id: id, customer_name: name, ...row } of rows) {
    if (!type || classOf(row.panel_hardware_model) !== type) continue;
    if (!customers.has(id)) customers.set(id, { id, name, systems: [] });
    customers.get(id)!.systems.push({ id: row.control_system_id, name: row.control_system_name, customer: name });
  }
  return [...customers.values()].toSorted((one, other) => one.name.localeCompare(other.name));
}

/** The dealer's systems, and which of them are chosen for a change. */
export function useSystemChoice(dealer_id: Id, type: Readonly<Ref<ClassName | null>>) {
  const all = useReading('systems', () => DashboardDataService.getDealerSystemsForMassProg(dealer_id), {
    failed: 'Unable to get Systems for Dealer',
  });
  const customers = computed(() => customersIn(all.value ?? [], type.value));
  /** The ids of the chosen systems. */
  const chosen = shallowRef<ReadonlySet<number>>(new Set());

  return reactive({
    all,
    customers,
    chosen,
    systems: computed(() => customers.value.flatMap(({ systems }) => systems).filter(({ id }) => chosen.value.has(id))),
  });
}
