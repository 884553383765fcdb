import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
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

const would = (where: string) =>
  refusal(
    `Another change of this is still on its way to ${where}, and would replace yours. Try again when it has arrived.`,
  );

/** Refuses to change an item that a running job is about to write, because the job would replace the change. */
export async function mustNotBePending(panelId: Id, job: CopyJob, number?: Id): Promise<void> {
  if (await isPending(panelId, job, [{ number }])) throw would('the system');
}

/** The same for several systems, which it names. */
export async function mustNotBePendingOn(
  systems: readonly { readonly id: Id; readonly name: string; readonly items: readonly Item[] }[],
  job: CopyJob,
): Promise<void> {
  const found = await Promise.all(systems.map(({ id, items }) => isPending(id, job, items)));
  const names = systems.filter((_, place) => found[place]).map(({ name }) => name);
  if (names.length) throw would(names.join(', '));
}
