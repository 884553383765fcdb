import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import type { CopyJob } from '@/common/programming/multi-panel/copy-jobs';
import { MultiPanelService, type OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import { useParams } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { getCurrentScope, reactive, ref, shallowRef } from 'vue';
import { useProgrammingSession } from '../session/session';
import { noteOrdered } from './pending-jobs';

interface Change {
  /** To this panel alone, as without any list. True when that is done. */
  own: () => Promise<boolean>;
  job: CopyJob;
  /** What each system gets. */
  dataFor?: (panel: OfferedPanel) => object;
  /** Of the item that is changed or deleted. */
  number?: Id;
}

/** To this panel alone, while nothing else can be chosen or is. One other system without this one is a choice, too. */
export const isForOwn = (panels: readonly OfferedPanel[] = [], selected?: readonly OfferedPanel[]): boolean =>
  !panels.length || !selected || (selected.length === 1 && selected[0].templateSystem === true);

/**
 * Where a change made on this panel's screen goes: to this panel at once, or to the systems that were chosen, by jobs.
 * `read` is the way in which the systems are read; `what` changes, as in "User Code changes have been queued up."
 */
export function useCopies(what: string, read: 'getPanels' | 'getPanelsWithOdata' = 'getPanels') {
  const { customer_id, panel_id } = useParams();
  const { panel: own } = useProgrammingSession();
  const scope = getCurrentScope()!;
  const panels = shallowRef<OfferedPanel[]>();
  const selected = shallowRef<readonly OfferedPanel[]>();
  const [isBusy, hasFailed] = [ref(false), ref(false)];
  /** The cloud copies nothing for a dealer to the systems of another. */
  const isOffered = !UserService.parentDealerOnChild();

  async function load(): Promise<void> {
    [isBusy.value, hasFailed.value] = [true, false];
    try {
      const found = await MultiPanelService[read](customer_id, panel_id);
      panels.value = found;
    } catch (json) {
      hasFailed.value = true;
      if (scope.active)
        alerts.push({ type: 'error', text: 'An error occurred while retrieving the multi-panel list.', json });
    } finally {
      isBusy.value = false;
    }
  }
  if (isOffered) void load();

  async function order({ job, dataFor, number }: Change, to: readonly OfferedPanel[]): Promise<boolean> {
    try {
      await MultiPanelService.createMultiPanelJob(job, to, dataFor && to.map(dataFor), number);
    } catch (json) {
      log.debug('Nothing was ordered, as far as is known', job);
      const isUnknown = hasStatus(json, -1);
      const text = isUnknown
        ? 'No answer came. The change may be on its way: look at the systems before you send it again.'
        : 'Error occurred when attempting to schedule the multi-panel action.';
      alerts.push({ type: 'error', text, json: isUnknown ? undefined : json });
      return false;
    }
    if (to.some(({ templateSystem }) => templateSystem)) noteOrdered(own, job);
    alerts.push({ type: 'success', text: `${what} changes have been queued up.` });
    return true;
  }

  return reactive({
    isOffered,
    panels,
    isBusy,
    hasFailed,
    load,
    /** Those that are ticked and shown, once the list has told. */
    selected,
    onlyOwn(): void {
      for (const panel of panels.value ?? []) panel.selected = panel.templateSystem === true;
    },
    /** True when it is done, or the cloud has taken the order. */
    async deliver(change: Change): Promise<boolean> {
      if (isForOwn(panels.value, selected.value)) return change.own();
      if (selected.value?.length) return order(change, selected.value);
      alerts.push({ type: 'error', text: 'Choose a system that this can be sent to.' });
      return false;
    },
  });
}
export type Copies = ReturnType<typeof useCopies>;
