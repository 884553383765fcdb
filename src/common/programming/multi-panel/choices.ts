import type { Id } from '@/common/api/odata';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { log } from '@/common/lib/log';
import { findItem } from '../compare';
import { itemsOf } from '../concepts';
import { firstFor } from '../capabilities';
import type { Item } from '../types';
import { evalComparison, evalComparisonArray, interpolateValue, type Operator } from './comparison';
import type { OfferedPanel } from './multi-panel-service';

/** What a system must be like to be offered. */
export interface PanelFilter {
  field: `ITEM.${string}`;
  operator: Operator;
  /** Of firmware the domestic version: the international one counts otherwise. */
  value: unknown;
  /** Those that fail are not shown, or can't be ticked. */
  action?: 'hide' | 'disable';
  /** Why it can't be ticked: `{{ multiPanelFilterData.value }}` is the value above. */
  displayTemplate?: string;
}

/** What is copied goes to this number on each system, whatever has it there. */
export interface DuplicateCheck {
  concept: ConceptKey;
  number: Id | undefined;
  /** What would be replaced, or nothing where that is no loss. */
  tell: (held: Item) => string;
}
export interface PanelOptions {
  /** Things of each system to choose among. */
  nestedList?: {
    property: ConceptKey;
    /** `{{ name }}` is a member of the item. */
    displayTemplate: string;
    /** Whether there is such a choice for a system. Without it there is for each. */
    isFor?: (panel: OfferedPanel) => boolean;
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
  duplicateCheck?: DuplicateCheck;
}

const memberOf = (record: object, name: string): unknown => (record as Record<string, unknown>)[name];
const meantFor = (panel: OfferedPanel, filter: PanelFilter): PanelFilter =>
  filter.field === 'ITEM.software_version'
    ? { ...filter, value: firstFor(panel.software_version, Number(filter.value)) }
    : filter;

/** What the filters say of one system. */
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

/** What the change would replace on another system, as far as its list is read. */
export function duplicateOn(panel: OfferedPanel, check?: DuplicateCheck): string {
  if (!check?.number || panel.templateSystem) return '';
  const held = findItem(itemsOf(panel, check.concept), 'number', check.number);
  return held ? check.tell(held) : '';
}

/** The things to choose among, of a system for which there is such a choice. */
export function nestedOf(panel: OfferedPanel, option?: PanelOptions['nestedList']) {
  if (!option || option.isFor?.(panel) === false) return undefined;
  const items = panel.isBusy(option.property) ? undefined : (memberOf(panel, option.property) as Item[] | undefined);
  return { items };
}
