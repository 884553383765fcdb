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

/** The day on which the time falls: a night ends on the next. */
function dayOf(schedule: Open, { abbr, date }: DayRow, field: string): string {
  const isDated = date !== undefined && schedule[sunFields(field).use] !== true;
  return isDated ? DAYS[new Date(schedule[field] as string).getUTCDay()].abbr : abbr;
}

function timeTold(schedule: Open, row: DayRow, field?: string): string {
  const hour = field && hourTold(schedule, field);
  return hour ? `${titlecase(dayOf(schedule, row, field))} ${hour}` : '';
}

/** Each day in its row: "Mon 8:00 AM" to "Mon 5:00 PM". */
export const daysTold = (schedule: Open, concept: ScheduleConcept) =>
  rowsOf(concept).map((row) => ({
    prefix: row.prefix,
    begin: timeTold(schedule, row, row.beginField),
    end: timeTold(schedule, row, row.endField),
  }));
export type DayTold = ReturnType<typeof daysTold>[number];

/** "Mon - Fri, 8:00 AM". The time is left out where the days differ. */
function timesTold(schedule: Open, concept: ScheduleConcept, side: 'beginField' | 'endField'): string {
  const hours = new Map(
    rowsOf(concept).flatMap((row) => {
      const field = row.date && row[side];
      const hour = field && hourTold(schedule, field);
      return hour ? [[dayOf(schedule, row, field), hour] as const] : [];
    }),
  );
  if (!hours.size) return '';
  const places = DAYS.flatMap(({ abbr }, place) => (hours.has(abbr) ? [place] : []));
  const [first, last] = [places[0], places.at(-1)!];
  const nameAt = (place: number) => titlecase(DAYS[place].abbr);
  const isRow = places.length > 2 && last - first === places.length - 1;
  const days = isRow ? `${nameAt(first)} - ${nameAt(last)}` : places.map(nameAt).join(', ');
  const hour = new Set(hours.values()).size === 1 ? [...hours.values()].slice(0, 1) : [];
  return [places.length === DAYS.length ? 'Every day' : days, ...hour].join(', ');
}

/** The time that a schedule is there for, the other one, and what that does. */
const PURPOSE = {
  time_schedules: ['beginField', 'endField', 'Closes'],
  schedules: ['endField', 'beginField', 'Disarms'],
  favorite_schedules: ['beginField', 'endField', ''],
  output_schedules: ['beginField', 'endField', 'Off'],
} as const satisfies Record<ScheduleConcept, unknown>;

/** Enough to choose by. Of a schedule that only does the other thing it says that: "Disarms Mon, 5:00 PM". */
export function weekTold(schedule: Open, concept: ScheduleConcept): string {
  const [main, other, does] = PURPOSE[concept];
  const rest = timesTold(schedule, concept, other);
  return timesTold(schedule, concept, main) || (rest && `${does} ${rest}`);
}
