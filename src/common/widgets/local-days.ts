import type { Format } from '@/common/forms/format';
import { only } from '@/common/forms/format';
import { parseDate, showDate } from '@/common/forms/time-text';
import { dateTimeForceUTC, dateTimeStringToISOString } from '@/common/lib/dates';

// Date fields use local times written as if they were UTC. These functions convert between them and moments, in the
// user's time zone.

/** The local time at a moment, written as if it were UTC. */
export const localTimeOf = (instant: string | null | undefined): string =>
  instant ? dateTimeStringToISOString(new Date(instant)) : '';

/** Reverses `localTimeOf`. */
export const instantOf = (localTime: string): string =>
  localTime ? dateTimeForceUTC(new Date(localTime)).toISOString() : '';

/** A range between two moments in ISO form. An open end is an empty text. */
export interface Range {
  /** The first moment of the first day. */
  from: string;
  /** The last moment of the last day. */
  to: string;
}

const ends = { from: 'T00:00:00.000Z', to: 'T23:59:59.999Z' };

/** One end of a range, for the day in a date field. */
export const endOf = (localTime: string, end: keyof Range): string =>
  instantOf(localTime && localTime.slice(0, 10) + ends[end]);

/** The range of the last days, up to today. */
export function lastDays(days: number, today = new Date()): Range {
  const first = new Date(today);
  first.setDate(first.getDate() - days + 1);
  return {
    from: endOf(dateTimeStringToISOString(first), 'from'),
    to: endOf(dateTimeStringToISOString(today), 'to'),
  };
}

/** The format for typing one end of a range. A phone's own field uses ISO dates. */
export const dayFormat = (end: keyof Range, isNative: boolean): Format => ({
  parse: (text) => endOf(isNative ? dateTimeStringToISOString(String(text)) : parseDate(String(text)).model, end),
  show: (instant) =>
    isNative ? localTimeOf(String(instant ?? '')).slice(0, 10) : showDate(localTimeOf(String(instant ?? ''))),
  leave: (text) => (isNative ? text : showDate(parseDate(text).model) || text),
  wrong: (text) =>
    only('pattern', !isNative && text.trim() !== '' && !parseDate(text).valid && 'Not a date, such as 01/31/2026'),
});
