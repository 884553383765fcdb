import type { Id } from '@/common/api/odata';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { LostOrder } from '@/common/jobs/place-order';
import { isMissing } from '@/common/lib/model';
import { askForHolders } from '@/common/programming/identity/holders';
import type { CopyJob } from '@/common/programming/multi-panel/copy-jobs';
import { MultiPanelService, type OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import { mustNotBePending } from '@/common/programming/multi-panel/pending-jobs';
import type { Item } from '@/common/programming/types';
import { useParams } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, shallowRef } from 'vue';
import { useProgrammingSession } from '../session/session';
import { noteOrdered } from './pending-jobs';
import { askForOthers, whereFree } from './same-number';

interface Change {
  /** Called before anything else is sent. */
  before?: () => Promise<unknown>;
  /** Changes this panel alone, as if no other systems were offered. */
  own: () => Promise<unknown>;
  job: CopyJob;
  /** Called before the item goes to several systems. Reads it again, so that a colleague's changes to it stay. */
  readAgain?: () => Promise<void>;
  /** The data for each of the systems. */
  dataFor?: (panel: OfferedPanel) => object;
  /** The number of the item. */
  number?: Id;
  /**
   * Asks by name before something else with that number is replaced or deleted on other systems, or a new item is not
   * added there.
   */
  concept?: ConceptKey;
  item?: Item;
}

const isOwn = ({ templateSystem }: OfferedPanel) => templateSystem === true;
/** Whether only this panel gets the change: no others are offered or ticked. A single other system needs a job. */
export const isOnlyThisPanel = (panels: readonly OfferedPanel[] = [], selected?: readonly OfferedPanel[]): boolean =>
  !panels.length || !selected || (selected.length === 1 && isOwn(selected[0]));

/**
 * Decides where a change goes: to this panel at once, or to the systems that the user has chosen, by jobs. `read` names
 * the call that lists the systems. `what` is used in messages, like "User Code changes have been queued up."
 */
export function useCopies(what: string, read: 'getPanels' | 'getPanelsWithOdata' = 'getPanels') {
  const { customer_id, panel_id } = useParams();
  const { panel: own } = useProgrammingSession();
  const selected = shallowRef<readonly OfferedPanel[]>();
  /** A parent dealer can't do this at a child dealer, as the cloud copies nothing to the systems of another dealer. */
  const isOffered = !UserService.parentDealerOnChild();
  const systems = useReading('other systems', () => MultiPanelService[read](customer_id, panel_id), {
    failed: 'An error occurred while retrieving the multi-panel list.',
    isLater: !isOffered,
  });

  /** Asks about systems where something else has the number. Returns those that get the change. */
  async function agreeOn({ job, concept, number }: Change, to: readonly OfferedPanel[]) {
    if (!concept || isMissing(number)) return to;
    if (job.startsWith('ADD')) return whereFree(concept, number, to);
    await askForOthers(own, concept, number, to, job.startsWith('DELETE') ? 'Delete' : 'Replace');
    return to;
  }

  async function order({ job, readAgain, dataFor, number }: Change, to: readonly OfferedPanel[]): Promise<void> {
    await readAgain?.();
    const ordering = MultiPanelService.createMultiPanelJob(panel_id, job, to, dataFor && to.map(dataFor), number);
    try {
      await named('Error occurred when attempting to schedule the multi-panel action.', ordering);
    } catch (failure) {
      if (!(failure instanceof LostOrder)) throw failure;
      throw refusal('No answer came. The change may be on its way: look at the systems before you send it again.');
    }
    if (to.some(isOwn)) noteOrdered(own, job);
    alerts.push({ type: 'success', text: `${what} changes have been queued up.` });
  }

  const isOwnAlone = () => isOnlyThisPanel(systems.value, selected.value);

  return reactive({
    isOffered,
    systems,
    /** The systems that get the change. Empty if this is the only one. */
    several: computed(() => (isOwnAlone() ? [] : selected.value!)),
    /** The systems that are ticked and shown. Undefined until the list of systems is there. */
    selected,
    onlyOwn(): void {
      for (const panel of systems.value ?? []) panel.selected = panel.templateSystem === true;
    },
    /** Resolves when this panel has the change, or when the cloud has accepted the order for several. */
    async deliver(change: Change): Promise<void> {
      const chosen = isOwnAlone() ? undefined : selected.value!;
      if (!chosen || chosen.some(isOwn)) await mustNotBePending(panel_id, change.job, change.number);
      const to = chosen && (await agreeOn(change, chosen));
      if (to?.length === 0) throw refusal('Choose a system that this can be sent to.');
      await change.before?.();
      if (!to || to.every(isOwn)) {
        await change.own();
        return;
      }
      const { concept, item } = change;
      if (concept && item?.isNew && to.some(isOwn)) await askForHolders(own, concept, [item]);
      await order(change, to);
    },
  });
}
export type Copies = ReturnType<typeof useCopies>;
