import type { UntypedRecord } from '@/common/api/resource';
import { date } from '@/common/filters/dates';
import { titlecase } from '@/common/filters/text';
import { twilightOffsetPhrase } from '@/common/filters/times';
import { dayMeant, DAYS, type DayRow, rowsOf, type ScheduleConcept, sunFields } from './days';

// Texts for the times of a schedule, for lists.

/** A time without its day: "8:00 AM" or "15 Min. Before Sunset". Empty if there is none. */
function hourText(schedule: UntypedRecord, field: string): string {
  const sun = sunFields(field);
  if (schedule[sun.use] === true) {
    const how = [twilightOffsetPhrase(schedule[sun.offset] as number | null), schedule[sun.period] as string];
    return how.map(titlecase).join(' ');
  }
  return date(schedule[field], 'h:mm a', 'UTC');
}

/** The weekday of a time. An end can be on the next day. */
function dayOf(schedule: UntypedRecord, row: DayRow, field: string): string {
  const isDated = row.date !== undefined && schedule[sunFields(field).use] !== true;
  return isDated ? DAYS[new Date(schedule[field] as string).getUTCDay()].abbr : row.abbr;
}

function timeText(schedule: UntypedRecord, row: DayRow, field?: string): string {
  const hour = field && hourText(schedule, field);
  return hour ? `${titlecase(dayOf(schedule, row, field))} ${hour}` : '';
}

/** A row for each day: "Mon 8:00 AM" to "Mon 5:00 PM". */
export const dayTexts = (schedule: UntypedRecord, concept: ScheduleConcept) =>
  rowsOf(concept).map((row) => ({
    prefix: row.prefix,
    begin: timeText(schedule, row, row.beginField),
    end: timeText(schedule, row, row.endField),
  }));
export type DayText = ReturnType<typeof dayTexts>[number];

interface Week {
  /** "Mon - Fri". */
  readonly days: string;
  /** Undefined if it is not the same on all days. */
  readonly hour?: string;
}
const textOf = ({ days, hour }: Week): string => [days, hour].filter(Boolean).join(', ');
const onlyOne = (hours: readonly string[]) => (new Set(hours).size === 1 ? hours[0] : undefined);

function weekOf(schedule: UntypedRecord, concept: ScheduleConcept, side: 'beginField' | 'endField'): Week | undefined {
  const hours = new Map(
    rowsOf(concept).flatMap((row) => {
      const field = row.date && row[side];
      const hour = field && hourText(schedule, field);
      return hour ? [[dayOf(schedule, row, field), hour] as const] : [];
    }),
  );
  if (!hours.size) return undefined;
  const places = DAYS.flatMap(({ abbr }, place) => (hours.has(abbr) ? [place] : []));
  const [first, last] = [places[0], places.at(-1)!];
  const nameAt = (place: number) => titlecase(DAYS[place].abbr);
  const isRow = places.length > 2 && last - first === places.length - 1;
  const days = isRow ? `${nameAt(first)} - ${nameAt(last)}` : places.map(nameAt).join(', ');
  return { days: places.length === DAYS.length ? 'Every day' : days, hour: onlyOne([...hours.values()]) };
}

/** When the days that begin end: "5:00 PM", or "different times". Undefined if there is no end. */
function endOf(schedule: UntypedRecord, concept: ScheduleConcept): string | undefined {
  const begun = rowsOf(concept).filter((row) => row.date && hourText(schedule, row.beginField));
  const ends = begun.map(({ endField }) => (endField ? hourText(schedule, endField) : ''));
  return ends.some(Boolean) ? (onlyOne(ends) ?? 'different times') : undefined;
}

/** What the second time of a schedule does. */
const END: Readonly<Partial<Record<ScheduleConcept, string>>> = { time_schedules: 'Closes', output_schedules: 'Off' };

/** Arming and disarming can be on different days, and in any order: "Arms Mon - Fri, 8:30 AM, disarms 5:00 PM". */
function armingText(schedule: UntypedRecord): string {
  const [arms, disarms] = [weekOf(schedule, 'schedules', 'endField'), weekOf(schedule, 'schedules', 'beginField')];
  if (!arms) return disarms ? `Disarms ${textOf(disarms)}` : '';
  const isSameDays = disarms?.days === arms.days && disarms.hour;
  return `Arms ${textOf(arms)}${disarms ? `, disarms ${isSameDays || textOf(disarms)}` : ''}`;
}

/** A short description of a schedule's week: "Mon - Fri, 8:00 AM to 5:00 PM". */
export function weekText(schedule: UntypedRecord, concept: ScheduleConcept): string {
  const week = timesText(schedule, concept);
  if (schedule.temp_sched !== 'Y') return week;
  const [begin, end] = [schedule.begin_date, schedule.end_date].map((day) => date(day, 'M/d/yy', 'UTC'));
  return [`Only ${begin} to ${end}`, week].filter(Boolean).join(': ');
}

function timesText(schedule: UntypedRecord, concept: ScheduleConcept): string {
  if (concept === 'schedules') return armingText(schedule);
  const week = weekOf(schedule, concept, 'beginField');
  const rest = week ? undefined : weekOf(schedule, concept, 'endField');
  if (!week) return rest ? `${END[concept]} ${textOf(rest)}` : '';
  const end = week.hour && endOf(schedule, concept);
  if (!end) return textOf(week);
  // "9:00 PM to 5:00 AM" is read as a night, which this is not.
  const days = rowsOf(concept);
  const isBackwards = days.some((day) => dayMeant({ schedule, days }, day));
  return `${textOf(week)} to ${end}${isBackwards ? ' the same day' : ''}`;
}
