import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { useAsyncState } from '@vueuse/core';
import { computed, reactive, type Ref, shallowRef } from 'vue';
import { type ClassName, classOf } from './system-classes';

export interface MassSystem {
  readonly id: number;
  readonly name: string;
  readonly customer: string;
}
/** Two customers may have one name. */
export interface CustomerSystems {
  readonly id: number;
  readonly name: string;
  readonly systems: readonly MassSystem[];
}

type Rows = Awaited<ReturnType<typeof DashboardDataService.getDealerSystemsForMassProg>>;

/** The systems of a class, under their customers by name. */
export function customersIn(rows: Rows, type: ClassName | null): readonly CustomerSystems[] {
  const customers = new Map<number, { id: number; name: string; systems: MassSystem[] }>();
  for (const { customer_id: id, customer_name: name, ...row } of rows) {
    if (!type || classOf(row.panel_hardware_model) !== type) continue;
    if (!customers.has(id)) customers.set(id, { id, name, systems: [] });
    customers.get(id)!.systems.push({ id: row.control_system_id, name: row.control_system_name, customer: name });
  }
  return [...customers.values()].toSorted((one, other) => one.name.localeCompare(other.name));
}

/** Which systems of the dealer a change is for. */
export function useSystemChoice(type: Readonly<Ref<ClassName | null>>) {
  const list = useAsyncState(() => DashboardDataService.getDealerSystemsForMassProg(UserService.dealer_id!), [], {
    onError: (json) => alerts.push({ type: 'error', text: 'Unable to get Systems for Dealer', json }),
  });
  const customers = computed(() => customersIn(list.state.value, type.value));
  /** By their ids. */
  const chosen = shallowRef<ReadonlySet<number>>(new Set());

  return reactive({
    isLoading: list.isLoading,
    error: list.error,
    load: () => list.execute(),
    customers,
    chosen,
    systems: computed(() => customers.value.flatMap(({ systems }) => systems).filter(({ id }) => chosen.value.has(id))),
  });
}
