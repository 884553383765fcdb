import type { ReportRecord } from '@/common/api/custom-reports';
import { cronDayName, cronNumeral, cronService, openCron } from '@/common/widgets/cron';
import { Cron } from 'croner';
import { TIME_ZONES } from '../places/time-zones';

type Schedule = Pick<ReportRecord, 'CronExpression' | 'TimeZone'>;

const cronOf = ({ CronExpression, TimeZone }: Schedule) =>
  new Cron(CronExpression, { timezone: TIME_ZONES[TimeZone], alternativeWeekdays: true });

/** Whether a schedule is valid. Second and minute must be numbers, so that a report runs at most once an hour. */
export function isSchedule(schedule: Schedule): boolean {
  if (!/^\s*\d+\s+\d+\s/.test(schedule.CronExpression)) return false;
  try {
    cronOf(schedule);
    return true;
  } catch {
    return false;
  }
}

/** The next run after that moment. */
export const nextRun = (schedule: Schedule, after: number): number | undefined =>
  cronOf(schedule).nextRun(new Date(after))?.getTime();

/** A schedule in words: "Every Monday at 1:00 PM". */
export function describe(stored: string): string {
  if (!stored) return '';
  const { cron, time } = openCron(stored);
  const record = cronService.fromCron(cron, false, 'quartz');
  if (record?.hourValues === undefined) return stored;
  const at = `at ${time.hour}:${String(record.minuteValues).padStart(2, '0')} ${time.indicator}`;
  const [weekday, day] = [record.dayValues, record.dayOfMonthValues];
  if (typeof weekday === 'number') return `Every ${cronDayName(weekday, 'quartz')} ${at}`;
  if (typeof day === 'number') return `On the ${cronNumeral(day)?.toLowerCase()} of every month ${at}`;
  return `Every day ${at}`;
}
