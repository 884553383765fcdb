import type { Id } from '@/common/api/odata';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { findItem } from '../compare';
import { itemsOf } from '../concepts';
import { firstFor } from '../capabilities';
import { isSame } from '../identity/whereabouts';
import { nameIn } from '../item-keys';
import type { Item } from '../types';
import { evalComparison, evalComparisonArray, interpolateValue, type Operator } from './comparison';
import type { OfferedPanel } from './multi-panel-service';

/** A condition for the systems to be offered. */
export interface PanelFilter {
  field: `ITEM.${string}`;
  operator: Operator;
  /** For firmware, the domestic version. It is converted for international firmware. */
  value: unknown;
  /** Whether systems that don't meet the condition are hidden or can't be selected. */
  action?: 'hide' | 'disable';
  /** The reason shown for a system that can't be selected. `{{ multiPanelFilterData.value }}` is the value above. */
  displayTemplate?: string;
}

/** The copy gets this number on each system. It replaces an item that has it there; a new one can't be added. */
export interface DuplicateCheck {
  concept: ConceptKey;
  number: Id | undefined;
  /** Describes the item that would be replaced. Empty if that is no loss. */
  tell: (existing: Item) => string;
}
/** Items that the copy refers to by their numbers. */
export interface Need {
  concept: ConceptKey;
  /** Like "output". */
  what: string;
  numbers: readonly number[];
  numberOf: (item: Item) => number;
  /** Those of this system. Others can have something else with the same number. */
  own: readonly Item[];
}
export interface PanelOptions {
  /** Items of each system from which the user can choose. */
  nestedList?: {
    property: ConceptKey;
    /** The text for an item. `{{ name }}` is replaced by that field of the item. */
    displayTemplate: string;
    /** Whether a system has such a choice. By default all have it. */
    isFor?: (panel: OfferedPanel) => boolean;
    /** Items whose value of this field is in the system's `nestedListData` are selected at first. */
    field: string;
    selectionLimit?: number;
    /** The choices are only shown on request, or if there is a problem. */
    isClosed?: boolean;
    /** The text for a system without such items. */
    empty?: string;
    /** What a selected system gets if the user chooses nothing for it. */
    otherwise?: (panel: OfferedPanel) => string;
    /** Reads the list when a system is selected or its details are opened. */
    read?: (panel: OfferedPanel, why: 'ticked' | 'opened') => Promise<void>;
    /** The reason why an item can't be chosen. */
    lockedBy?: (item: Item) => string | undefined;
  };
  duplicateCheck?: DuplicateCheck;
  needs?: readonly Need[];
  /** For copies that look for the same item on each system. */
  target?: {
    /** The lists that this needs. */
    reads: readonly ConceptKey[];
    /** Whom the copy finds on a selected system, and what changes there. */
    tell: (panel: OfferedPanel) => { readonly text: string; readonly problems: readonly string[] };
    /** If several could be meant, those to choose from. The choice is stored in `panel.meant`. */
    choices: (panel: OfferedPanel) => { label: string; value: unknown }[];
    /** The one that holds, perhaps without the user's choice. */
    chosen: (panel: OfferedPanel) => unknown;
  };
}

const memberOf = (record: object, name: string): unknown => (record as Record<string, unknown>)[name];
const meantFor = (panel: OfferedPanel, filter: PanelFilter): PanelFilter =>
  filter.field === 'ITEM.software_version'
    ? { ...filter, value: firstFor(panel.software_version, Number(filter.value)) }
    : filter;

/** Applies the filters to a system. */
export function judge(panel: OfferedPanel, filters: readonly PanelFilter[]) {
  let isShown = true;
  let lock: PanelFilter | undefined;
  for (const filter of filters.map((one) => meantFor(panel, one))) {
    const { field, operator, value, action } = filter;
    const own = memberOf(panel, field.slice('ITEM.'.length));
    const passes = Array.isArray(value)
      ? evalComparisonArray(own, operator, value)
      : evalComparison(own, operator, value);
    if (passes) continue;
    if (action === 'disable') lock = filter;
    else isShown = false;
    if (!action) log.debug('A filter of systems says not what to do. It hides them.', filter);
  }
  return { panel, isShown, lock };
}
export type Judged = ReturnType<typeof judge>;

