import { reactive } from 'vue';
import type { UntypedRecord } from '@/common/api/resource';
import { date } from '@/common/filters/dates';
import { panelDate } from '@/common/lib/panel-date';
import { copy } from '@/common/lib/model';
import { withoutMarks } from '../compare';
import { type DayRow, rowsOf, SCHEDULE_KINDS, type ScheduleConcept, sunFields, timeFields } from './days';

/** The parts of a schedule that are copied to other panels. For all other parts, these keep their own. */
type TakenAlong = Readonly<Record<'times' | 'areas' | 'doors' | 'outputs' | 'favorites', boolean>>;
const EVERYTHING: TakenAlong = { times: true, areas: true, doors: true, outputs: true, favorites: true };

function datedRows(schedule: UntypedRecord, concept: ScheduleConcept): DayRow[] {
  const dateOf = (time = '') => date(schedule[time], 'MM/dd/yyyy', 'UTC') || undefined;
  return rowsOf(concept).map((row) => ({
    ...row,
    begin_date: dateOf(row.beginField) ?? row.date,
    end_date: dateOf(row.endField) ?? row.date,
  }));
}

/**
 * The model of a schedule for its editor. It changes the panel's own record, so that the panel sends the edits, and
 * keeps data for the editor separately. If the record was read again, it needs a new model.
 */
function scheduleModel(concept: ScheduleConcept, item?: UntypedRecord | null) {
  const schedule = reactive(item ?? {});
  const days = reactive(datedRows(schedule, concept));
  const times = days.flatMap(timeFields);
  return reactive({
    isBusy: false,
    panelFamily: SCHEDULE_KINDS[concept].panelFamily,
    schedule,
    days,
    /** First and last day of a temporary schedule. */
    begin_date: panelDate(schedule, 'begin_date'),
    end_date: panelDate(schedule, 'end_date'),

    /** Updates the days of the times. To be called when other code has changed the record. */
    readDays(): void {
      for (const [place, row] of datedRows(schedule, concept).entries())
        if (row.endField && schedule[row.endField]) days[place].end_date = row.end_date;
    },

    /** Empties all times. Sending them deletes the times on the panel. */
    clear(): void {
      for (const time of times) if (time in schedule) schedule[time] = '';
    },

    /** The record to be sent to other panels. */
    prepareToSendMultiPanel(taken = EVERYTHING): UntypedRecord {
      const left = [
        ...(taken.times ? [] : times.flatMap((time) => [time, ...Object.values(sunFields(time))])),
        ...(taken.areas ? [] : ['area_ids']),
        ...(taken.doors ? [] : ['door_ids']),
        ...(taken.outputs ? [] : ['output_ids']),
        ...(taken.favorites ? [] : ['favorite_ids']),
      ];
      return Object.fromEntries(
        Object.entries(copy(withoutMarks(schedule))).filter(([field]) => !left.includes(field)),
      );
    },
  });
}
export type ScheduleModel = ReturnType<typeof scheduleModel>;

export const timeScheduleModel = (item?: UntypedRecord | null) => scheduleModel('time_schedules', item);
export const znArmingScheduleModel = (item?: UntypedRecord | null) => scheduleModel('schedules', item);
export const znFavoriteScheduleModel = (item?: UntypedRecord | null) => scheduleModel('favorite_schedules', item);
export const znOutputScheduleModel = (item?: UntypedRecord | null) => scheduleModel('output_schedules', item);
