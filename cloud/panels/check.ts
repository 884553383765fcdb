/*
 * Decides what a panel would do with a record sent to it, without writing anything. `check` first
 * reduces the record to the fields the panel stores and brings them into their stored format, then
 * lays them over the current values, so that rules which depend on other fields see a complete
 * record. It tests each changed field, then the number, code, serial number and limits, and
 * gathers the reasons by field. The result is either the fields to write or those reasons.
 * `whyNotDelete` answers the same question for a deletion.
 */
import {
  DAY_NOT_ENCODED_SCHEDULE_CONCEPTS,
  PANEL_CONCEPTS,
  PANEL_NULL_EXCLUSION_LIST,
} from '@/common/config/panel-concepts';
import { between, pad } from '@/common/lib/numbers';
import { whyNotCode } from './codes';
import type { Concept } from './concept';
import type { ProgrammedConcept } from './definitions';
import type { Field } from './fields';
import { formsOf } from './forms';
import { limitsOf } from './limits';
import { blankOf, type Item, type Memory, textOf } from './memory';
import { holderOf, nextNumber } from './numbering';
import { whyNotSerial } from './serials';

/** Why a record is refused: texts for each wrong field. */
export type FieldErrors = Record<string, string[]>;
/**
 * Exactly one of the two is set. The undefined twin lets callers read both properties and tell the
 * cases apart by testing one.
 */
export type Checked = { item: Item; errors?: undefined } | { item?: undefined; errors: FieldErrors };

/** A value in the format in which the panel stores it. */
function kept(name: ProgrammedConcept, key: string, value: unknown, blank: unknown, field?: Field): unknown {
  // The patterns are not anchored here, so one without ^ and $ also matches a part of a longer
  // key.
  const mayBeNull = PANEL_NULL_EXCLUSION_LIST[name]?.some((pattern) => new RegExp(pattern).test(key));
  if (value === null && mayBeNull) return null;
  // The type of the blank value decides the conversion. A null blank gives no type, so the value
  // stays as sent.
  if (blank === null) return value;
  if (Array.isArray(blank)) return Array.isArray(value) ? value.map(Number) : [];
  // Only a real `true` counts; 'Y' or 1 becomes false.
  if (typeof blank === 'boolean') return value === true;
  // Spaces at the ends are kept in a passphrase, where they are significant, and cut off
  // elsewhere.
  const text = key === 'passphrase' ? textOf(value) : textOf(value).trim();
  const width = field?.DISPLAY.ZEROPAD;
  // With a width of 3, "60" becomes "060". Text with other characters stays as it is, so that the
  // later field check can refuse it.
  return width && text !== blank && /^\d+$/.test(text) ? pad(Number(text), width) : text;
}

/** The fields of a sent record that the panel stores. Clients send more. */
function cleaned(memory: Memory, name: ProgrammedConcept, concept: Concept, sent: Item): Item {
  // Door module options arrive nested and are lifted to the top level, where they win over fields
  // of the same name. The number is put last so that a nested one can't replace the item's own.
  const flat: Item = { ...sent, ...(sent.device648_attributes as Item | undefined), number: sent.number };
  if (memory.kind.international && sent.weather) flat.weather_in = sent.weather;
  // Fields that were not sent are left out instead of being filled with blanks, so a partial
  // record leaves the other stored values alone.
  const item = Object.fromEntries(
    Object.entries(blankOf(concept))
      .filter(([key]) => flat[key] !== undefined)
      .map(([key, blank]) => [key, kept(name, key, flat[key], blank, concept.fields[key])]),
  );
  // An empty code, or one of asterisks alone, is not a new code. Dropping the key keeps the stored
  // one.
  if (name === 'user_codes') {
    for (const key of ['code', 'user_pin']) if (/^\**$/.test(textOf(item[key]))) delete item[key];
  }
  if (name === 'remote_options' && item.crypt_key) item.crypt_key = textOf(item.crypt_key).toUpperCase();
  // The day has no meaning in these concepts, so "2000-01-05T08:30" is kept as "2000-01-01T08:30"
  // and equal times compare as equal.
  if ((DAY_NOT_ENCODED_SCHEDULE_CONCEPTS as readonly string[]).includes(name)) {
    for (const [key, value] of Object.entries(item))
      if (typeof value === 'string') item[key] = value.replace(/^2000-01-\d\d/, '2000-01-01');
  }
  return item;
}

/** Most outputs and the main keypad are always wired, whatever was sent. */
function wired({ kind }: Memory, name: ProgrammedConcept, item: Item): Item {
  // Without a wireless range both ends are Infinity, no output number falls between them, and each
  // output counts as wired.
  const [first, last] = kind.wirelessOutputs ?? [Infinity, Infinity];
  const number = Number(item.number);
  const isWired =
    name === 'output_informations' ? !between(number, first, last) : name === 'device_informations' && number === 1;
  return 'wireless' in item && isWired ? { ...item, wireless: 'N' } : item;
}

const NAMED: readonly ProgrammedConcept[] = ['zone_informations', 'device_informations', 'zwave_setups', 'user_codes'];

/**
 * Gives the first reason against a value. Empty text and values that aren't strings pass, so a
 * required field needs its own test, as with `name` in `check`.
 */
