import type { Id } from '@/common/api/odata';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { LostOrder } from '@/common/jobs/place-order';
import { type CopyJob, type Verb, withVerb } from '@/common/programming/multi-panel/copy-jobs';
import { MultiPanelService, type OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import { callsOf, turnOf, awaitEarlier } from '@/common/programming/multi-panel/pending-jobs';
import { findItem } from '@/common/programming/compare';
import { itemsOf } from '@/common/programming/concepts';
import { noteSent } from '@/common/programming/identity/whereabouts';
import { type Earlier, type Turn, turnAfter, turnAt, whileChanging, wholeAt } from '@/common/programming/sending/turns';
import { nameOf } from '@/common/programming/item-keys';
import type { Item } from '@/common/programming/types';
import { useParams } from '@/common/router/router';
import { orTellLater } from '@/common/session/cut-off';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, shallowRef } from 'vue';
import { useProgrammingSession } from '../session/session';
import { noteOrdered } from './pending-jobs';

/** What one system gets. The same item can have another number there. */
export interface Order {
  readonly panel: OfferedPanel;
  readonly verb: Verb;
  readonly number?: Id;
  readonly data?: object;
}

export interface Change {
  readonly list: ConceptKey;
  /** What the change does on this panel. */
  readonly job: CopyJob;
  /** The item as messages name it, and its number here. */
  readonly item: Item;
  /** What it was called before. An older order may still bring it under that name. */
  readonly former?: Item;
  /** What must have arrived first. It was pressed before. */
  readonly before?: Promise<unknown>;
  /** Changes this panel alone, as if no other systems were offered. */
  readonly own: (turn: Turn) => Promise<void>;
  /**
   * What each of the chosen systems gets. Reads their lists anew, as they may have been read long ago, and asks about
   * what the user can't have meant. Systems for which there is nothing to do are left out. With `hasWaited`, an earlier
   * order of the same user has just arrived: what that has changed there is no news.
   */
  readonly ordersFor: (to: readonly OfferedPanel[], hasWaited: boolean) => Promise<readonly Order[]>;
}

const isOwn = ({ templateSystem }: OfferedPanel) => templateSystem === true;
/** Whether only this panel gets the change: no others are offered or ticked. A single other system needs a job. */
export const isOnlyThisPanel = (panels: readonly OfferedPanel[] = [], selected?: readonly OfferedPanel[]): boolean =>
  !panels.length || !selected || (selected.length === 1 && isOwn(selected[0]));

