import { PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import type { Form } from '@/common/forms/form';
import { askForHolders } from '@/common/programming/identity/holders';
import type { Need, PanelFilter, PanelOptions } from '@/common/programming/multi-panel/choices';
import type { CopyJob } from '@/common/programming/multi-panel/copy-jobs';
import type { OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import type { DayRow, ScheduleConcept } from '@/common/programming/schedules/days';
import type { ScheduleModel } from '@/common/programming/schedules/models';
import { scheduleUtilService } from '@/common/programming/schedules/schedule-util';
import { weekText } from '@/common/programming/schedules/schedule-texts';
import type { Turn } from '@/common/programming/sending/turns';
import type { Item } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';
import { keepDraft, takeDrafts } from '@/common/ui/leaving';
import { computed, reactive, shallowRef, watch } from 'vue';
import { useCopies } from '../multi-panel/copies';
import { ordersByNumber } from '../multi-panel/same-number';
import { useItemEditor } from '../session/item-editor';
import { useProgrammingSession } from '../session/session';

export type ScheduleList = 'app.panel_programming.schedules_zq' | 'app.panel_programming.schedules_list_zn';

/** Excludes systems whose firmware is too old for the open schedule. Times that follow the sun need a newer one. */
export function firmwareFilter(least?: number): PanelFilter {
  const { anyBeginCheck, anyEndCheck } = scheduleUtilService.twilightData;
  return {
    field: 'ITEM.software_version',
    operator: '>=',
    value: least ?? (anyBeginCheck || anyEndCheck ? 171 : 100),
    action: 'disable',
    displayTemplate: 'Panel system version is less than {{ multiPanelFilterData.value }}.',
  };
}

/** Names the schedule that would be replaced. Empty if it has neither a name nor times, as that is no loss. */
function replacedText(concept: ScheduleConcept, existing: Item): string {
  const about = (existing.name as string | undefined) ?? weekText(existing, concept);
  return about && `${PANEL_CONCEPTS[concept].single_name} ${existing.number} already exists: ${about}`;
}

type Editing = Parameters<typeof useItemEditor>[1];
interface Edited extends Pick<
  Editing,
  'found' | 'missing' | 'mayEdit' | 'begin' | 'ask' | 'alsoSent' | 'sendBefore' | 'failed' | 'address'
> {
  /** For messages, like "ZQ Schedule". */
  readonly copied: string;
  readonly concept: ScheduleConcept;
  readonly list: ScheduleList;
  readonly jobs: 'ZQ_SCHEDULE' | 'ARM_SCHEDULE' | 'OUT_SCHEDULE' | 'FAV_SCHEDULE';
  readonly model: (schedule: Item) => ScheduleModel;
  /** What a system gets. `isThere` tells whether it has a schedule with this number. */
  readonly dataFor: (model: ScheduleModel, panel: OfferedPanel, isThere: boolean) => object;
  /** What other systems must have to get it. */
  readonly needs: (schedule: Item) => Need[];
}

/** The name under which the days of the ends are kept. An end without a time does not tell its day. */
const DAYS = 'schedule days';

/** What all editors of schedules have in common. A schedule goes to this panel or to several systems. */
export function useScheduleFrame(form: Form, edited: Edited) {
  const { concept, jobs, found } = edited;
  const { panel } = useProgrammingSession();
  const copies = useCopies(edited.copied);

  const editor = useItemEditor(form, {
    ...edited,
    what: 'schedule',
    notBegun: 'Error occurred when creating a new schedule.',
    async send(schedule, sendOwn, before) {
      const verb = found ? 'UPDATE' : 'ADD';
      const sending = copies.deliver({
        list: concept,
        before,
        async own(turn) {
          await sendOwn({ turn });
          alerts.push({ type: 'success', text: 'Schedule saved.' });
        },
        job: `${verb}_${jobs}_V2`,
        item: schedule,
        async ordersFor(to) {
          await panel.readBeforeCopy(concept, schedule);
          if (to.some(({ templateSystem }) => templateSystem)) await askForHolders(panel, concept, [schedule]);
          return ordersByNumber(panel, concept, schedule, verb, to, (...one) => edited.dataFor(model.value!, ...one));
        },
      });
      await sending.finally(() => model.value?.readDays()); // a colleague may have moved an end to another day
    },
  });

  const model = shallowRef<ScheduleModel>();
  // Kept edits have come back by then, so the model also knows the days of their times.
  watch(
    () => editor.reading.value,
    (schedule) => {
      model.value = schedule && edited.model(schedule);
      if (!model.value) return;
      scheduleUtilService.initTwilightData(model.value);
      const [days = []] = takeDrafts<readonly DayRow['end_date'][]>(DAYS);
      for (const [place, day] of model.value.days.entries())
        if (days[place] && !model.value.schedule[day.endField!]) day.end_date = days[place];
    },
  );
  keepDraft(DAYS, () => (model.value ? [model.value.days.map(({ end_date }) => end_date)] : []));

  return reactive({
    ...editor,
    panel,
    copies,
    isNew: !found,
    model,
    /** Warns if another system already has a schedule with this number, or lacks what this one controls. */
    options: computed((): PanelOptions => {
      const schedule = editor.reading.value;
      const duplicateCheck = {
        concept,
        number: schedule?.number,
        tell: (existing: Item) => replacedText(concept, existing),
      };
      return { duplicateCheck, needs: schedule && edited.needs(schedule) };
    }),
    destroy: (own: (schedule: Item, turn: Turn) => Promise<void>): Promise<void> => {
      const job: CopyJob = `DELETE_${jobs}_V2`;
      return editor.remove((item) =>
        copies.deliver({
          list: concept,
          job,
          item,
          own: (turn) => own(item, turn),
          ordersFor: (to) => ordersByNumber(panel, concept, item, 'DELETE', to),
        }),
      );
    },
  });
}
export type ScheduleFrame = ReturnType<typeof useScheduleFrame>;
