/*
 * Backs the page on which a dealer picks outdated systems and orders their firmware updates in
 * bulk. The firmware catalogue is read before the systems and becomes the judge that tells which
 * of them are outdated. Filters narrow the rows that are shown, while the selection is kept apart
 * from them. Starting an update hands the selection to `UpdateRun`, which calls `order` for one
 * system after the other. Choices that were not sent are kept as panel ids and matched with the
 * rows again once the list has been read.
 */
import { type PanelFirmware, PanelFirmwaresAPI } from '@/common/api/updates';
import { named } from '@/common/ui/failures';
import { guardUnsaved, takeDrafts } from '@/common/ui/leaving';
import { computed, reactive, ref, shallowRef, watchEffect } from 'vue';
import { type Outdated, outdated } from './updatable';
import { RemoteUpdateFactory } from './remote-update-factory';
import { UpdateRun } from './update-run';
import { useUpdatable } from './use-updatable';

const FILTERS = {
  PanelModel: { label: 'Model', placeholder: 'Select Model...' },
  PanelConnType: { label: 'Connection', placeholder: 'Select Connection...' },
  PanelVersion: { label: 'System Firmware', placeholder: 'Select Firmware...' },
} as const;
type Filter = keyof typeof FILTERS;
const fields = Object.keys(FILTERS) as Filter[];
/**
 * Numeric, so that version 99 stands before 212. Sorted as plain text, 212 would come first.
 */
const { compare } = new Intl.Collator('en', { numeric: true });

/** The name under which the chosen panels are kept until the user has signed in again. */
const CHOSEN = 'panels to update';

/**
 * Makes a factory for each system, because a factory holds the id of a single panel and the orders
 * of a run can overlap. The firmware found for the list is passed along, so the panel's offers
 * need not be asked for.
 */
function order({ PanelId, PanelVersion, UpdateVersion, CustomerName, SystemName, firmware }: Outdated) {
  const factory = new RemoteUpdateFactory();
  factory.initialize(PanelId);
  return factory.updatePanel(PanelVersion, UpdateVersion, CustomerName, SystemName, firmware);
}

/** All systems of the dealer with old firmware, to be updated together. */
export function useBulkRemoteUpdate() {
  const hasFirmware = ref(true);
  const list = useUpdatable(async () => {
    let catalogue: readonly PanelFirmware[] = [];
    hasFirmware.value = true;
    try {
      catalogue = await named('Error retrieving panel firmware versions', PanelFirmwaresAPI.query());
    } finally {
      // A failed query leaves the catalogue empty, so this turns false after a failure as well as
      // after an empty answer.
      hasFirmware.value = catalogue.length > 0;
    }
    return outdated(catalogue);
  });

  // An empty array lets all values pass. Values within one field are alternatives, but a row has
  // to match all three fields.
  const filters = reactive<Record<Filter, string[]>>({ PanelModel: [], PanelConnType: [], PanelVersion: [] });
  const isFiltered = ref(true);
  // Shallow, so the page notices only a new array. Adding to the present one in place would change
  // nothing on the screen.
  const selected = shallowRef<readonly Outdated[]>([]);
  const dropSelected = () => {
    selected.value = [];
  };
  guardUnsaved({
    isUnsaved: () => selected.value.length > 0,
    keep: { name: () => CHOSEN, take: () => selected.value.map(({ PanelId }) => PanelId) },
    discard: dropSelected,
  });
  // Waits for the list, because the kept ids can only be turned into rows that have been read.
  // Panels that are no longer listed drop out, and without kept ids the selection stays as it is.
  watchEffect(() => {
    if (!list.reading.value) return;
    const chosen = new Set(takeDrafts<number>(CHOSEN));
    if (chosen.size) selected.value = list.rows.filter(({ PanelId }) => chosen.has(PanelId));
  });

  return reactive({
    list,
    /** All chosen systems, even if search, filters or pages hide them. */
    selected,
    hasFirmware,
    tryAgain(): Promise<void> {
      // Drops the old result first, so that no row of the former reading can be chosen meanwhile.
      list.reading.value = undefined;
      return list.reading.read();
    },
    rows: computed(() =>
      list.rows.filter((row) => fields.every((field) => !filters[field].length || filters[field].includes(row[field]))),
    ),

    filters,
    isFiltered,
    choices: computed(() =>
      fields.map((field) => ({
        field,
        ...FILTERS[field],
        options: [...new Set(list.rows.map((row) => row[field]))].toSorted(compare),
      })),
    ),
    toggleSearchFilters(): void {
      isFiltered.value = !isFiltered.value;
      // Emptied on hiding as well as on showing, so that a hidden filter cannot narrow the rows.
      for (const field of fields) filters[field] = [];
    },

    updateAffectedPanels(): void {
      // The run goes on reading the array it was given. Dropping the selection assigns a new array
      // and leaves that one untouched.
      void UpdateRun.start(selected.value, order);
      dropSelected();
    },
  });
}