function whyNot({ DISPLAY, VALUES }: Field, value: unknown): string | undefined {
  if (typeof value !== 'string' || value === '') return undefined;
  if (VALUES) return Object.values(VALUES).includes(value) ? undefined : 'is not one of the choices';
  if (DISPLAY.Data_Type === 'Boolean') return /^[YN-]$/.test(value) ? undefined : 'must be Y or N';
  if (DISPLAY.MAXLENGTH && value.length > DISPLAY.MAXLENGTH) return `has more than ${DISPLAY.MAXLENGTH} characters`;
  // The group makes ^ and $ hold for the whole pattern. Without it, "a|b" would be anchored at one
  // end of each alternative.
  if (DISPLAY.PATTERN && !new RegExp(`^(?:${DISPLAY.PATTERN})$`).test(value)) return 'is not valid';
  return undefined;
}

/**
 * Used for new items. The number is refused if no form of the field accepts it, then if this
 * memory already uses it, and last if the panel's own memory does. The holder can be another
 * concept, which is why the text names it.
 */
function whyNotNumber(memory: Memory, own: Memory | undefined, name: ProgrammedConcept, field: Field, item: Item) {
  if (formsOf(field, {}).every((form) => whyNot(form, item.number))) return 'is not a number of this system';
  const holder = holderOf(memory, name, Number(item.number));
  if (holder) return `is in use in ${PANEL_CONCEPTS[holder].data_name}`;
  return own && holderOf(own, name, Number(item.number)) ? 'is in use in the panel' : undefined;
}

/** Whether a zone belongs to the panel for which a communicator reports. */
const isForeign = (memory: Memory, name: ProgrammedConcept, number: unknown) =>
  name === 'zone_informations' && memory.isHostZone(number);
const FOREIGN = 'belongs to the panel that the communicator reports for';
const PAIRED = 'can only be added or deleted at the panel';

/** Why an item can't be deleted from outside the panel. */
export function whyNotDelete(memory: Memory, name: ProgrammedConcept, id: unknown): FieldErrors | undefined {
  const item = memory.find(name, id);
  if (!item) return undefined;
  if (isForeign(memory, name, item.number)) return { number: [FOREIGN] };
  if (name === 'favorites') return { number: [PAIRED] };
  // The item is passed as both the new and the old state, since a deletion has no sent values to
  // compare.
  const errors = name === 'card_formats' ? limitsOf(memory, name, item, item) : {};
  return Object.keys(errors).length > 0 ? errors : undefined;
}

/**
 * What a panel does with a sent record: returns the fields to write, or the reasons why it refuses them. `id` names the
 * item to change; without it the item is new. `own` is the panel's own memory, if the panel can be asked.
 */
export function check(memory: Memory, name: ProgrammedConcept, sent: Item, id?: unknown, own?: Memory): Checked {
  const concept = memory.concept(name);
  if (!concept) return { errors: { [name]: ['is not a part of this system'] } };
  const before = concept.list ? memory.find(name, id) : memory.record(name);
  // A concept that is not a list has a single record, so it is never new and skips the number
  // checks.
  const isNew = concept.list && !before;
  const item = cleaned(memory, name, concept, sent);
  // An existing item keeps its number, whatever was sent. A new one takes the sent number, else
  // `id`, else the next number.
  if (before?.number) item.number = before.number;
  else if (isNew && !item.number)
    item.number = kept(name, 'number', id ?? nextNumber(memory, name), '', concept.fields.number);

  const errors: FieldErrors = {};
  const blank = blankOf(concept);
  // Later layers win: blanks, then stored values, then sent ones.
  const after = { ...blank, ...before, ...item };
  for (const [key, value] of Object.entries(item)) {
    // The panel never refuses a value that it already has.
    if (key === 'number' || value === (before?.[key] ?? blank[key])) continue;
    const field = concept.fields[key];
    // A field can have several forms. One that accepts the value is enough; if all refuse, the
    // reason of the first is shown. A key without a field, such as one from `initial`, is not
    // tested here.
    const whys = field ? formsOf(field, after).map((form) => whyNot(form, value)) : [];
    if (whys[0] && whys.every(Boolean)) errors[key] = [whys[0]];
  }
  const number = isNew && whyNotNumber(memory, own, name, concept.fields.number, item);
  if (number) errors.number = [number];
  if (NAMED.includes(name) && !after.name) errors.name = ['is missing'];
  if (after.name === 'REFUSE') errors.name = ['was refused by the panel'];
  if (isForeign(memory, name, item.number)) errors.number = [FOREIGN];
  if (isNew && name === 'favorites') errors.number = [PAIRED];
  // Done before the code and serial checks, so that these see the value of `wireless` that will be
  // written.
  const written = wired(memory, name, item);
  const memories = own ? [memory, own] : [memory];
  Object.assign(errors, whyNotCode(memories, name, { ...after, ...written }, before));
  // The serial check is skipped while the number is refused.
  if (!errors.number) {
    Object.assign(errors, whyNotSerial(memories, name, { ...after, ...written }, before && { ...blank, ...before }));
  }
  Object.assign(errors, limitsOf(memory, name, after, before));

  return Object.keys(errors).length > 0 ? { errors } : { item: written };
}