const systemsOf = (orders: readonly Order[]) => orders.map(({ panel }) => panel.name).join(', ');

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

  /** A colleague may have moved a system to another customer since it was ticked. */
  async function mustBelongToCustomer(to: readonly OfferedPanel[]): Promise<void> {
    const reading = MultiPanelService.getPanels(customer_id);
    const now = await named('An error occurred while retrieving the multi-panel list.', reading);
    const others = to.filter(({ id }) => !now.some((one) => one.id === id)).map(({ name }) => name);
    if (!others.length) return;
    for (const panel of to) if (others.includes(panel.name)) panel.selected = false; // the others stay ticked
    throw refusal(`These systems no longer belong to this customer, so nothing was sent: ${others.join(', ')}.`);
  }

  /** One group has jobs of one type. */
  async function order({ list, job, item }: Change, orders: readonly Order[]): Promise<void> {
    /** What comes back from there with this is no news from a colleague. */
    function noteCopied({ panel, number, data }: Order): void {
      const known = findItem(itemsOf(isOwn(panel) ? own : panel, list), 'number', number);
      if (number && data) noteSent(panel, list, { ...known, ...(Object.values(data)[0] as Item), number });
    }
    const verbs = [...new Set(orders.map(({ verb }) => verb))];
    const done: Order[] = [];
    for (const verb of verbs) {
      const some = orders.filter((one) => one.verb === verb);
      const ordering = MultiPanelService.createMultiPanelJob(
        panel_id,
        withVerb(job, verb),
        some.map(({ panel }) => panel),
        some.map(({ data }) => data!),
        some.map(({ number }) => number!),
        [item.number, item.name].filter(Boolean).join(' '),
      );
      try {
        await named('Error occurred when attempting to schedule the multi-panel action.', ordering);
      } catch (failure) {
        if (done.length)
          throw refusal(`The change is on its way to ${systemsOf(done)}, but was not ordered for ${systemsOf(some)}.`);
        if (!(failure instanceof LostOrder)) throw failure;
        throw refusal('No answer came. The change may be on its way: look at the systems before you send it again.');
      }
      for (const one of some) noteCopied(one);
      if (some.some(({ panel }) => isOwn(panel))) noteOrdered(own, withVerb(job, verb));
      done.push(...some);
    }
    alerts.push({ type: 'success', text: `${what} changes have been queued up.` });
  }

  const isOwnAlone = () => isOnlyThisPanel(systems.value, selected.value);

  /** All that the user calls the item. */
  const namesOf = ({ list, item, former }: Change) => [...callsOf(own, list, item), ...(former ? [former] : [])];

  /** Sends it to the chosen systems. */
  async function deliverToSeveral(change: Change, earlier: Earlier): Promise<void> {
    const { job, item, before } = change;
    const isSignedIn = UserService.holdSession();
    const chosen = selected.value!;
    const arriving = (orders: readonly Order[] = []) =>
      chosen.map((panel) => {
        const number = orders.find((one) => one.panel === panel)?.number ?? (isOwn(panel) ? item.number : undefined);
        return { ...panel, items: namesOf(change).map((one) => ({ ...one, number })) };
      });
    /** Whether an earlier order had to be awaited. The order needs the types of its jobs, which are read only once. */
    async function hasWaited(pressed: Earlier, orders?: readonly Order[]): Promise<boolean> {
      const [isNews] = await Promise.all([
        awaitEarlier(() => arriving(orders), job, pressed),
        mustBelongToCustomer(chosen),
        JobSchedulerService.getJobTypes(),
        JobSchedulerService.getJobGroupTypes(),
      ]);
      return isNews;
    }
    let isNews = await hasWaited(earlier);
    let orders: readonly Order[];
    do {
      orders = await change.ordersFor(selected.value!, isNews); // may leave out some
      if (!orders.length)
        throw refusal('Nothing changes on the chosen systems, as only what you edit here goes there.');
      isNews = await hasWaited([], orders); // questions may have been open for long
    } while (isNews);
    await before;
    if (!isSignedIn()) throw 'STALE_STATE_CALL'; // the next user must not send it
    const [{ verb }] = orders;
    const isHere = orders.every(({ panel }) => isOwn(panel)) && withVerb(job, verb) === job;
    await (isHere ? change.own(turnAt(panel_id, [change.list])) : order(change, orders));
  }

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
      const { list, job, item, before } = change;
      if (isOwnAlone()) return change.own(turnAfter(before, turnOf(own, list, item)));
      before?.catch(() => {}); // thrown when its time has come
      const names = namesOf(change);
      // People have another number on each system.
      const elsewhere = list === 'user_codes' ? names.map(({ name }) => ({ name })) : names;
      const places = selected.value!.map((panel) => ({
        panelId: panel.id,
        lists: [list],
        items: isOwn(panel) ? names : elsewhere,
        isNew: item.isNew,
        isCopied: true,
      }));
      const wholes = places.flatMap(({ panelId }) => wholeAt(panelId)); // a restore would undo it
      const delivering = () => whileChanging(places, (earlier) => deliverToSeveral(change, [...earlier, ...wholes]));
      const text = `${nameOf(list, item)} may still be on ${selected.value!.map(({ name }) => name).join(', ')}`;
      await (job === withVerb(job, 'DELETE') ? orTellLater(text, delivering) : delivering());
    },
  });
}
export type Copies = ReturnType<typeof useCopies>;
