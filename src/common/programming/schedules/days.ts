import type { UntypedRecord } from '@/common/api/resource';

/**
 * Times of the week are stored in the panel's local time, as if they were UTC. The day in January 2000 stands for the
 * weekday: "2000-01-03T17:30:00Z" is Monday, 5:30 PM. An empty text means no time.
 */
export interface Day {
  readonly prefix: string;
  readonly name: string;
  readonly abbr: string;
  /** The date that stands for this weekday. */
  readonly date?: string;
}

export const DAYS: readonly Required<Day>[] = [
  { prefix: 'sun', name: 'Sunday', abbr: 'sun', date: '01/02/2000' },
  { prefix: 'mon', name: 'Monday', abbr: 'mon', date: '01/03/2000' },
  { prefix: 'tue', name: 'Tuesday', abbr: 'tue', date: '01/04/2000' },
  { prefix: 'wed', name: 'Wednesday', abbr: 'wed', date: '01/05/2000' },
  { prefix: 'thu', name: 'Thursday', abbr: 'thu', date: '01/06/2000' },
  { prefix: 'fri', name: 'Friday', abbr: 'fri', date: '01/07/2000' },
  { prefix: 'sat', name: 'Saturday', abbr: 'sat', date: '01/08/2000' },
];

export const HOLIDAYS: readonly Day[] = [
  { prefix: 'hola', name: 'Holiday A', abbr: 'hol a' },
  { prefix: 'holb', name: 'Holiday B', abbr: 'hol b' },
  { prefix: 'holc', name: 'Holiday C', abbr: 'hol c' },
];

export type ScheduleConcept = 'time_schedules' | 'schedules' | 'favorite_schedules' | 'output_schedules';

interface Kind {
  readonly panelFamily: 'ZQ580' | 'ZN20';
  readonly days: readonly Day[];
  /** The name of a time field is the prefix of the day followed by one of these. */
  readonly begin: string;
  readonly end?: string;
}

export const SCHEDULE_KINDS: Readonly<Record<ScheduleConcept, Kind>> = {
  time_schedules: { panelFamily: 'ZQ580', days: [...DAYS, ...HOLIDAYS], begin: '_open', end: '_close' },
  schedules: { panelFamily: 'ZN20', days: DAYS, begin: '_open', end: '_close' },
  favorite_schedules: { panelFamily: 'ZN20', days: DAYS, begin: '_a_time' },
  output_schedules: { panelFamily: 'ZN20', days: DAYS, begin: '_on', end: '_off' },
};

export interface DayRow extends Day {
  readonly beginField: string;
  readonly endField?: string;
  /** The dates of the two times. A schedule that begins on Sunday may end on Monday. */
  begin_date?: string;
  end_date?: string;
}

export const rowsOf = (concept: ScheduleConcept): DayRow[] => {
  const { days, begin, end } = SCHEDULE_KINDS[concept];
  return days.map((day) => ({ ...day, beginField: day.prefix + begin, endField: end && day.prefix + end }));
};

export const timeFields = ({ beginField, endField }: DayRow): string[] =>
  endField ? [beginField, endField] : [beginField];

/** A schedule in its editor: the panel's record, and the rows for the editor, which are never sent. */
export interface OpenSchedule {
  readonly schedule: UntypedRecord;
  readonly days: readonly DayRow[];
}

/** The names of the fields for a time relative to sunrise or sunset. */
export const sunFields = (time: string) => ({
  use: `${time}_use_twilight_scheduling`,
  period: `${time}_twilight_period`,
  offset: `${time}_twilight_offset`,
});

/** If the end is earlier than the begin of the same day, returns the next day, which may be meant: 10 PM to 2 AM. */
export function dayMeant({ schedule }: OpenSchedule, row: DayRow): Day | undefined {
  const fields = timeFields(row);
  const [begin, end] = fields.map((field) => schedule[field] as string | null | undefined);
  if (!begin || !end || !row.date || begin.slice(0, 10) !== end.slice(0, 10) || end >= begin) return undefined;
  if (fields.some((field) => schedule[sunFields(field).use])) return undefined;
  return DAYS[(DAYS.findIndex(({ date }) => date === row.date) + 1) % DAYS.length];
}
