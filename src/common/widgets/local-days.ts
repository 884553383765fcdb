import type { Format } from '@/common/forms/format';
import { only } from '@/common/forms/format';
import { parseDate, showDate } from '@/common/forms/time-text';
import { dateTimeForceUTC, dateTimeStringToISOString } from '@/common/lib/dates';

// Fields speak of a clock on the wall: texts whose UTC fields read as it does. Here the wall is the user's own.

/** What the clock here shows at that instant. */
export const faceOf = (instant: string | null | undefined): string =>
  instant ? dateTimeStringToISOString(new Date(instant)) : '';

/** The instant at which the clock here shows it. */
export const instantOf = (face: string): string => (face ? dateTimeForceUTC(new Date(face)).toISOString() : '');

/** Two instants, each an ISO text; an open end is empty. */
export interface Range {
  /** The first moment of the first day. */
  from: string;
  /** The last moment of the last day. */
  to: string;
}

const ends = { from: 'T00:00:00.000Z', to: 'T23:59:59.999Z' };

/** One end of a range, from the day that a date field gives. */
export const endOf = (face: string, end: keyof Range): string => instantOf(face && face.slice(0, 10) + ends[end]);

/** The range that ends today and has so many days. */
export function lastDays(days: number, today = new Date()): Range {
  const first = new Date(today);
  first.setDate(first.getDate() - days + 1);
  return {
    from: endOf(dateTimeStringToISOString(first), 'from'),
    to: endOf(dateTimeStringToISOString(today), 'to'),
  };
}

/** The day of one end as it is typed; a phone's own field speaks ISO. */
export const dayFormat = (end: keyof Range, isNative: boolean): Format => ({
  parse: (text) => endOf(isNative ? dateTimeStringToISOString(String(text)) : parseDate(String(text)).model, end),
  show: (instant) => (isNative ? faceOf(String(instant ?? '')).slice(0, 10) : showDate(faceOf(String(instant ?? '')))),
  leave: (text) => (isNative ? text : showDate(parseDate(text).model) || text),
  wrong: (text) =>
    only('pattern', !isNative && text.trim() !== '' && !parseDate(text).valid && 'Not a date, such as 01/31/2026'),
});
