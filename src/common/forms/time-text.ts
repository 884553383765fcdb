import { date } from '@/common/filters/dates';
import { dateTimeStringToISOString } from '@/common/lib/dates';
import { cleanUpDateString } from '@/common/lib/schedule-times';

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

/** Reads month, day and year, with slashes or dashes between them. There is no February 30th. */
export function parseDate(typed: string): ParsedText {
  const text = typed.trim().replace(/^(\d\d?)-(\d\d?)-/, '$1/$2/');
  const [, month, day] = /^(\d\d?)\/(\d\d?)\//.exec(text) ?? [];
  const model = month ? dateTimeStringToISOString(text) : '';
  const valid = model !== '' && showDate(model).startsWith(`${month!.padStart(2, '0')}/${day!.padStart(2, '0')}/`);
  return { model: valid ? model : '', valid };
}

/** Writes a date as "MM/dd/yyyy", in local time. An invalid text is returned unchanged. */
export function showDate(model: string | Date | null | undefined): string {
  return date(model, 'MM/dd/yyyy', model instanceof Date ? undefined : 'UTC');
}
