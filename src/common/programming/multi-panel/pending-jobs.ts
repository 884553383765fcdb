import type { Id } from '@/common/api/odata';
import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { wait } from '@/common/lib/wait';
import { alerts } from '@/common/ui/alerts';
import { refusal } from '@/common/ui/failures';
import { isSame } from '../identity/whereabouts';
import { nameIn } from '../item-keys';
import type { Item } from '../types';
import { type CopyJob, itemOfJob, jobsLike } from './copy-jobs';
import { MultiPanelService } from './multi-panel-service';

/** Whether a running job is about to write one of these on a panel. A new item has no number until then. */
async function isPending(panelId: Id, job: CopyJob, items: readonly Item[]): Promise<boolean> {
  const reading = MultiPanelService.getActiveJobsForPanelConcept(panelId, jobsLike(job));
  const active = await reading.catch((failure) => {
    log.debug('The jobs of this panel could not be read', failure);
    return [];
  });
  const isIt = (one: Item, item: Item) =>
    one.number && item.number ? sameId(one.number, item.number) : nameIn(item) !== '' && isSame(one, item);
  return active.map(itemOfJob).some((one) => items.some((item) => isIt(one, item)));
}

type Systems = readonly { readonly id: Id; readonly name: string; readonly items: readonly Item[] }[];
async function pendingOn(systems: Systems, job: CopyJob): Promise<string> {
  const found = await Promise.all(systems.map(({ id, items }) => isPending(id, job, items)));
  return systems.flatMap(({ name }, place) => (found[place] ? name : [])).join(', ');
}

const PATIENCE = 60_000;
/**
 * Waits for such jobs on several systems, as whoever corrects a mistake at once wants nothing else. Refuses if they take
 * too long. Resolves with whether there were any.
 */
export async function untilArrived(systems: Systems, job: CopyJob): Promise<boolean> {
  const end = Date.now() + PATIENCE;
  let names = await pendingOn(systems, job);
  if (!names) return false;
  async function follow(): Promise<void> {
    while (names && Date.now() < end) {
      await wait(PROPS.multiPanelWatcherInterval);
      names = await pendingOn(systems, job);
    }
  }
  const text = `An earlier change of this is still on its way to ${names}. Yours follows when it has arrived.`;
  const until = follow();
  alerts.push({ type: 'info', text, stays: true, until });
  await until;
  if (names)
    throw refusal(
      `Another change of this is still on its way to ${names}, and would replace yours. Try again when it has arrived.`,
    );
  return true;
}
/** The same for one item of one panel. */
export const untilWritten = (id: Id, job: CopyJob, number?: Id): Promise<boolean> =>
  untilArrived([{ id, name: 'the system', items: [{ number }] }], job);
