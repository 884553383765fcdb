import { isMissing } from './model';
import { MINUTE } from './time-spans';

// Panels, schedules and firmware have no time zone: the cloud sends 8 o'clock on the panel's wall as 8 o'clock UTC.

export type Instant = Date | number;

/** The moment whose local time equals the UTC time of `inDate`. For code that formats in local time. */
export function dateTimeForceUTC(inDate: Instant): Date {
  const utc = new Date(inDate);
  const local = new Date(utc);
  // Sets the fields one by one, because adding the offset would be wrong if the clocks change between the two moments.
  local.setFullYear(utc.getUTCFullYear(), utc.getUTCMonth(), utc.getUTCDate());
  local.setHours(utc.getUTCHours(), utc.getUTCMinutes(), utc.getUTCSeconds(), utc.getUTCMilliseconds());
  return local;
}

const TYPED = /^(\d\d?)\/(\d\d?)\/(\d{4}|\d\d)(?:\s+(\d\d?):(\d\d)(?::(\d\d))?\s*([ap]m)?)?$/i;
const ISO_WITHOUT_ZONE = /^\d{4}-\d\d-\d\d(T[\d:.]+)?$/;

/** Reads a text as UTC time. Undefined if the text names a time zone or has another form. */
function asWritten(text: string): number | undefined {
  if (ISO_WITHOUT_ZONE.test(text)) return Date.parse(text.includes('T') ? `${text}Z` : text);
  const typed = TYPED.exec(text);
  if (!typed) return undefined;
  const [month, day, year, hour = 0, minute = 0, second = 0] = typed.slice(1, 7).map((part) => Number(part ?? 0));
  const half = typed[7]?.toLowerCase();
  const hours = half ? (hour % 12) + (half === 'pm' ? 12 : 0) : hour;
  const time = new Date(Date.UTC(year < 100 ? 2000 + year : year, month - 1, day, hours, minute, second));
  const exists = time.getUTCMonth() === month - 1 && time.getUTCDate() === day; // 30 February would be 2 March
  return exists ? time.getTime() : NaN;
}

/**
 * Converts what the user has typed or picked ("12/15/14", "01/01/2001 8:00 PM", a moment) into an ISO text, read as UTC
 * time. So the text is the same in every time zone. Empty for an invalid date.
 */
export function dateTimeStringToISOString(strDate: string | Instant | null | undefined): string {
  if (isMissing(strDate) || strDate === '') return '';
  const written = typeof strDate === 'string' ? asWritten(strDate.trim()) : undefined;
  const given = new Date(strDate);
  const time = new Date(written ?? given.getTime() - given.getTimezoneOffset() * MINUTE);
  return Number.isNaN(time.getTime()) ? '' : time.toISOString();
}

/**
 * Reads a panel's "mm-dd-yy" as the start of that day in local time. It can be compared with results of
 * `dateTimeForceUTC`.
 */
export function parsePanelDate(input: string | null | undefined): Date {
  const [month, day, year] = (input?.match(/\d+/g) ?? []).map(Number);
  return new Date(2000 + year, month - 1, day);
}

/** No caller yet. */
export const dateTimeMinutesBetween = (startDate: Instant, endDate: Instant): number =>
  Math.floor(Math.abs(Number(endDate) - Number(startDate)) / MINUTE);

export const getTimePlusDuration = (startTime: string | Instant, duration: number): Date =>
  new Date(new Date(startTime).getTime() + duration);
