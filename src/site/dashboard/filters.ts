import { isMissing } from '@/common/lib/model';
import type { MapRow, TroubleFlags } from '@/common/api/report-rows';
import type { MapFilters, UserSettings } from '@/common/api/roles';
import { forSearch } from '@/common/lib/search-text';
import { textOf as shownText } from '@/common/widgets/table/columns';
import { COLUMNS } from './columns';

/** The stored settings that decide which systems are shown. */
export type Selection = Readonly<Pick<UserSettings, 'mapFilters' | 'allOthers' | 'searchFilter'>>;

export const TROUBLES: readonly { key: keyof TroubleFlags; label: string; note: string }[] = [
  { key: 'arm_inactivity', label: 'Arm Inactivity', note: '(Last 7 days)' },
  { key: 'cell_signal', label: 'Poor Cell Signal', note: '(Last 24 hours)' },
  { key: 'trouble', label: 'Trouble', note: '(Last 24 hours)' },
  { key: 'alarm', label: 'Alarms', note: '(Last 24 hours)' },
  { key: 'low_battery', label: 'Low Battery', note: '(Last 7 days)' },
  { key: 'ac_trouble', label: 'AC Trouble', note: '(With no Restore)' },
];
export const TROUBLE_KEYS = TROUBLES.map(({ key }) => key);

const VALUE_KEYS = ['hardware_model', 'comm_type', 'carrier'] as const;
export type ValueKey = (typeof VALUE_KEYS)[number];

/** The values to choose from, in the order in which they occur. */
export function valuesOf(rows: readonly MapRow[], key: ValueKey): string[] {
  const values = new Set(rows.map((row) => row[key]));
  return [...values].filter((value) => !isMissing(value));
}

const tickedOf = ({ mapFilters }: Selection, key: ValueKey): string[] =>
  Object.entries(mapFilters[key] ?? {}).flatMap(([value, isOn]) => (isOn ? value : []));

/** One active filter. */
export interface Pill {
  readonly key: ValueKey | keyof TroubleFlags | 'allOthers';
  readonly value?: string;
}

export const pillsOf = (selection: Selection): Pill[] => [
  ...VALUE_KEYS.flatMap((key) => tickedOf(selection, key).map((value) => ({ key, value }))),
  ...TROUBLE_KEYS.filter((key) => selection.mapFilters[key] === '1').map((key) => ({ key })),
  ...(selection.allOthers ? [{ key: 'allOthers', value: 'all other systems' } as const] : []),
];

// ---- What the user chooses: each gives the part of the selection that changes ---------------------------------------

export const NOTHING: Selection = { mapFilters: {}, allOthers: false, searchFilter: '' };

const withoutTroubles = (filters: MapFilters): MapFilters =>
  Object.fromEntries(Object.entries(filters).filter(([key]) => !(TROUBLE_KEYS as string[]).includes(key)));

export function withValue({ mapFilters }: Selection, key: ValueKey, value: string, isOn: boolean): Partial<Selection> {
  const { [value]: _, ...others } = mapFilters[key] ?? {};
  return { mapFilters: { ...mapFilters, [key]: isOn ? { ...others, [value]: true } : others } };
}
export function withTrouble({ mapFilters }: Selection, key: keyof TroubleFlags, isOn: boolean): Partial<Selection> {
  const { [key]: _, ...others } = mapFilters;
  return { mapFilters: isOn ? { ...others, [key]: '1' } : others };
}
/** Only the systems without any trouble. */
export function withAllOthers({ mapFilters }: Selection, allOthers: boolean): Partial<Selection> {
  const none = Object.fromEntries(TROUBLE_KEYS.map((key) => [key, '0']));
  return { allOthers, mapFilters: { ...withoutTroubles(mapFilters), ...(allOthers && none) } };
}
export function without(selection: Selection, { key, value }: Pill): Partial<Selection> {
  if (key === 'allOthers') return withAllOthers(selection, false);
  return value === undefined
    ? withTrouble(selection, key as keyof TroubleFlags, false)
    : withValue(selection, key as ValueKey, value, false);
}

// ---- The rows -------------------------------------------------------------------------------------------------------

/** The least length of a search text. Shorter ones would find nearly everything. */
export const SHORTEST = 3;

/** The text that is searched: what the row shows, and all its fields, even those without a column. */
const texts = new WeakMap<MapRow, string>();
function textOf(row: MapRow): string {
  let text = texts.get(row);
  if (text === undefined) {
    const shown = COLUMNS.map((column) => shownText(column, row));
    texts.set(row, (text = forSearch([...Object.values(row), ...shown].join('\n'))));
  }
  return text;
}

type Test = (row: MapRow) => boolean;

function testsOf(selection: Selection): Test[] {
  const { mapFilters, allOthers, searchFilter } = selection;
  const tests: Test[] = [];
  for (const key of VALUE_KEYS) {
    const ticked = new Set<string | null>(tickedOf(selection, key));
    if (ticked.size) tests.push((row) => ticked.has(row[key]));
  }
  for (const key of TROUBLE_KEYS) {
    const wanted = mapFilters[key];
    // Without `allOthers`, a "0" only means that the box was ticked once.
    if (wanted === '1' || (wanted && allOthers)) tests.push((row) => Number(row[key] ?? NaN) === Number(wanted));
  }
  if (searchFilter.length >= SHORTEST) {
    const isNot = searchFilter.startsWith('!');
    const text = forSearch(searchFilter.slice(isNot ? 1 : 0).trim());
    if (text) tests.push((row) => textOf(row).includes(text) !== isNot);
  }
  return tests;
}

/** The systems that pass all filters and the search, in their order. */
export function select(rows: readonly MapRow[], selection: Selection): readonly MapRow[] {
  const tests = testsOf(selection);
  return tests.length ? rows.filter((row) => tests.every((test) => test(row))) : rows;
}
