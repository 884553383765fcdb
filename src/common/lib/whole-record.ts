import { toRaw } from 'vue';
import { copy, same } from './model';

type Fields = Record<string, unknown>;

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date);

/** What tells the entries of both lists apart: the ids that the cloud gave them, else the numbers that they have in a panel. */
function keyOf(now: unknown[], before: unknown[]): string | undefined {
  const rows = [...now, ...before];
  return ['id', 'number'].find((key) =>
    rows.every((row) => isFields(row) && row[key] !== undefined && row[key] !== null),
  );
}

/** Entry by entry: what was added, changed or taken away here, on the list as it is now. */
function mergeRows(key: string, now: Fields[], before: Fields[], edited: Fields[]): Fields[] {
  const [there, old, mine] = [now, before, edited].map((rows) => new Map(rows.map((row) => [row[key], row])));
  const kept = now.filter((row) => mine.has(row[key]) || !old.has(row[key]));
  const added = edited.filter((row) => !old.has(row[key]) && !there.has(row[key]));
  return [...kept.map((row) => merge(row, old.get(row[key]), mine.get(row[key])) as Fields), ...added];
}

function merge(now: unknown, before: unknown, edited: unknown): unknown {
  if (same(edited, before)) return now;
  if (Array.isArray(now) && Array.isArray(before) && Array.isArray(edited)) {
    const key = keyOf(now, before);
    return key ? mergeRows(key, now, before, edited) : edited;
  }
  if (!isFields(now) || !isFields(before) || !isFields(edited)) return edited;
  // What the cloud does not know, for example how the record stands here, is no edit as long as it stays.
  const names = Object.keys({ ...now, ...edited }).filter((name) => name in now || !same(edited[name], before[name]));
  return Object.fromEntries(names.map((name) => [name, merge(now[name], before[name], edited[name])]));
}

/** What the cloud held when a record was read. */
const known = new WeakMap<object, object>();

/** To be called when a record was read, before anybody types into it, and after a save with what the cloud holds by then. */
export function noteRead(record: object, now = record): void {
  known.set(toRaw(record), copy({ ...now }));
}

/** What the cloud held then: without what was typed since. */
export function lastRead<R extends object>(record: R): Partial<R> | undefined {
  return copy(known.get(toRaw(record)));
}
/** Something was typed since then. */
export const isEdited = (record: object): boolean =>
  Object.entries(known.get(toRaw(record)) ?? {}).some(([name, value]) => !same((record as Fields)[name], value));

/**
 * For records that are saved whole. Takes what was edited here until now; the answer puts it on what the cloud holds, so
 * that a colleague's changes stay. Of a record that was never noted everything counts as edited.
 */
export function editsOf<R extends object>(record: R): (now: object) => R {
  const before = known.get(toRaw(record));
  const edited = copy({ ...record });
  return (now) => (before ? copy(merge({ ...now }, before, edited) as R) : edited);
}
