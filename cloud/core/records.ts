import { isMissing } from '@/common/lib/model';
import { isEmailAddress } from '@/common/forms/rules';
import { notFound, refuse } from './errors';

type Sent = Record<string, unknown>;
export const isRecord = (value: unknown): value is Sent =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The maximum length of a text in a record: a message with its markup. */
const LONGEST_TEXT = 100_000;

/**
 * Whether a value has the right type to replace an old one. Numbers are often sent as text, and an empty value can be
 * replaced by anything.
 */
function isLike(value: unknown, old: unknown): boolean {
  if (typeof value === 'string' && value.length > LONGEST_TEXT) return false;
  if (Array.isArray(old) || Array.isArray(value)) return Array.isArray(old) && Array.isArray(value);
  if (isRecord(old) || isRecord(value)) return isRecord(old) && isRecord(value);
  if (value === null || old === null) return true;
  if (typeof old === 'number') return typeof value !== 'boolean' && Number.isFinite(Number(value));
  return typeof old === 'boolean' ? typeof value === 'boolean' : typeof value !== 'boolean';
}

function asKindOf(old: unknown, value: unknown): unknown {
  if (typeof old === 'string' && typeof value === 'number') return String(value);
  return typeof old === 'number' && typeof value === 'string' && value.trim() ? Number(value) : value;
}

/**
 * Changes a record by what was sent. Ignores unknown fields, the `id` and the fields in `fixed`. A refusal names the
 * field; for a record within another one, `within` is put before the name.
 */
export function applyFields<Row extends object>(
  row: Row,
  sent: unknown,
  fixed: readonly (keyof Row)[] = [],
  within = '',
): Row {
  if (!isRecord(sent)) return row;
  for (const name of Object.keys(row) as (keyof Row & string)[]) {
    const value = sent[name];
    if (name === 'id' || value === undefined || fixed.includes(name)) continue;
    if (!isLike(value, row[name])) throw refuse(422, { [within + name]: ['is invalid'] });
    row[name] = asKindOf(row[name], value) as Row[typeof name];
  }
  return row;
}

/** A list of records that was sent, or an empty list. */
export function listOf<Row extends object>(sent: readonly Row[] | null | undefined): readonly Row[] {
  if (isMissing(sent)) return [];
  if (!Array.isArray(sent) || !sent.every(isRecord)) throw refuse(422, 'A list of records was expected.');
  return sent as readonly Row[];
}

/**
 * Changes a list within a record by what was sent as `<name>_attributes`: an entry without `id` is added, one with an
 * `id` changes that entry, and `_destroy` deletes it. All other entries stay.
 */
export function applyList<Row extends { id: number }>(
  rows: readonly Row[],
  sent: unknown,
  make: () => Row,
  fixed?: readonly (keyof Row)[],
): Row[] {
  let list = rows.map((row) => ({ ...row }));
  for (const one of listOf(sent as Sent[])) {
    const old = one.id ? list.find(({ id }) => id === Number(one.id)) : undefined;
    if (one.id && !old) throw notFound();
    if (one._destroy) list = list.filter((row) => row !== old);
    else if (old) applyFields(old, one, fixed);
    else list.push(applyFields(make(), one, fixed));
  }
  return list;
}

/** Returns an error message, or false if the value is right. */
type Rule = (value: unknown) => string | false;
const isEmpty = (value: unknown) => isMissing(value) || (typeof value === 'string' && !value.trim());

export const required: Rule = (value) => isEmpty(value) && 'is missing';
export const matches =
  (pattern: RegExp, wrong: string): Rule =>
  (value) =>
    !isEmpty(value) && !pattern.test(String(value)) && wrong;
export const isEmail: Rule = (value) =>
  !isEmpty(value) && (String(value).length > 255 || !isEmailAddress(String(value))) && 'is no e-mail address';
export const isDigits = matches(/^\d+$/, 'is no number');
export const isIpAddress = matches(
  /^(?:25[0-5]|2[0-4]\d|[01]?\d?\d)(?:\.(?:25[0-5]|2[0-4]\d|[01]?\d?\d)){3}$/,
  'is no IP address',
);
export const atMost =
  (length: number): Rule =>
  (value) =>
    !isEmpty(value) && String(value).length > length && `has more than ${length} characters`;
/** The rules for fields with a single line of text. */
export const lines = <Name extends string>(...names: readonly Name[]) =>
  Object.fromEntries(names.map((name) => [name, [atMost(255)]])) as unknown as Record<Name, readonly Rule[]>;
export const between =
  (least: number, most: number): Rule =>
  (value) =>
    !isEmpty(value) && !(Number(value) >= least && Number(value) <= most) && `is not between ${least} and ${most}`;
export const oneOf =
  (...values: readonly unknown[]): Rule =>
  (value) =>
    !values.includes(value) && 'is invalid';
export const unique =
  (isTaken: (value: unknown) => unknown): Rule =>
  (value) =>
    !isEmpty(value) && Boolean(isTaken(value)) && 'has already been taken';

/** Refuses a record with the errors of all its fields. For a record within another one, see `applyFields`. */
export function check<Row extends object>(
  row: Row,
  rules: { readonly [Name in keyof Row]?: readonly Rule[] },
  within = '',
): void {
  const errors: Record<string, string[]> = {};
  for (const [name, list] of Object.entries(rules) as [keyof Row & string, readonly Rule[]][]) {
    const wrong = list.map((rule) => rule(row[name])).filter((text) => text !== false);
    if (wrong.length) errors[within + name] = wrong;
  }
  if (Object.keys(errors).length) throw refuse(422, errors);
}
