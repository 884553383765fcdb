import { reactive } from 'vue';
import type { Open } from '@/common/api/resource';
import { faceDay, faceField } from '@/common/lib/face-time';
import { copy } from '@/common/lib/model';
import { withoutMarks } from '../compare';
import { type DayRow, rowsOf, SCHEDULE_KINDS, type ScheduleConcept, sunFields, timeFields } from './days';

/** What a schedule takes along to other panels. Where something stays behind, they keep their own. */
type TakenAlong = Readonly<Record<'times' | 'areas' | 'doors' | 'outputs' | 'favorites', boolean>>;
const EVERYTHING: TakenAlong = { times: true, areas: true, doors: true, outputs: true, favorites: true };

function datedRows(schedule: Open, concept: ScheduleConcept): DayRow[] {
  const dateOf = (time = '') => (schedule[time] ? faceDay(schedule[time] as string) : undefined);
  return rowsOf(concept).map((row) => ({
    ...row,
    begin_date: dateOf(row.beginField) ?? row.date,
    end_date: dateOf(row.endField) ?? row.date,
  }));
}

/**
 * A schedule while its editor is open. The record stays the panel's own, so that the panel sends what was edited;
 * what only the editor needs lies beside it. A record that was read again wants a new model.
 */
function scheduleModel(concept: ScheduleConcept, item?: Open | null) {
  const schedule = reactive(item ?? {});
  const days = reactive(datedRows(schedule, concept));
  const times = days.flatMap(timeFields);
  return reactive({
    isBusy: false,
    panelFamily: SCHEDULE_KINDS[concept].panelFamily,
    schedule,
    days,
    /** The first and the last day of a temporary schedule. */
    begin_date: faceField(schedule, 'begin_date'),
    end_date: faceField(schedule, 'end_date'),

    /** Empties every time: sent so, the panel forgets them. */
    clear(): void {
      for (const time of times) if (time in schedule) schedule[time] = '';
    },

    /** The record as other panels get it. */
    prepareToSendMultiPanel(taken = EVERYTHING): Open {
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

export const timeScheduleModel = (item?: Open | null) => scheduleModel('time_schedules', item);
export const znArmingScheduleModel = (item?: Open | null) => scheduleModel('schedules', item);
export const znFavoriteScheduleModel = (item?: Open | null) => scheduleModel('favorite_schedules', item);
export const znOutputScheduleModel = (item?: Open | null) => scheduleModel('output_schedules', item);
