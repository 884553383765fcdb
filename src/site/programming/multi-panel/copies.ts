import type { Id } from '@/common/api/odata';
import { LostOrder } from '@/common/jobs/place-order';
import type { CopyJob } from '@/common/programming/multi-panel/copy-jobs';
import { MultiPanelService, type OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import { useParams } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, shallowRef } from 'vue';
import { useProgrammingSession } from '../session/session';
import { noteOrdered } from './pending-jobs';

interface Change {
  /** To this panel alone, as without any list. */
  own: () => Promise<unknown>;
  job: CopyJob;
  /** Reads the item again before it goes to several systems, so a colleague's changes to it stay. */
  readAgain?: () => Promise<void>;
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
  const selected = shallowRef<readonly OfferedPanel[]>();
  /** The cloud copies nothing for a dealer to the systems of another. */
  const isOffered = !UserService.parentDealerOnChild();
  const systems = useReading('other systems', () => MultiPanelService[read](customer_id, panel_id), {
    failed: 'An error occurred while retrieving the multi-panel list.',
    isLater: !isOffered,
  });

  async function order({ job, readAgain, dataFor, number }: Change, to: readonly OfferedPanel[]): Promise<void> {
    await readAgain?.();
    const ordering = MultiPanelService.createMultiPanelJob(panel_id, job, to, dataFor && to.map(dataFor), number);
    try {
      await named('Error occurred when attempting to schedule the multi-panel action.', ordering);
    } catch (failure) {
      if (!(failure instanceof LostOrder)) throw failure;
      throw refusal('No answer came. The change may be on its way: look at the systems before you send it again.');
    }
    if (to.some(({ templateSystem }) => templateSystem)) noteOrdered(own, job);
    alerts.push({ type: 'success', text: `${what} changes have been queued up.` });
  }

  const isOwnAlone = () => isForOwn(systems.value, selected.value);

  return reactive({
    isOffered,
    systems,
    /** Where a change goes when that isn't this system alone. */
    several: computed(() => (isOwnAlone() ? [] : selected.value!)),
    /** Those that are ticked and shown, once the list has told. */
    selected,
    onlyOwn(): void {
      for (const panel of systems.value ?? []) panel.selected = panel.templateSystem === true;
    },
    /** Resolves when it is done, or the cloud has taken the order. */
    async deliver(change: Change): Promise<void> {
      if (isOwnAlone()) await change.own();
      else if (selected.value?.length) await order(change, selected.value);
      else throw refusal('Choose a system that this can be sent to.');
    },
  });
}
export type Copies = ReturnType<typeof useCopies>;
