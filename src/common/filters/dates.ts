/*
 * Formats moments and calendar days by replacing the pieces of a pattern. `date` reads the value
 * into numbers once and looks up each matched piece in `PIECES`. `dayText` cuts a value to its day
 * and sends it through `date` in UTC, so the day can't shift with the browser's zone.
 */
import { isMissing } from '@/common/lib/model';
import { MINUTE } from '@/common/lib/time-spans';

// All date formats of both front ends, always in US English.

const FORMATS = {
  short: 'M/d/yy h:mm a',
  shortDate: 'M/d/yy',
  shortTime: 'h:mm a',
  medium: 'MMM d, y h:mm:ss a',
  mediumDate: 'MMM d, y',
  longDate: 'MMMM d, y',
  fullDate: 'EEEE, MMMM d, y',
};

export const DAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
export const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];

type Reading = Readonly<Record<'year' | 'month' | 'day' | 'weekday' | 'hours' | 'minutes' | 'seconds', number>>;
const two = (number: number) => String(number).padStart(2, '0');

const PIECES: Record<string, (at: Reading) => string | number> = {
  yyyy: ({ year }) => year,
  yy: ({ year }) => two(year % 100),
  y: ({ year }) => year,
  MMMM: ({ month }) => MONTHS[month],
  MMM: ({ month }) => MONTHS[month].slice(0, 3),
  MM: ({ month }) => two(month + 1),
  M: ({ month }) => month + 1,
  dd: ({ day }) => two(day),
  d: ({ day }) => day,
  EEEE: ({ weekday }) => DAYS[weekday],
  EEE: ({ weekday }) => DAYS[weekday].slice(0, 3),
  HH: ({ hours }) => two(hours),
  H: ({ hours }) => hours,
  // Midnight (0) and noon (12) both leave 0 here, so they fall back to 12.
  hh: ({ hours }) => two(hours % 12 || 12),
  h: ({ hours }) => hours % 12 || 12,
  mm: ({ minutes }) => two(minutes),
  ss: ({ seconds }) => two(seconds),
  a: ({ hours }) => (hours < 12 ? 'AM' : 'PM'),
};
/**
 * Longer pieces come before their own beginnings, since the first alternative that matches wins:
 * with M in front, MMMM would print four month numbers. Quoted text is matched whole, so its
 * letters are not taken for pieces.
 */
const PIECE = /'([^']*)'|yyyy|yy|y|MMMM|MMM|MM|M|dd|d|EEEE|EEE|HH|H|hh|h|mm|ss|a/g;

/** A moment in the browser's time zone, or in UTC. A text that is no date is returned as it is. */
export function date(value: unknown, format: string = 'mediumDate', zone?: 'UTC'): string {
  // Without this check null would be shown as a day around the start of 1970.
  if (isMissing(value) || value === '') return '';
  const at = new Date(value as string);
  if (Number.isNaN(at.getTime())) return String(value as string);
  // Moves the moment by the offset valid at that moment, so that the UTC getters below return
  // local clock time. With an offset of 360 minutes, 14:30 UTC is read as 8:30.
  const shown = zone ? at : new Date(at.getTime() - at.getTimezoneOffset() * MINUTE);
  const reading: Reading = {
    year: shown.getUTCFullYear(),
    month: shown.getUTCMonth(),
    day: shown.getUTCDate(),
    weekday: shown.getUTCDay(),
    hours: shown.getUTCHours(),
    minutes: shown.getUTCMinutes(),
    seconds: shown.getUTCSeconds(),
  };
  const pattern = FORMATS[format as keyof typeof FORMATS] ?? format;
  return pattern.replace(PIECE, (piece, literal?: string) => literal ?? String(PIECES[piece](reading)));
}

/** A day as the cloud sends it, without a time zone. */
export const dayText = (day: string | null | undefined, format = 'longDate'): string =>
  date(day?.slice(0, 10), format, 'UTC');
