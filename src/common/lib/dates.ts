// Panels, schedules and firmware have no time zone: the cloud sends 8 o'clock on the panel's wall as 8 o'clock UTC.

export type Instant = Date | number;

/** The instant at which the clock here shows what `inDate` shows in UTC, for whatever formats in local time. */
export function dateTimeForceUTC(inDate: Instant): Date {
  const utc = new Date(inDate);
  const local = new Date(utc);
  // Field by field: the offset of the one instant may not be that of the other when the clocks change between them.
  local.setFullYear(utc.getUTCFullYear(), utc.getUTCMonth(), utc.getUTCDate());
  local.setHours(utc.getUTCHours(), utc.getUTCMinutes(), utc.getUTCSeconds(), utc.getUTCMilliseconds());
  return local;
}

const TYPED = /^(\d\d?)\/(\d\d?)\/(\d{4}|\d\d)(?:\s+(\d\d?):(\d\d)(?::(\d\d))?\s*([ap]m)?)?$/i;
const ISO_WITHOUT_ZONE = /^\d{4}-\d\d-\d\d(T[\d:.]+)?$/;

/** What the text says, as if it were said in UTC; nothing for a text that names a zone or has another form. */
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
 * What the user typed or picked ("12/15/14", "01/01/2001 8:00 PM", an instant), written as if it were said in UTC: the
 * same text in every time zone. Nothing for what is no date.
 */
export function dateTimeStringToISOString(strDate: string | Instant | null | undefined): string {
  if (strDate === undefined || strDate === null || strDate === '') return '';
  const written = typeof strDate === 'string' ? asWritten(strDate.trim()) : undefined;
  const given = new Date(strDate);
  const time = new Date(written ?? given.getTime() - given.getTimezoneOffset() * 60_000);
  return Number.isNaN(time.getTime()) ? '' : time.toISOString();
}

/** The day of a panel's "mm-dd-yy", from its first moment here, so that it compares with what `dateTimeForceUTC` gives. */
export function parsePanelDate(input: string | null | undefined): Date {
  const [month, day, year] = (input?.match(/\d+/g) ?? []).map(Number);
  return new Date(2000 + year, month - 1, day);
}

export const dateTimeMinutesBetween = (startDate: Instant, endDate: Instant): number =>
  Math.floor(Math.abs(Number(endDate) - Number(startDate)) / 60_000);

export const getTimePlusDuration = (startTime: string | Instant, duration: number): Date =>
  new Date(new Date(startTime).getTime() + duration);
