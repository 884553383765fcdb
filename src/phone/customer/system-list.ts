/*
 * Drives the list of one customer's systems. The rows come from useCustomerSystems and pass
 * through sorted and then results, so a new reading, a deletion or a changed filter updates the
 * list by itself. Opening a system stores the filter, the text and the scroll position in the
 * shared left object, from which the next useSystemList restores them if the user comes back to
 * the same customer.
 */
import { TROUBLE_FILTERS, type TroubleFilter } from '@/common/customers/troubles';
import { forSearch } from '@/common/lib/search-text';
import { service } from '@/common/lib/service';
import { stateChange } from '@/common/router/current';
import { useStates } from '@/common/router/use-states';
import { controlSystemModel } from '@/common/systems/control-system-model';
import { named, refusal } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { computed, nextTick, reactive, ref, shallowRef, toRaw, watch } from 'vue';
import { offerClaim, readClaims } from './claims';
import { type CustomerSystem, useCustomerSystems } from './customer-systems';

/**
 * The first entry stands for "no filter", so the order of TROUBLE_FILTERS matters here.
 */
const [NO_FILTER] = TROUBLE_FILTERS;
/** "Unit 2" comes before "Unit 10". */
const { compare } = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** How the user left the list to open a system. It looks the same when they come back. */
class Left {
  list?: { readonly customerId: number; readonly filter: TroubleFilter; readonly text: string; readonly top: number };

  signedOut(): void {
    this.list = undefined;
  }
}
const left = service(Left);

export function useSystemList() {
  const states = useStates();
  let claimed: Set<number> | undefined;
  // The claims are read together with the systems, so the list appears only when both are there,
  // and a failure of either fails the whole reading.
  const place = useCustomerSystems(async () => {
    claimed = await named('Error retrieving claimed systems', readClaims());
  });

  // Restores only when the state just left belongs to a system, such as
  // 'dealer.customer.controlsystem.controlSystemLanding', and the stored list is of this customer.
  // Otherwise the list starts unfiltered.
  const isBack = stateChange?.current.includes('controlsystem') && left.list?.customerId === place.customer.id;
  const before = isBack ? left.list : undefined;
  // NO_FILTER is compared by identity. A reactive proxy of it would not be equal, and the button
  // for clearing filters would show with no filter set.
  const filter = shallowRef<TroubleFilter>(before ? toRaw(before.filter) : NO_FILTER);
  const textFilter = ref(before?.text ?? '');
  watch(
    () => place.reading.value,
    async () => {
      // The rows must be in the page before it can scroll that far. The watcher runs once, so
      // later readings don't move the list under the user.
      await nextTick();
      if (before) scrollTo({ top: before.top });
    },
    { once: true },
  );
  const sorted = computed(() =>
    place.systems.toSorted((a, b) => compare(a.control_system_name, b.control_system_name)),
  );
  const results = computed(() => {
    const { mapDataProperty: flag } = filter.value;
    const text = forSearch(textFilter.value);
    // A system must pass both tests: the flag of the chosen filter, which 'none' switches off, and
    // the text, which may be in either the name or the model.
    return sorted.value.filter(
      (system) =>
        (flag === 'none' || system[flag]) &&
        [system.control_system_name, system.hardware_model].some((field) => forSearch(field ?? '').includes(text)),
    );
  });

  async function showFilterSelector(): Promise<void> {
    const choices = TROUBLE_FILTERS.map((value) => ({ label: value.displayValue, icon: value.icon, value }));
    // Closing the popup without a choice keeps the current filter.
    filter.value = (await Popups.choose('Filters', choices)) ?? filter.value;
  }
  function initSearchFilters(): void {
    filter.value = NO_FILTER;
    textFilter.value = '';
  }

  async function pickSystemFromList(system: CustomerSystem): Promise<void> {
    const { control_system_id: id } = system;
    const customer_id = place.customer.id as number;
    // Comes before the offer to claim, so that nobody claims a system from here only to learn that
    // it can't be opened.
    if (!system.modelSupported) throw refusal('This panel model is not supported.');
    if (claimed && !claimed.has(id) && !(await offerClaim(customer_id, system))) return;
    // Stored before the navigation, while scrollY still belongs to this list.
    left.list = { customerId: customer_id, filter: filter.value, text: textFilter.value, top: scrollY };
    await states.go('dealer.customer.controlsystem.controlSystemLanding', { control_system_id: String(id) });
  }

  async function deleteSystem(system: CustomerSystem): Promise<void> {
    const { control_system_id: id, control_system_name: name } = system;
    const words = `Are you sure you want to delete this system? (${name})`;
    if (!(await Popups.confirm('Deleting System', words, 'Delete', { danger: true }))) return;
    const deleting = named(`${name} could not be deleted`, new controlSystemModel({ id }).destroy());
    await Popups.busy(deleting, 'Deleting...');
    // Reached only if the deletion succeeded. The row is taken out of the reading on the phone,
    // without asking for the list again.
    place.drop(system);
  }

  return reactive({
    place,
    filter,
    textFilter,
    results,
    showClearFiltersButton: computed(() => filter.value !== NO_FILTER || textFilter.value !== ''),
    showFilterSelector,
    initSearchFilters,
    pickSystemFromList,
    deleteSystem,
    addSystem: () => states.go('dealer.customer.controlsystem.controlSystemEdit', { control_system_id: 'new' }),
  });
}
