import type { ConceptKey } from '@/common/config/panel-concepts';
import { log } from '@/common/lib/log';
import type { Item } from '../types';
import { evalComparison, evalComparisonArray, interpolateValue, type Operator } from './comparison';
import type { OfferedPanel } from './multi-panel-service';

/** What a system must be like to be offered. */
export interface PanelFilter {
  field: `ITEM.${string}`;
  operator: Operator;
  value: unknown;
  /** Those that fail are not shown, or can't be ticked. */
  action?: 'hide' | 'disable';
  /** Why it can't be ticked: `{{ multiPanelFilterData.value }}` is the value above. */
  displayTemplate?: string;
}

/** The value of a "CONCEPTS" field may be that of any item of the list. */
export interface Condition {
  field: `ITEM.${string}` | `CONCEPTS.${string}.${string}`;
  operator: Operator;
  value: unknown;
  /** Keep what matched, for the words that are shown. */
  storeMatchingValue?: boolean;
}

interface PanelOption {
  /** `{{ name }}` is a member of the record that it tells of. */
  displayTemplate: string;
  conditions: readonly Condition[];
}
export interface PanelOptions {
  /** Things of each system to choose among. */
  nestedList?: PanelOption & {
    property: ConceptKey;
    /** Those whose value of this field is in the system's `nestedListData` start ticked. */
    field: string;
    selectionLimit?: number;
    /** What is shown of a system whose list is empty. */
    empty?: string;
    /** Reads the list, when a system is ticked or its details are opened. */
    read?: (panel: OfferedPanel, why: 'ticked' | 'opened') => Promise<void>;
    /** Why one can't be chosen. */
    lockedBy?: (item: Item) => string | undefined;
  };
  /** Something there that the change would run into. */
  duplicateCheck?: PanelOption;
}

const memberOf = (record: object, name: string): unknown => (record as Record<string, unknown>)[name];
/** What the filters say of one system. */
export function judge(panel: OfferedPanel, filters: readonly PanelFilter[]) {
  let isShown = true;
  let lock: PanelFilter | undefined;
  for (const filter of filters) {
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

/**
 * A job for a system that is offline could only fail. None of them is offered while the own one is online, and no other
 * while it is offline. Without the own one the first that is ticked decides.
 */
export function reachable(judged: readonly Judged[]): Judged[] {
  const own = judged.find(({ panel }) => panel.templateSystem && (panel.selected || panel.online));
  const first = (own ?? judged.find(({ panel }) => panel.selected))?.panel;
  if (!first) return [...judged];
  return judged.filter(({ panel }) => (first.online ? panel.online : panel.id === first.id));
}

/** A text that is a number counts as that number. */
const plain = (value: unknown) => (Number.isNaN(Number(value)) ? value : Number(value));

/** What of a system meets the condition: of a concept's list the first item that does. */
function match(panel: OfferedPanel, { field, operator, value }: Condition): { readonly found: unknown } | undefined {
  const holds = (own: unknown) => evalComparison(plain(value), operator, plain(own));
  const [, name, member] = field.split('.');
  const held = memberOf(panel, name);
  if (!member) return holds(held) ? { found: held } : undefined;
  if (!held) return undefined; // nobody has read it
  if (Array.isArray(held)) {
    const item = held.find((one: object) => holds(memberOf(one, member)));
    return item && { found: item };
  }
  const own = memberOf(held, member);
  return holds(own) ? { found: own } : undefined;
}

/** What the conditions of an option found for this system, or nothing where one doesn't hold. */
export function evalOptionConditions(panel: OfferedPanel, conditions: readonly Condition[]): unknown {
  let result: unknown = true;
  for (const condition of conditions) {
    const met = match(panel, condition);
    if (!met) return undefined;
    if (condition.storeMatchingValue) result = met.found;
  }
  return result || undefined;
}

/** The things to choose among, of a system for which there is such a choice. */
export function nestedOf(panel: OfferedPanel, option?: PanelOptions['nestedList']) {
  if (!option || !evalOptionConditions(panel, option.conditions)) return undefined;
  const items = panel.isBusy(option.property) ? undefined : (memberOf(panel, option.property) as Item[] | undefined);
  return { items };
}
