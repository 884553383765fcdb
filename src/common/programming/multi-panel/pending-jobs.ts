import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { refusal } from '@/common/ui/failures';
import { type CopyJob, itemOfJob, jobsLike } from './copy-jobs';
import { MultiPanelService } from './multi-panel-service';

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
