import type { Form } from '@/common/forms/form';
import { log } from '@/common/lib/log';
import type { PanelFilter } from '@/common/programming/multi-panel/choices';
import type { CopyJob } from '@/common/programming/multi-panel/copy-jobs';
import type { OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import type { ScheduleConcept } from '@/common/programming/schedules/days';
import type { ScheduleModel } from '@/common/programming/schedules/models';
import { scheduleUtilService } from '@/common/programming/schedules/schedule-util';
import type { Item } from '@/common/programming/types';
import { useStates } from '@/common/router/use-states';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { getCurrentScope, onScopeDispose, reactive, ref, shallowRef } from 'vue';
import { useCopies } from '../multi-panel/copies';
import { useProgrammingSession } from '../session/session';

export type ScheduleList = 'app.panel_programming.schedules_zq' | 'app.panel_programming.schedules_list_zn';

/** The firmware that a system must have for the open schedule: times that follow the sun need a newer one. */
export function firmwareFilter(least?: string): PanelFilter {
  const { anyBeginCheck, anyEndCheck } = scheduleUtilService.twilightData;
  return {
    field: 'ITEM.software_version',
    operator: '>=',
    value: least ?? (anyBeginCheck || anyEndCheck ? '171' : '100'),
    action: 'disable',
    displayTemplate: 'Panel system version is less than {{ multiPanelFilterData.value }}.',
  };
}

interface Edited {
  readonly concept: ScheduleConcept;
  readonly list: ScheduleList;
  readonly model: (schedule: Item) => ScheduleModel;
  readonly mayEdit: () => boolean;
  /** The schedule in the address. */
  readonly found?: Item;
  /** Why there is nothing to edit, unless it was found; without it a new one begins. */
  readonly missing?: string;
  readonly begun?: (schedule: Item) => void;
}
interface Sent {
  readonly jobs: 'ZQ_SCHEDULE' | 'ARM_SCHEDULE' | 'OUT_SCHEDULE' | 'FAV_SCHEDULE';
  readonly dataFor: (panel: OfferedPanel) => object;
  /** What is told when this panel doesn't take it. */
  readonly failed: string;
}

/**
 * An editor of one schedule, of either family. It is edited in the session's panel, leaves with the editor unless sent,
 * and goes to this panel or to several.
 */
export function useScheduleFrame(form: Form, what: string, edited: Edited) {
  const { concept, list, found, missing, mayEdit } = edited;
  const { panel } = useProgrammingSession();
  const states = useStates();
  const scope = getCurrentScope()!;
  const copies = useCopies(what);
  const model = shallowRef<ScheduleModel>();
  const hasFailed = ref(false);
  const schedule = () => model.value!.schedule as Item;

  keepUnsaved(form, () => `${concept} ${found?.number ?? 'new'}`);
  onScopeDispose(() => panel.cancelEdit(concept));

  function show(item: Item): void {
    const shown = edited.model(item);
    scheduleUtilService.initTwilightData(shown);
    model.value = shown;
    form.isReadonly = !mayEdit();
  }
  function refuse(text: string): void {
    alerts.push({ type: 'error', text });
    void states.go(list, {}, { replace: true });
  }

  async function begin(): Promise<void> {
    hasFailed.value = false;
    try {
      const item = await panel.newItem(concept);
      if (!scope.active) return await panel.deleteItem(concept, item, false);
      edited.begun?.(item);
      show(item);
    } catch (failure) {
      log.debug('The panel has told it', failure);
      hasFailed.value = true;
    }
  }

  if (found) show(found);
  else if (missing) refuse(missing);
  else if (mayEdit()) void begin();
  else refuse('You may not add schedules');

  function close(): Promise<void> {
    form.pristine();
    panel.cancelEdit(concept);
    return states.closeTo(list);
  }
  function isRight(): boolean {
    form.dropRefusals();
    return form.check();
  }

  async function sendOwn(failed: string): Promise<boolean> {
    const { number } = schedule();
    try {
      await panel.sendProgramming(concept, false, false, number);
    } catch (json) {
      alerts.push({ type: 'error', text: failed, json });
      return false;
    }
    alerts.push({ type: 'success', text: 'Schedule saved.' });
    return !panel.isDirty(concept, 'number', number); // what was typed since is not there yet
  }
  async function deliver(change: Parameters<typeof copies.deliver>[0]): Promise<void> {
    if ((await copies.deliver(change)) && scope.active) await close();
  }

  return reactive({
    panel,
    model,
    copies,
    hasFailed,
    begin,
    cancel: close,
    isRight,
    async send({ jobs, dataFor, failed }: Sent): Promise<void> {
      const { isNew, number } = schedule();
      const job: CopyJob = `${isNew ? 'ADD' : 'UPDATE'}_${jobs}_V2`;
      await deliver({ own: () => sendOwn(failed), job, dataFor, number: isNew ? undefined : number });
    },
    async destroy(jobs: Sent['jobs'], own: () => Promise<boolean>): Promise<void> {
      await deliver({ own, job: `DELETE_${jobs}_V2`, number: schedule().number });
    },
    /** Into the cloud's copy, for a panel that is offline. True when all has arrived and the user is still here. */
    async save(): Promise<boolean> {
      if (!isRight()) return false;
      const { number } = schedule();
      try {
        await panel.saveProgramming();
      } catch (failure) {
        log.debug('The panel has told it', failure);
        return false;
      }
      if (!scope.active || panel.isDirty(concept, 'number', number)) return false;
      form.pristine();
      return true;
    },
  });
}
export type ScheduleFrame = ReturnType<typeof useScheduleFrame>;
