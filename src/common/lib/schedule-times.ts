import type { Instant } from './dates';

type Half = 'AM' | 'PM';

/** No caller yet. */
export function ScheduleTimeFromUTC(input: string | Instant): [hour: number, minute: number, am_pm: Half] {
  const time = new Date(input);
  const hour = time.getUTCHours();
  return [hour % 12 || 12, time.getUTCMinutes(), hour < 12 ? 'AM' : 'PM'];
}

/** Today, at the given time in UTC. No caller yet. */
export function UTCFromScheduleTime(hour: number | string, minute: number | string, am_pm: Half): Date {
  const now = new Date();
  const hours = (Number(hour) % 12) + (am_pm === 'PM' ? 12 : 0);
  return new Date(Date.UTC(now.getFullYear(), now.getMonth(), now.getDate(), hours, Number(minute), now.getSeconds()));
}

const secondOfDay = (hours: number, minutes: number, seconds: number) => (hours * 60 + minutes) * 60 + seconds;

function secondOfDayUTC(text: string): number {
  const time = new Date(text);
  return secondOfDay(time.getUTCHours(), time.getUTCMinutes(), time.getUTCSeconds());
}

/**
 * Whether the local time is between the two times of day, which are stored as if they were UTC. They can't span
 * midnight.
 */
export function nowInSchedule(startTime: string | null | undefined, endTime: string | null | undefined): boolean {
  if (!startTime || !endTime) return false;
  const now = new Date();
  const second = secondOfDay(now.getHours(), now.getMinutes(), now.getSeconds());
  return secondOfDayUTC(startTime) < second && second < secondOfDayUTC(endTime);
}
