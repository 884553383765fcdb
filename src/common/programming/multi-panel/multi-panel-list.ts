import type { ConceptKey } from '@/common/config/panel-concepts';
import { forSearch } from '@/common/lib/search-text';
import { named } from '@/common/ui/failures';
import { keepDraft, takeDrafts } from '@/common/ui/leaving';
import { computed, reactive, ref, watch } from 'vue';
import { itemsOf as listOf } from '../concepts';
import type { Item } from '../types';
import {
  judge,
  leftOutText,
  nestedOf,
  type PanelFilter,
  type PanelOptions,
  reachable,
  readForWarnings,
  warningsOn,
} from './choices';
import type { OfferedPanel } from './multi-panel-service';

export interface MultiPanelListProps {
  /** Missing until the systems were read. */
  panels?: readonly OfferedPanel[];
  filters?: readonly PanelFilter[];
  options?: PanelOptions;
  isBusy?: boolean;
  /** The new item gets a free number on each system. */
  nextManUp?: boolean;
}

const isSameList = (one: readonly unknown[], other: readonly unknown[]) =>
  one.length === other.length && one.every((item, place) => item === other[place]);

/** The name under which the selected systems are kept when the session ends. */
const TICKED = 'ticked systems';
/** A selected system, with the chosen items of its nested list. */
type Ticked = readonly [id: number, chosen: readonly unknown[]];

/** The list of systems to choose from. The selection is stored in the records of the calling screen. */
export function useMultiPanelList(
  props: MultiPanelListProps,
  onChange: { selection: (panels: OfferedPanel[]) => void; list: (panels: OfferedPanel[]) => void },
) {
  const search = ref('');
  const opened = reactive(new Set<number>());

  const judged = computed(() => (props.panels ?? []).map((panel) => judge(panel, props.filters ?? [])));
  // Deselects systems that can't be chosen any more. Their row says why.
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
  watch(selected, onChange.selection, { immediate: true });

  /** Reads what the warnings need. */
  async function readLists(panel: OfferedPanel, lists: readonly ConceptKey[]): Promise<void> {
    const unread = lists.filter((concept) => !listOf(panel, concept) && !panel.isBusy(concept));
    await named('Error getting programming info', Promise.all(unread.map((concept) => panel.fetch(concept))));
  }
  const begin = () => {
    for (const panel of selected.value)
      if (!panel.templateSystem) void readLists(panel, readForWarnings(props.options));
  };
  watch([selected, () => props.options], begin, { immediate: true });

  const hasProblems = (panel: OfferedPanel) =>
    !panel.templateSystem && Boolean(props.options?.target?.tell(panel).problems.length);
  const warned = computed(() =>
    selected.value.filter((panel) => warningsOn(panel, props.options).length || hasProblems(panel)),
  );
  const openWarned = (now: OfferedPanel[], before: OfferedPanel[] = []) => {
    for (const panel of now) if (!before.includes(panel)) opened.add(panel.id);
  };
  watch(warned, openWarned, { immediate: true });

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
  keepDraft(TICKED, take);
  for (const ticked of takeDrafts<Ticked>(TICKED)) void tickAgain(ticked);

  let last: OfferedPanel[] = [];
  const tellList = () => {
    const now = offered.value.map(({ panel }) => panel);
    if (isSameList(now, last)) return;
    last = now;
    onChange.list(now);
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

  /** Selects a system. Reads and shows from what the user can choose for it. */
  function select(panel: OfferedPanel, isOn: boolean): void {
    const isNew = isOn && !panel.selected;
    panel.selected = isOn;
    const option = props.options?.nestedList;
    if (!isNew || !option?.read || !nestedOf(panel, option)) return;
    void option.read(panel, 'ticked');
    if (!option.isClosed) opened.add(panel.id);
  }

  const shown = computed(() => {
    const text = forSearch(search.value);
    return offered.value.filter(({ panel }) => forSearch(panel.name).includes(text));
  });

  return reactive({
    search,
    opened,
    selected,
    shown,
    /** Says which systems are not offered, so that "Select All" leaves out none in silence. */
    leftOut: computed(() => leftOutText(judged.value)),
    /** The number of selected systems that are hidden by the search. */
    unseen: computed(() => selected.value.length - shown.value.filter(({ panel }) => panel.selected).length),
    /** Includes systems that are hidden by the search. */
    setSelected(isOn: boolean): void {
      for (const { panel, lock } of offered.value) select(panel, !lock && (isOn || panel.templateSystem === true));
    },
    select,
  });
}
