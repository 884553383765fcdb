import { computed } from 'vue';
import { dateTimeForceUTC, dateTimeStringToISOString } from './dates';

// What a clock beside a panel shows is kept as a text whose UTC fields read the same: "2000-01-03T17:30:00Z" is half
// past five in the afternoon on every device, summer and winter. It is never converted between time zones.

/**
 * A field that holds such a text, as a date whose local fields read the same: what pickers show and set. Date fields
 * answer with the text itself. The record keeps its own, to the letter, until another date is chosen.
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
