import { toRaw } from 'vue';
import { copy, isMissing, same } from './model';

type Fields = Record<string, unknown>;

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date);

const isNumberOrText = (value: unknown) => typeof value === 'number' || typeof value === 'string';

/**
 * Whether two values say the same. A missing field, null and an empty text all say that nothing is filled in: the cloud
 * leaves out what is empty, and a field that was typed in and emptied again contains an empty text. A number that was
 * changed and put back can be a text by then.
 */
export function saysSame(one: unknown, other: unknown): boolean {
  const [a, b] = [one ?? '', other ?? ''];
  if (isNumberOrText(a) && isNumberOrText(b)) return same(String(a), String(b));
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((entry, i) => saysSame(entry, b[i]));
  if (!isFields(a) || !isFields(b)) return same(a, b);
  return Object.keys({ ...a, ...b }).every((name) => saysSame(a[name], b[name]));
}

/** The field that identifies an entry in both lists: the cloud's id, or the number in a panel. */
function keyOf(now: readonly unknown[], before: readonly unknown[]): string | undefined {
  const rows = [...now, ...before];
  return ['id', 'Id', 'number', 'part_number'].find((key) =>
    rows.every((row) => isFields(row) && !isMissing(row[key])),
  );
}

/**
 * Whether the cloud's entry has all values of the new one. If so, an earlier save whose answer got lost has created it.
 */
const isMadeOf = (typed: Fields, row: Fields) =>
  Object.entries(typed).every(([name, value]) => saysSame(value, '') || saysSame(row[name] ?? false, value));

/** Merges lists of records entry by entry. Puts edited entries that the cloud no longer has into `gone`. */
function mergeRows(key: string, now: Fields[], before: Fields[], edited: Fields[], gone: unknown[]): Fields[] {
  const [there, old, mine] = [now, before, edited].map((rows) => new Map(rows.map((row) => [row[key], row])));
  const kept = now.filter((row) => mine.has(row[key]) || !old.has(row[key]));
  const others = now.filter((row) => !old.has(row[key]) && !mine.has(row[key]));
  const isMade = (row: Fields) => others.some((other) => isMadeOf(row, other));
  const added = edited.filter((row) => !old.has(row[key]) && !there.has(row[key]) && !isMade(row));
  const lost = edited.filter((row) => old.has(row[key]) && !there.has(row[key]) && !saysSame(row, old.get(row[key])));
  gone.push(...lost.filter((row) => !row._destroy)); // what was deleted here as well is no loss
  return [...kept.map((row) => merge(row, old.get(row[key]), mine.get(row[key]), gone) as Fields), ...added];
}

/** Merges lists of plain values, like codes or ids. */
function mergeValues(now: unknown[], before: unknown[], edited: unknown[]): unknown[] {
  const [there, old, mine] = [now, before, edited].map((values) => new Set(values));
  return [
    ...now.filter((value) => mine.has(value) || !old.has(value)),
    ...edited.filter((value) => !old.has(value) && !there.has(value)),
  ];
}

function mergeLists(now: unknown[], before: unknown[], edited: unknown[], gone: unknown[]): unknown[] {
  if (saysSame(now, before)) return edited;
  if (![now, before, edited].flat().some((value) => typeof value === 'object')) return mergeValues(now, before, edited);
  const key = keyOf(now, before);
  return key ? mergeRows(key, now as Fields[], before as Fields[], edited as Fields[], gone) : edited;
}

/** Three-way merge: `now` with every change that leads from `before` to `edited`. */
export function merge(now: unknown, before: unknown, edited: unknown, gone: unknown[] = []): unknown {
  if (saysSame(edited, before)) return now;
  if (Array.isArray(now) && Array.isArray(edited))
    return mergeLists(now, Array.isArray(before) ? before : [], edited, gone);
  if (!isFields(now) || !isFields(edited)) return edited;
  const known = isFields(before) ? before : {};
  // A field that the cloud does not send (for example a screen's own mark) counts only if it was changed.
  const names = Object.keys({ ...now, ...edited }).filter(
    (name) => name in now || !saysSame(edited[name], known[name]),
  );
  return Object.fromEntries(names.map((name) => [name, merge(now[name], known[name], edited[name], gone)]));
}

/** For each record on a screen, a copy of it as the cloud had it when it was read. */
const known = new WeakMap<object, object>();

/**
 * Remembers a record as the cloud has it. Call it when the record was read, before the user can edit it, and after a
 * save with what was saved. What differs from it later is what the user edited.
 */
export function noteRead(record: object, now = record): void {
  known.set(toRaw(record), copy({ ...now }));
}

/** The record as it was when `noteRead` was last called. */
export function lastRead<R extends object>(record: R): Partial<R> | undefined {
  return copy(known.get(toRaw(record)));
}
/**
 * Whether the record was edited since then, also in a field that it lacked. If only a part of it was passed to
 * `noteRead`, pass the same part here.
 */
export function isEdited(record: object, now = record): boolean {
  const before = known.get(toRaw(record));
  return before !== undefined && !saysSame(now, before);
}

/** False for a record that was never passed to `noteRead`. */
export const isNoted = (record: object): boolean => known.has(toRaw(record));

/**
 * A record as it was read, and as it was edited. Plain data, so it can be kept until the next sign-in or over a reload.
 */
export interface Edits<R extends object> {
  readonly before?: object;
  readonly edited: R;
}

/** The edits made to a record so far. Without `noteRead` the whole record counts as edited. */
export const takeEdits = <R extends object>(record: R): Edits<R> => ({
  before: known.get(toRaw(record)),
  edited: copy({ ...record }),
});

/**
 * The record as the cloud holds it now, with these edits. Edited list entries that no longer exist there enter `gone`.
 */
export const putEdits = <R extends object>({ before, edited }: Edits<R>, now: object, gone: unknown[] = []): R =>
  before ? copy(merge({ ...now }, before, edited, gone) as R) : edited;

/** The edited record, so that the user can go on editing it. */
export function withEdits<R extends object>({ before, edited }: Edits<R>): R {
  if (before) noteRead(edited, before);
  return edited;
}

/** For a save: takes the edits now. The function returned applies them to the record as the cloud holds it by then. */
export function editsOf<R extends object>(record: R): (now: object, gone?: unknown[]) => R {
  const edits = takeEdits(record);
  return (now, gone) => putEdits(edits, now, gone);
}

/**
 * The fields that the cloud has as this user has saved them, though the record was read before that. On a slow line, that
 * is no news from a colleague.
 */
export function ownChanges(now: object, before: object = {}, saved: object = {}): object {
  const [old, own] = [before, saved] as Record<string, unknown>[];
  return Object.fromEntries(
    Object.entries(now).filter(([name, value]) => !saysSame(value, old[name]) && saysSame(value, own[name])),
  );
}
