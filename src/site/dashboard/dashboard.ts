import type { MapRow } from '@/common/api/report-rows';
import type { Column, TableState } from '@/common/widgets/table/columns';
import { exportRows } from '@/common/widgets/table/export';
import { until, watchDebounced } from '@vueuse/core';
import { computed, reactive, ref, watch } from 'vue';
import { COLUMNS, FILE_COLUMNS, isOffered } from './columns';
import { type Selection, select, SHORTEST } from './filters';
import { FIRST_ORDER, useArrangement } from './settings';
import { useSystems } from './systems';

const PAUSE = 200;
const searchOf = (typed: string | number | null) => (String(typed ?? '').length < SHORTEST ? '' : String(typed));

/** All systems of the dealer: which of them are shown, and how. */
export function useDashboard() {
  const { arrangement, settings, isReady } = useArrangement();

  const table: TableState = reactive({
    search: '',
    shown: [],
    get order() {
      return arrangement.order;
    },
    set order(order) {
      arrangement.order = order;
    },
    get page() {
      return Number(settings.pagination.currentPage) || 1;
    },
    set page(page) {
      settings.pagination.currentPage = page;
    },
    get size() {
      return Number(settings.pagination.itemsPerPage) || 10;
    },
    set size(size) {
      settings.pagination.itemsPerPage = String(size);
    },
  });

  // Systems arrive sorted by the names of their customers. In any other order, new rows would push away those in view.
  const isPageFull = () => found.value.length >= table.page * table.size;
  const { systems, load } = useSystems(() => arrangement.order === FIRST_ORDER || !isPageFull());
  const found = computed(() => select(systems.rows, settings));
  void load();

  /** Whether the page can be shown. After "Back", this waits until the table's former page has rows again. */
  const isOpen = computed(
    () => isReady.value && (systems.is !== 'loading' || found.value.length > (table.page - 1) * table.size),
  );

  /** A changed selection starts on the first page. */
  const choose = (what: Partial<Selection>) => {
    Object.assign(settings, what);
    table.page = 1;
  };

  const typed = ref<string | number | null>(settings.searchFilter);
  watchDebounced(
    typed,
    (text) => {
      if (searchOf(text) !== settings.searchFilter) choose({ searchFilter: searchOf(text) });
    },
    { debounce: PAUSE },
  );
  watch(
    () => settings.searchFilter,
    (text) => {
      if (text !== searchOf(typed.value)) typed.value = text;
    },
  );

  const columns = computed((): Column<MapRow>[] =>
    COLUMNS.filter(({ key }) => isOffered(key)).map((column) => ({
      ...column,
      hidden: column.key !== 'customer' && !settings.tableColumns[column.key],
    })),
  );

  /** Waits until all systems have arrived, else the file would lack some. */
  async function save(): Promise<void> {
    await until(() => systems.is).not.toBe('loading');
    await exportRows('csv', found.value, FILE_COLUMNS, 'csvExport');
  }

  return reactive({
    settings,
    /** The map waits until all systems have arrived. Else it would move with each of hundreds of answers. */
    mapped: computed(() => (systems.is === 'loading' ? [] : found.value)),
    table,
    systems,
    found,
    isOpen,
    typed,
    columns,
    load,
    choose,
    save,
  });
}
