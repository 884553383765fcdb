import { PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import type { Form } from '@/common/forms/form';
import type { PanelFilter, PanelOptions } from '@/common/programming/multi-panel/choices';
import type { CopyJob } from '@/common/programming/multi-panel/copy-jobs';
import type { OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import type { ScheduleConcept } from '@/common/programming/schedules/days';
import type { ScheduleModel } from '@/common/programming/schedules/models';
import { scheduleUtilService } from '@/common/programming/schedules/schedule-util';
import { weekTold } from '@/common/programming/schedules/told';
import type { Item } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';
import { computed, reactive } from 'vue';
import { useCopies } from '../multi-panel/copies';
import { useItemEditor } from '../session/item-editor';
import { useProgrammingSession } from '../session/session';

export type ScheduleList = 'app.panel_programming.schedules_zq' | 'app.panel_programming.schedules_list_zn';

/** The firmware that a system must have for the open schedule: times that follow the sun need a newer one. */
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

/** One without times is no loss. */
function replacedTold(concept: ScheduleConcept, held: Item): string {
  const about = (held.name as string | undefined) ?? weekTold(held, concept);
  return about && `${PANEL_CONCEPTS[concept].single_name} ${held.number} already exists: ${about}`;
}

type Editing = Parameters<typeof useItemEditor>[1];
interface Edited extends Pick<Editing, 'found' | 'missing' | 'mayEdit' | 'failed' | 'address'> {
  /** "ZQ Schedule" */
  readonly copied: string;
  readonly concept: ScheduleConcept;
  readonly list: ScheduleList;
  readonly jobs: 'ZQ_SCHEDULE' | 'ARM_SCHEDULE' | 'OUT_SCHEDULE' | 'FAV_SCHEDULE';
  readonly model: (schedule: Item) => ScheduleModel;
  readonly dataFor: (model: ScheduleModel, panel: OfferedPanel) => object;
  /** Sent before the schedule itself. */
  readonly before?: () => Promise<unknown>;
}

/** An editor of one schedule, of either family. It goes to this panel or to several. */
export function useScheduleFrame(form: Form, edited: Edited) {
  const { concept, jobs, found } = edited;
  const { panel } = useProgrammingSession();
  const copies = useCopies(edited.copied);

  async function sendOwn(number: Item['number']): Promise<void> {
    await panel.sendProgramming(concept, false, false, number);
    alerts.push({ type: 'success', text: 'Schedule saved.' });
  }
  const editor = useItemEditor<ScheduleModel>(form, {
    ...edited,
    what: 'schedule',
    open(schedule) {
      const model = edited.model(schedule);
      scheduleUtilService.initTwilightData(model);
      return model;
    },
    notBegun: 'Error occurred when creating a new schedule.',
    async send(schedule) {
      const { number } = schedule;
      await edited.before?.();
      await copies.deliver({
        own: () => sendOwn(number),
        job: `${found ? 'UPDATE' : 'ADD'}_${jobs}_V2`,
        readAgain: () => panel.readBeforeCopy(concept, schedule),
        dataFor: (one) => edited.dataFor(editor.reading.value!, one),
        number: found && number,
      });
    },
  });

  return reactive({
    ...editor,
    panel,
    copies,
    isNew: !found,
    model: computed(() => editor.reading.value),
    /** Other systems may have another schedule with its number. */
    options: computed((): PanelOptions => {
      const { number } = (editor.reading.value?.schedule ?? {}) as Item;
      return { duplicateCheck: { concept, number, tell: (held) => replacedTold(concept, held) } };
    }),
    destroy: (own: (schedule: Item) => Promise<unknown>): Promise<void> => {
      const job: CopyJob = `DELETE_${jobs}_V2`;
      return editor.remove((one) => copies.deliver({ own: () => own(one), job, number: one.number }));
    },
  });
}
export type ScheduleFrame = ReturnType<typeof useScheduleFrame>;