export const lockMessage = ({ panel, lock }: Judged): string =>
  lock?.displayTemplate ? interpolateValue(lock.displayTemplate, { ...panel, multiPanelFilterData: lock }) : '';

/** Why jobs for a system would fail. Undefined if they don't. */
function obstacleAt({ online, arming_system }: OfferedPanel): string | undefined {
  if (!online) return 'offline';
  return arming_system === null ? 'not connected yet' : undefined;
}

/**
 * If jobs for the system on the screen would fail, offers no other one, else all those that take jobs. Without such a
 * system, the first selected one decides.
 */
export function reachable(judged: readonly Judged[]): Judged[] {
  const own = judged.find(({ panel }) => panel.templateSystem && (panel.selected || panel.online));
  const first = (own ?? judged.find(({ panel }) => panel.selected))?.panel;
  if (!first) return [...judged];
  return judged.filter(({ panel }) => (obstacleAt(first) ? panel.id === first.id : !obstacleAt(panel)));
}

/** Names the systems that `reachable` leaves out. Empty if there are none. */
export function leftOutText(judged: readonly Judged[]): string {
  const offered = reachable(judged);
  const own = offered.map(({ panel }) => obstacleAt(panel)).find(Boolean);
  const names = new Map<string, string[]>();
  for (const { panel } of judged.filter((one) => one.isShown && !offered.includes(one))) {
    const why = own ? `this system is ${own}` : `they are ${obstacleAt(panel)}`;
    names.set(why, [...(names.get(why) ?? []), panel.name]);
  }
  return [...names].map(([why, all]) => `Left out, as ${why}: ${firstFew(all)}`).join('. ');
}

/** The lists of other systems that the warnings need. */
export const readForWarnings = ({ duplicateCheck, needs = [], target }: PanelOptions = {}): ConceptKey[] => [
  ...(target?.reads ?? []),
  ...(duplicateCheck?.number ? [duplicateCheck.concept] : []),
  ...needs.filter(({ numbers }) => numbers.length).map(({ concept }) => concept),
];

/** Says what the copy would replace on another system, and what that lacks. Lists that were not read tell nothing. */
export function warningsOn(panel: OfferedPanel, { duplicateCheck, needs = [] }: PanelOptions = {}): string[] {
  if (panel.templateSystem) return [];
  const existing =
    duplicateCheck?.number && findItem(itemsOf(panel, duplicateCheck.concept), 'number', duplicateCheck.number);
  const lacks = needs.flatMap(({ concept, what, numbers, numberOf, own }) => {
    const items = itemsOf(panel, concept);
    if (!items || panel.rest[concept]) return []; // part of a long list may still be on its way
    const find = (list: readonly Item[], number: number) => list.find((item) => numberOf(item) === number);
    const missing = numbers.filter((number) => !find(items, number));
    const others = numbers.flatMap((number) => {
      const [here, there] = [find(own, number), find(items, number)];
      const isOther = here && there && nameIn(there) && !isSame(here, there);
      return isOther
        ? `This system's ${what} ${number} is ${nameIn(there)}${nameIn(here) && `, not ${nameIn(here)}`}.`
        : [];
    });
    return [...(missing.length ? [`This system has no ${what} ${missing.join(', ')}.`] : []), ...others];
  });
  return [existing ? duplicateCheck.tell(existing) : '', ...lacks].filter(Boolean);
}

/** The items from which the user can choose for this system. */
export function nestedOf(panel: OfferedPanel, option?: PanelOptions['nestedList']) {
  if (!option || option.isFor?.(panel) === false) return undefined;
  const items = panel.isBusy(option.property) ? undefined : (memberOf(panel, option.property) as Item[] | undefined);
  return { items };
}
