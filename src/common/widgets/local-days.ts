import type { Format } from '@/common/forms/format';
import { TYPED_DAY } from '@/common/forms/time-text';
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

/** The format for typing one end of a range. */
export const dayFormat = (end: keyof Range): Format => ({
  ...TYPED_DAY,
  parse: (text) => endOf(String(TYPED_DAY.parse!(text)), end),
  show: (instant) => TYPED_DAY.show!(localTimeOf(instant as string)),
});
