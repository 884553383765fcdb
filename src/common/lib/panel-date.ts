import { computed } from 'vue';
import { dateTimeForceUTC, dateTimeStringToISOString } from './dates';

/**
 * A ref to a field with a date on the panel's own clock, for date pickers: as a date with the same local time. The
 * record's text only changes when another date is chosen.
 */
export function panelDate(record: Record<string, unknown>, field: string) {
  const held = () => (record[field] ? dateTimeForceUTC(new Date(record[field] as string)) : null);
  return computed<Date | null, Date | string | null>({
    get: held,
    set(date) {
      const text = typeof date === 'string' ? date : dateTimeStringToISOString(date);
      if (text !== dateTimeStringToISOString(held())) record[field] = text;
    },
  });
}
