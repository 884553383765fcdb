import type { Open } from '@/common/api/resource';
import { titlecase } from '@/common/filters/text';
import { twilightOffsetPhrase } from '@/common/filters/times';
import { faceClock } from '@/common/lib/face-time';
import { DAYS, type DayRow, rowsOf, type ScheduleConcept, sunFields } from './days';

// The times of a schedule as lists tell them.

/** Without its day: "8:00 AM" or "15 Min. Before Sunset"; nothing where there is no time. */
function hourTold(schedule: Open, field: string): string {
  const sun = sunFields(field);
  if (schedule[sun.use] === true) {
    const how = [twilightOffsetPhrase(schedule[sun.offset] as number | null), schedule[sun.period] as string];
    return how.map(titlecase).join(' ');
  }
  return schedule[field] ? faceClock(schedule[field] as string, 12).replace(/^0/, '') : '';
}

/** A night that ends on the next day says so. */
function timeTold(schedule: Open, { abbr, date }: DayRow, field?: string): string {
  const hour = field && hourTold(schedule, field);
  if (!hour) return '';
  const isDated = date !== undefined && schedule[sunFields(field).use] !== true;
  const own = isDated ? DAYS[new Date(schedule[field] as string).getUTCDay()].abbr : abbr;
  return `${titlecase(own)} ${hour}`;
}

/** Each day in its row: "Mon 8:00 AM" to "Mon 5:00 PM". */
export const daysTold = (schedule: Open, concept: ScheduleConcept) =>
  rowsOf(concept).map((row) => ({
    prefix: row.prefix,
    begin: timeTold(schedule, row, row.beginField),
    end: timeTold(schedule, row, row.endField),
  }));
export type DayTold = ReturnType<typeof daysTold>[number];

/** Enough to choose by: "Mon - Fri, 8:00 AM". The time is left out where the days differ. */
export function weekTold(schedule: Open, concept: ScheduleConcept): string {
  const begins = rowsOf(concept).flatMap(({ abbr, date, beginField }, place) => {
    const hour = date && hourTold(schedule, beginField);
    return hour ? [{ day: titlecase(abbr), hour, place }] : [];
  });
  if (!begins.length) return '';
  const [first, last] = [begins[0], begins.at(-1)!];
  const isRow = begins.length > 2 && last.place - first.place === begins.length - 1;
  const days = isRow ? `${first.day} - ${last.day}` : begins.map(({ day }) => day).join(', ');
  const hour = begins.every((one) => one.hour === first.hour) ? [first.hour] : [];
  return [begins.length === DAYS.length ? 'Every day' : days, ...hour].join(', ');
}
