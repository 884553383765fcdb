import type { UntypedRecord } from '@/common/api/resource';
import { DAY_NOT_ENCODED_SCHEDULE_CONCEPTS } from '@/common/config/panel-concepts';
import { twilightOffsetPhrase } from '@/common/filters/times';
import { service } from '@/common/lib/service';
import {
  DAYS,
  type DayRow,
  HOLIDAYS,
  type OpenSchedule,
  rowsOf,
  type ScheduleConcept,
  sunFields,
  timeFields,
} from './days';

export type SunPeriod = 'sunrise' | 'sunset';
type Side = 'begin' | 'end';
const sideOf = (beginTime: boolean): Side => (beginTime ? 'begin' : 'end');

/** The names of the sunrise and sunset fields for the begin or end times, for each weekday. Holidays have none. */
const sunRows = (days: readonly DayRow[], side: Side) =>
  days.flatMap((row) => {
    const time = row[`${side}Field`];
    return time && row.date ? sunFields(time) : [];
  });
const following = ({ schedule, days }: OpenSchedule, side: Side) =>
  sunRows(days, side).filter((sun) => schedule[sun.use]);

const phraseOf = (offset: unknown, period: unknown) =>
  `${twilightOffsetPhrase(offset as number | null)} ${String(period)}`;

/**
 * Functions for the schedule editors of both families of panels. All begin times share one setting for sunrise or
 * sunset, and so do all end times.
 */
class ScheduleUtil {
  readonly days = DAYS;
  readonly holidays = HOLIDAYS;

  /** The values shown in the open editor. */
  twilightData = {
    offsets: [5, 10, 15, 30, 45, 60],
    beginPeriodDropdown: 'sunrise' as SunPeriod,
    beginOffset: 0,
    beginOffsetDropdown: 'at sunrise',
    anyBeginCheck: false,
    endPeriodDropdown: 'sunset' as SunPeriod,
    endOffset: 0,
    endOffsetDropdown: 'at sunset',
    anyEndCheck: false,
    /** For the begin and the end times, a text for each weekday with sunrise or sunset. */
    phrases: [[], []] as [string[], string[]],
  };

  initTwilightData(open: OpenSchedule): void {
    for (const side of ['begin', 'end'] as const) {
      const last = following(open, side).at(-1);
      const period = ((last && open.schedule[last.period]) || (side === 'begin' ? 'sunrise' : 'sunset')) as SunPeriod;
      const offset = Number((last && open.schedule[last.offset]) ?? 0);
      this.twilightData[`${side}PeriodDropdown`] = period;
      this.twilightData[`${side}Offset`] = offset;
      this.twilightData[`${side}OffsetDropdown`] = phraseOf(offset, period);
    }
    this.setAnyChecked(open);
  }

  /**
   * To be called when sunrise or sunset was switched on or off for a time. When switched on, it gets the shared
   * setting.
   */
  setAnyChecked(open: OpenSchedule): void {
    this.finalizeSchedule(open);
    for (const side of ['begin', 'end'] as const) {
      for (const sun of following(open, side)) {
        open.schedule[sun.period] ??= this.twilightData[`${side}PeriodDropdown`];
        open.schedule[sun.offset] ??= this.twilightData[`${side}Offset`];
      }
    }
    this.twilightData.anyBeginCheck = following(open, 'begin').length > 0;
    this.twilightData.anyEndCheck = following(open, 'end').length > 0;
    this.updatePhrases(open);
  }

  setPeriod(beginTime: boolean, selection: SunPeriod, open: OpenSchedule): void {
    const side = sideOf(beginTime);
    if (selection === this.twilightData[`${side}PeriodDropdown`]) return;
    for (const sun of following(open, side)) open.schedule[sun.period] = selection;
    this.twilightData[`${side}PeriodDropdown`] = selection;
    this.setOffset(beginTime, 0, open);
  }

  /** Minutes before the event are negative. */
  setOffset(beginTime: boolean, offset: number, open: OpenSchedule): void {
    const side = sideOf(beginTime);
    for (const sun of following(open, side)) open.schedule[sun.offset] = offset;
    this.twilightData[`${side}Offset`] = offset;
    this.twilightData[`${side}OffsetDropdown`] =
      offset === 0
        ? `At ${this.twilightData[`${side}PeriodDropdown`]}`
        : `${Math.abs(offset)} Min. ${offset < 0 ? 'Before' : 'After'}`;
    this.updatePhrases(open);
  }

  private updatePhrases({ schedule, days }: OpenSchedule): void {
    const phrases = (side: Side) =>
      sunRows(days, side).map((sun) => (schedule[sun.use] ? phraseOf(schedule[sun.offset], schedule[sun.period]) : ''));
    this.twilightData.phrases = [phrases('begin'), phrases('end')];
  }

  /** Removes the sunrise and sunset settings from all times that don't use them. */
  finalizeSchedule({ schedule }: Pick<OpenSchedule, 'schedule'>): void {
    for (const field of Object.keys(schedule)) {
      const { use, period, offset } = sunFields(field);
      if (schedule[use] !== false) continue;
      for (const how of [period, offset]) if (how in schedule) schedule[how] = null;
    }
  }

  /** Adds the weekday to times that the cloud sends without it, all dated to the 1st. */
  manuallySetDays(concept: string, schedules: readonly UntypedRecord[]): void {
    const undated: readonly string[] = DAY_NOT_ENCODED_SCHEDULE_CONCEPTS;
    if (!undated.includes(concept)) return;
    for (const row of rowsOf(concept as ScheduleConcept)) {
      for (const field of timeFields(row)) {
        for (const schedule of schedules) {
          const time = schedule[field];
          if (typeof time !== 'string' || time.slice(8, 10) !== '01') continue;
          schedule[field] = time.slice(0, 8) + row.date!.slice(3, 5) + time.slice(10);
        }
      }
    }
  }
}

export const scheduleUtilService = service(ScheduleUtil);
