import { toRaw } from 'vue';
import { copy, same } from './model';

type Fields = Record<string, unknown>;
type Row = Fields & { id?: unknown };

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date);
/** A list whose entries the cloud has numbered. */
const isNumbered = (value: unknown): value is Row[] =>
  Array.isArray(value) && value.every((one) => isFields(one) && one.id !== undefined && one.id !== null);

/** Entry by entry: what was added, changed or taken away here, on the list as it is now. */
function mergeRows(now: Row[], before: Row[], edited: Row[]): Row[] {
  const [old, mine] = [before, edited].map((rows) => new Map(rows.map((row) => [row.id, row])));
  const kept = now.filter(({ id }) => mine.has(id) || !old.has(id));
  const added = edited.filter(({ id }) => !old.has(id));
  return [...kept.map((row) => merge(row, old.get(row.id), mine.get(row.id)) as Row), ...added];
}

function merge(now: unknown, before: unknown, edited: unknown): unknown {
  if (same(edited, before)) return now;
  if (isNumbered(now) && isNumbered(before) && Array.isArray(edited)) return mergeRows(now, before, edited as Row[]);
  if (!isFields(now) || !isFields(before) || !isFields(edited)) return edited;
  const names = Object.keys({ ...now, ...edited });
  return Object.fromEntries(names.map((name) => [name, merge(now[name], before[name], edited[name])]));
}

/** What the cloud held when a record was read. */
const known = new WeakMap<object, object>();

/** To be called when a record was read, before anybody types into it, and after a save with what the cloud holds by then. */
export function noteRead(record: object, now = record): void {
  known.set(toRaw(record), copy({ ...now }));
}

/**
 * For records that are saved whole. Takes what was edited here until now; the answer puts it on what the cloud holds, so
 * that a colleague's changes stay. Of a record that was never noted everything counts as edited.
 */
export function editsOf<R extends object>(record: R): (now: object) => R {
  const before = known.get(toRaw(record));
  const edited = copy({ ...record });
  return (now) => (before ? copy(merge({ ...now }, before, edited) as R) : edited);
}
