import { DAYS, MONTHS } from '@/common/filters/dates';

/**
 * The period after which something repeats. Each one uses the fields of the previous one and one more, except for the
 * week.
 */
export const baseFrequency = { minute: 1, hour: 2, day: 3, week: 4, month: 5, year: 6 } as const;

export type Base = (typeof baseFrequency)[keyof typeof baseFrequency];
/** "default": minute to day of the week. "quartz": seconds first, "?" for the day field that says nothing. */
type CronStyle = 'default' | 'quartz';
type Values = number | number[];

export interface Frequency {
  base: Base;
  minuteValues?: Values;
  hourValues?: Values;
  dayOfMonthValues?: Values;
  /** 1 is January. */
  monthValues?: Values;
  /** Sunday is 0 in the default style and 1 in quartz. */
  dayValues?: Values;
}
type Field = Exclude<keyof Frequency, 'base'>;

const FIELDS: readonly Field[] = ['minuteValues', 'hourValues', 'dayOfMonthValues', 'monthValues', 'dayValues'];
const USED: Record<Base, readonly Field[]> = {
  1: [],
  2: ['minuteValues'],
  3: ['minuteValues', 'hourValues'],
  4: ['minuteValues', 'hourValues', 'dayValues'],
  5: ['minuteValues', 'hourValues', 'dayOfMonthValues'],
  6: ['minuteValues', 'hourValues', 'dayOfMonthValues', 'monthValues'],
};
const BASES = Object.values(baseFrequency);

/** The text for a field that the period doesn't use. Quartz needs "?" in exactly one of its two day fields. */
function unused(field: Field, base: Base, style: CronStyle): string {
  const silent = base === baseFrequency.week ? 'dayOfMonthValues' : 'dayValues';
  return style === 'quartz' && field === silent ? '?' : '*';
}

/** The text for a field that the period uses, but that has no value. */
function missing(field: Field, style: CronStyle): string {
  if (style !== 'quartz') return '*';
  return { minuteValues: '0', dayOfMonthValues: '?' }[field as string] ?? '*';
}

function setCron(record: Frequency, style: CronStyle = 'default'): string {
  const fields = FIELDS.map((field) => {
    if (!USED[record.base].includes(field)) return unused(field, record.base, style);
    return record[field] === undefined ? missing(field, style) : [record[field]].flat().join(',');
  });
  return (style === 'quartz' ? ['0', ...fields] : fields).join(' ');
}

const isNumber = (text: string) => /^\d+$/.test(text);

/**
 * Parses a cron text. Null if a record can't express it (steps, names, "2-6", a weekday within one month, several
 * values where only one can be chosen). Editors then show nothing as chosen, and don't change the text until the user
 * chooses something.
 */
function fromCron(text: string, multiple = false, style: CronStyle = 'default'): Frequency | null {
  const parts = text.trim().split(/\s+/);
  const texts = style === 'quartz' ? parts.slice(1, 6) : parts;
  if (texts.length !== FIELDS.length) return null;
  const base = BASES.find((one) =>
    FIELDS.every((field, i) => USED[one].includes(field) || texts[i] === unused(field, one, style)),
  );
  if (!base) return null;
  const record: Frequency = { base };
  for (const [i, field] of FIELDS.entries()) {
    const held = texts[i]!;
    if (held === '*' || held === '?') continue;
    const values = multiple ? held.split(',') : [held];
    if (!values.every(isNumber)) return null;
    record[field] = multiple ? values.map(Number) : Number(held);
  }
  return record;
}

export const cronService = { setCron, fromCron };

/** The record after the user has chosen another period. Resets the fields that it uses and keeps the others. */
export function withBase(
  record: Frequency | null,
  base: Base,
  style: CronStyle = 'default',
  multiple = false,
): Frequency {
  const first = { minuteValues: 0, hourValues: 1, dayOfMonthValues: 1, monthValues: 1, dayValues: 0 };
  if (style === 'quartz') first.dayValues = 1;
  const fresh = USED[base].map((field) => [field, multiple ? [first[field]] : first[field]]);
  return { ...record, ...(Object.fromEntries(fresh) as Partial<Frequency>), base };
}

export interface MeridianTime {
  hour: number;
  indicator: 'AM' | 'PM';
}

/**
 * Prepares a stored quartz text for the editor: takes out the hour for a 12-hour clock, and replaces "last day of the
 * month" by 29.
 */
export function openCron(stored: string): { cron: string; time: MeridianTime } {
  const fields = stored.trim().split(/\s+/);
  const hour = Number.parseInt(fields[2] ?? '', 10);
  if (fields[3] === 'L' || Number(fields[3]) > 29) fields[3] = '29';
  return {
    cron: fields.join(' '),
    time: Number.isNaN(hour)
      ? { hour: 1, indicator: 'AM' }
      : { hour: hour % 12 || 12, indicator: hour > 11 ? 'PM' : 'AM' },
  };
}

/**
 * Reverses `openCron`. Days from 29 on become "last day of the month", which every month has. Hours like "8,17", which
 * the clock can't show, stay.
 */
export function closeCron(cron: string, { hour, indicator }: MeridianTime): string {
  const fields = cron.trim().split(/\s+/);
  if (fields[2] === '*' || isNumber(fields[2]!)) fields[2] = String((hour % 12) + (indicator === 'PM' ? 12 : 0));
  if (Number(fields[3]) > 28) fields[3] = 'L';
  return fields.join(' ');
}

const NUMERALS: Record<number, string> = {
  1: 'First Day',
  2: '2nd',
  3: '3rd',
  21: '21st',
  22: '22nd',
  23: '23rd',
  29: 'Last Day',
  30: 'Last Day',
  31: 'Last Day',
};

type Label = (value: number | null | undefined) => string | null;

export const cronNumeral: Label = (day) => (typeof day === 'number' ? (NUMERALS[day] ?? `${day}th`) : null);
export const cronMonthName: Label = (month) => MONTHS[(month ?? 0) - 1] ?? null;
export const cronDayName = (day: number | null | undefined, style: CronStyle = 'default'): string | null =>
  DAYS[(day ?? Number.NaN) - (style === 'quartz' ? 1 : 0)] ?? null;
