import { date } from '@/common/filters/dates';
import { dateTimeStringToISOString } from '@/common/lib/dates';
import { cleanUpDateString } from '@/common/lib/typed-times';
import { type Format, only } from './format';

// Conversions for time and date fields. The user sees and types local time of the panel; the record holds it as if it
// were UTC.

export interface ParsedText {
  /** The value for the record. Empty if the text is wrong. */
  model: string;
  valid: boolean;
}

const OF_12_HOURS = /^(1[0-2]|0?\d)\D?([0-5]\d) ?([ap])m$/i;
const OF_24_HOURS = /^(2[0-3]|[01]?\d)[:;]([0-5]\d)$/;
const DAY_OF_TIMES = '01/01/2001';

/** Null for an invalid time. */
function timeOn(day: string | undefined, text: string): string | null {
  const [, hour, minute, half] = OF_12_HOURS.exec(text) ?? OF_24_HOURS.exec(text) ?? [];
  if (!hour) return null;
  const at = new Date(dateTimeStringToISOString(day) || dateTimeStringToISOString(DAY_OF_TIMES));
  const hours = half ? (Number(hour) % 12) + (half.toLowerCase() === 'p' ? 12 : 0) : Number(hour);
  at.setUTCHours(hours, Number(minute));
  return at.toISOString();
}

/** Reads a time as people type it ("8", "0800", "8p", "12,30a"), on a day given as "MM/dd/yyyy". */
export function parseTime(typed: string, day?: string): ParsedText {
  const text = cleanUpDateString(typed.trim());
  const model = timeOn(day, text);
  return { model: model ?? '', valid: model !== null || text === '' };
}

/** Empty for an invalid time. */
export const showTime = (model: string | null | undefined, hours: 12 | 24 = 12): string =>
  model && !Number.isNaN(Date.parse(model)) ? date(model, hours === 12 ? 'hh:mm a' : 'HH:mm', 'UTC') : '';

/** The text of a field after the user has left it. An invalid text stays, so that it can be corrected. */
export const tidyTime = (typed: string, hours: 12 | 24 = 12): string =>
  showTime(parseTime(typed).model, hours) || typed;

/** The same time on another day. */
export const moveTime = (model: string, day: string): string => parseTime(showTime(model), day).model;

/** Years like 202 or 20265 are typing errors: no date in this system is that old or that far away. */
const isYearRight = (model: string) => model >= '1900'; // longer years begin with a "+", which is less

/**
 * Reads month, day and year, with slashes or dashes between them, or an ISO date as from the phone's own field. There is
 * no February 30th.
 */
export function parseDate(typed: string): ParsedText {
  const text = typed
    .trim()
    .replace(/^(\d{4})-(\d\d)-(\d\d)$/, '$2/$3/$1')
    .replace(/^(\d\d?)-(\d\d?)-/, '$1/$2/');
  const [, month, day] = /^(\d\d?)\/(\d\d?)\//.exec(text) ?? [];
  const model = month ? dateTimeStringToISOString(text) : '';
  const valid =
    isYearRight(model) && showDate(model).startsWith(`${month!.padStart(2, '0')}/${day!.padStart(2, '0')}/`);
  return { model: valid ? model : '', valid };
}

/** Writes the day of a record's text, or of a date in local time. An invalid text is returned unchanged. */
export function showDate(model: string | Date | null | undefined, form = 'MM/dd/yyyy'): string {
  return date(model, form, model instanceof Date ? undefined : 'UTC');
}

/** For a field in which a day is typed. */
export const TYPED_DAY: Format = {
  parse: (text) => parseDate(String(text)).model,
  show: (stored) => showDate(stored as string),
  leave: (text) => showDate(parseDate(text).model) || text,
  wrong: (text) => only('pattern', text.trim() !== '' && !parseDate(text).valid && 'Not a date, such as 01/31/2026'),
};

/** For the phone's own field, which uses ISO dates. */
export const PICKED_DAY: Format = {
  ...TYPED_DAY,
  show: (stored) => showDate(stored as string, 'yyyy-MM-dd'),
  leave: undefined,
};
