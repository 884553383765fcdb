import type { GroupJob } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { refusal } from '@/common/ui/failures';
import type { Item } from '../types';
import { type CopyJob, jobsLike } from './copy-jobs';
import { MultiPanelService } from './multi-panel-service';

/** The item that a job writes. The number is missing if the panel itself is to choose it. */
export function itemOfJob({ RemoteJson, SelectedItem }: GroupJob): Item {
  const item: Item = RemoteJson ? Object.values(JSON.parse(RemoteJson) as Record<string, Item>)[0] : {};
  return { ...item, number: item.number ?? SelectedItem };
}

/** Refuses to change an item that a running job is about to write, because the job would replace the change. */
export async function mustNotBePending(panelId: Id, job: CopyJob, number?: Id): Promise<void> {
  const reading = MultiPanelService.getActiveJobsForPanelConcept(panelId, jobsLike(job));
  const active = await reading.catch((failure) => {
    log.debug('The jobs of this panel could not be read', failure);
    return [];
  });
  if (!active.some((one) => sameId(itemOfJob(one).number, number))) return;
  throw refusal(
    'Another change of this is still on its way to the system, and would replace yours. Try again when it has arrived.',
  );
}
