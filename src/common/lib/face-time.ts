import { computed } from 'vue';
import { dateTimeForceUTC, dateTimeStringToISOString } from './dates';

// Times on a panel's own clock are stored as if they were UTC: "2000-01-03T17:30:00Z" is half past five in the
// afternoon on the panel, in any time zone and season. They are never converted.

/**
 * A ref to a field with such a time, for date pickers: as a date with the same local time. The record's text only
 * changes when another date is chosen.
 */
export function faceField(record: Record<string, unknown>, field: string) {
  const held = () => (record[field] ? dateTimeForceUTC(new Date(record[field] as string)) : null);
  return computed<Date | null, Date | string | null>({
    get: held,
    set(date) {
      const text = typeof date === 'string' ? date : dateTimeStringToISOString(date);
      if (text !== dateTimeStringToISOString(held())) record[field] = text;
    },
  });
}

const two = (n: number) => String(n).padStart(2, '0');

/** The calendar day as "MM/dd/yyyy". */
export function faceDay(face: string): string {
  const at = new Date(face);
  return `${two(at.getUTCMonth() + 1)}/${two(at.getUTCDate())}/${at.getUTCFullYear()}`;
}

/** The time of day as "HH:mm", or on a 12-hour clock as "hh:mm AM". */
export function faceClock(face: string, hours: 12 | 24): string {
  const at = new Date(face);
  const hour = at.getUTCHours();
  const minute = two(at.getUTCMinutes());
  return hours === 24 ? `${two(hour)}:${minute}` : `${two(hour % 12 || 12)}:${minute} ${hour < 12 ? 'AM' : 'PM'}`;
}
