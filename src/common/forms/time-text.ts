import { dateTimeStringToISOString } from '@/common/lib/dates';
import { faceClock, faceDay } from '@/common/lib/face-time';
import { cleanUpDateString } from '@/common/lib/schedule-times';

// What time and date fields make of texts. The user reads and types what a clock on the wall shows; the record holds
// it as a text whose UTC fields read the same.

export interface Typed {
  /** For the record; empty while the text is wrong. */
  model: string;
  valid: boolean;
}

const OF_12_HOURS = /^(1[0-2]|0?\d)\D?([0-5]\d) ?([ap])m$/i;
const OF_24_HOURS = /^(2[0-3]|[01]?\d)[:;]([0-5]\d)$/;
const DAY_OF_TIMES = '01/01/2001';

/** Null for what is no time. */
function timeOn(day: string | undefined, text: string): string | null {
  const [, hour, minute, half] = OF_12_HOURS.exec(text) ?? OF_24_HOURS.exec(text) ?? [];
  if (!hour) return null;
  const at = new Date(dateTimeStringToISOString(day) || dateTimeStringToISOString(DAY_OF_TIMES));
  const hours = half ? (Number(hour) % 12) + (half.toLowerCase() === 'p' ? 12 : 0) : Number(hour);
  at.setUTCHours(hours, Number(minute));
  return at.toISOString();
}

/** Reads a time as people type it ("8", "0800", "8p", "12,30a"), on a day given as "MM/dd/yyyy". */
export function parseTime(typed: string, day?: string): Typed {
  const text = cleanUpDateString(typed.trim());
  const model = timeOn(day, text);
  return { model: model ?? '', valid: model !== null || text === '' };
}

/** Nothing for a text that is no time. */
export const showTime = (model: string | null | undefined, hours: 12 | 24 = 12): string =>
  model && !Number.isNaN(Date.parse(model)) ? faceClock(model, hours) : '';

/** What the field shows once it is left: a wrong text stays, to be mended. */
export const tidyTime = (typed: string, hours: 12 | 24 = 12): string =>
  showTime(parseTime(typed).model, hours) || typed;

/** The same time on another day. */
export const moveTime = (model: string, day: string): string => parseTime(showTime(model), day).model;

/** Reads month, day and year, with slashes or dashes between them. There is no February 30th. */
export function parseDate(typed: string): Typed {
  const text = typed.trim().replace(/^(\d\d?)-(\d\d?)-/, '$1/$2/');
  const [, month, day] = /^(\d\d?)\/(\d\d?)\//.exec(text) ?? [];
  const model = month ? dateTimeStringToISOString(text) : '';
  const valid = model !== '' && faceDay(model).startsWith(`${month!.padStart(2, '0')}/${day!.padStart(2, '0')}/`);
  return { model: valid ? model : '', valid };
}

/** As "MM/dd/yyyy". A date shows its local fields; a text that is no date shows as it is. */
export function showDate(model: string | Date | null | undefined): string {
  if (!model) return '';
  if (model instanceof Date) return faceDay(dateTimeStringToISOString(model));
  return Number.isNaN(Date.parse(model)) ? model : faceDay(model);
}
