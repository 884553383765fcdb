import { forSearch } from '@/common/lib/search-text';
import { named } from '@/common/ui/failures';
import { keepToo, typedBefore } from '@/common/ui/leaving';
import { computed, reactive, ref, watch } from 'vue';
import { itemsOf as listOf } from '../concepts';
import type { Item } from '../types';
import {
  type DuplicateCheck,
  duplicateOn,
  judge,
  nestedOf,
  type PanelFilter,
  type PanelOptions,
  reachable,
} from './choices';
import type { OfferedPanel } from './multi-panel-service';

export interface MultiPanelListProps {
  /** Missing until they are read. */
  panels?: readonly OfferedPanel[];
  filters?: readonly PanelFilter[];
  options?: PanelOptions;
  isBusy?: boolean;
  /** Each system gives the new item a number of its own. */
  nextManUp?: boolean;
}

const isSameList = (one: readonly unknown[], other: readonly unknown[]) =>
  one.length === other.length && one.every((item, place) => item === other[place]);

/** The other systems that are ticked wait under this name while a session ends. */
const TICKED = 'ticked systems';
/** With what was chosen of its own nested list. */
type Ticked = readonly [id: number, chosen: readonly unknown[]];

/** The systems to choose among. What is ticked stands in the host's records, all else follows from them. */
export function useMultiPanelList(
  props: MultiPanelListProps,
  told: { selection: (panels: OfferedPanel[]) => void; list: (panels: OfferedPanel[]) => void },
) {
  const search = ref('');
  const opened = reactive(new Set<number>());

  const judged = computed(() => (props.panels ?? []).map((panel) => judge(panel, props.filters ?? [])));
  // Where a system loses its tick, it says why.
  const untick = () => {
    for (const { panel, lock } of judged.value) {
      if (!lock || !panel.selected) continue;
      panel.selected = false;
      opened.add(panel.id);
    }
  };
  watch(judged, untick, { immediate: true });

  const offered = computed(() => reachable(judged.value).filter(({ isShown }) => isShown));
  const selected = computed(() => offered.value.flatMap(({ panel }) => (panel.selected ? [panel] : [])));
  watch(selected, told.selection, { immediate: true });

  const duplicates = computed(() => props.options?.duplicateCheck);
  /** A system on which something would be replaced opens, and says so. */
  async function warnOf(panel: OfferedPanel, { concept }: DuplicateCheck): Promise<void> {
    if (panel.templateSystem) return;
    if (!listOf(panel, concept) && !panel.isBusy(concept))
      await named('Error getting programming info', panel.fetch(concept));
    if (duplicateOn(panel, duplicates.value)) opened.add(panel.id);
  }
  watch(
    [selected, duplicates],
    ([now, check], [before, last]) => {
      const known = (check === last && before) || [];
      if (check) for (const panel of now) if (!known.includes(panel)) void warnOf(panel, check);
    },
    { immediate: true },
  );

  const itemsOf = (panel: OfferedPanel): readonly Item[] => nestedOf(panel, props.options?.nestedList)?.items ?? [];
  const chosenOn = (panel: OfferedPanel) => itemsOf(panel).flatMap((item) => (item.selected ? [item.number] : []));
  const take = (): Ticked[] =>
    selected.value.flatMap((panel) => (panel.templateSystem ? [] : [[panel.id, chosenOn(panel)]]));
  async function tickAgain([id, chosen]: Ticked): Promise<void> {
    const panel = props.panels?.find((one) => one.id === id);
    if (!panel) return;
    panel.selected = true;
    if (chosen.length) opened.add(id);
    await props.options?.nestedList?.read?.(panel, 'ticked');
    for (const item of itemsOf(panel)) item.selected = chosen.includes(item.number);
  }
  keepToo(TICKED, take);
  for (const ticked of typedBefore<Ticked>(TICKED)) void tickAgain(ticked);

  let last: OfferedPanel[] = [];
  const tellList = () => {
    const now = offered.value.map(({ panel }) => panel);
    if (isSameList(now, last)) return;
    last = now;
    told.list(now);
  };
  watch(offered, tellList, { immediate: true });

  const nested = computed(() => {
    const option = props.options?.nestedList;
    if (!option) return [];
    return offered.value.flatMap(({ panel }) => {
      const items = panel.nestedListData && nestedOf(panel, option)?.items;
      return items ? [{ panel, items, field: option.field }] : [];
    });
  });
  let begun = new WeakSet<OfferedPanel>();
  const beginNested = () => {
    for (const { panel, items, field } of nested.value) {
      if (begun.has(panel)) continue;
      begun.add(panel);
      for (const item of items) {
        if (props.nextManUp && !panel.selected) item.selected = false;
        else if (panel.nestedListData!.includes(item[field])) item.selected = true;
      }
    }
  };
  watch(nested, beginNested, { immediate: true });
  watch(
    () => props.nextManUp,
    (isOn) => {
      if (isOn) return;
      begun = new WeakSet();
      beginNested();
    },
  );

  const shown = computed(() => {
    const text = forSearch(search.value);
    return offered.value.filter(({ panel }) => forSearch(panel.name).includes(text));
  });

  return reactive({
    search,
    opened,
    selected,
    shown,
    /** How many of the selected ones the search hides. */
    unseen: computed(() => selected.value.length - shown.value.filter(({ panel }) => panel.selected).length),
    /** Also those that the search hides. */
    setSelected(isOn: boolean): void {
      for (const { panel, lock } of offered.value) panel.selected = !lock && (isOn || panel.templateSystem === true);
    },
  });
}
