import { HttpFailure, isUnanswered } from '@/common/api/http';
import {
  type GroupJob,
  type GroupJobBody,
  type JobGroup,
  type JobGroupBody,
  type JobGroupWithJobs,
  SchedulerJobGroup,
  SchedulerJobGroupOdata,
} from '@/common/api/jobs';
import { idText } from '@/common/api/odata';
import { isEmptyAnswer } from '@/common/api/resource';
import { log } from '@/common/lib/log';
import { wait } from '@/common/lib/wait';
import { ownList } from '@/common/session/own-list';
import { UserService } from '@/common/session/user-service';

/** The possible difference between the clocks of the cloud and of this device, in milliseconds. */
const SKEW = 600_000;
/** The pause before each check, in milliseconds. The cloud may still be working, or the network may be down. */
const PAUSES = [0, 2000, 5000, 10_000];

/** It is unknown whether the cloud has accepted the order. Not used for failures before the order was sent. */
export class LostOrder extends HttpFailure {}

/** Older groups can't be taken for a lost order, as that is looked for at once. */
const REMEMBERED = 50;
/** The groups whose answers have arrived, also before a reload. A lost order can't be one of these. */
const answered = () => ownList<string>('answeredOrders', (key) => key);
const keyOf = ({ Id, CreatedAt }: Pick<JobGroup, 'Id' | 'CreatedAt'>) => `${Id} ${CreatedAt}`;
function noteAnswered(group: JobGroup): void {
  const list = answered();
  list.add(keyOf(group));
  for (const old of list.all().slice(0, -REMEMBERED)) list.drop(old);
}

/** Compares an order with a group in the cloud. Secrets are missing there. */
const isPartOf = (shown: unknown, sent: unknown): boolean =>
  typeof shown === 'object' && shown !== null
    ? Object.entries(shown).every(([key, value]) => isPartOf(value, (sent as Record<string, unknown> | null)?.[key]))
    : shown === sent;
const isLike = (shown: string | undefined, sent: string | undefined) =>
  (shown ?? '') === (sent ?? '') || isPartOf(JSON.parse(shown ?? 'null'), JSON.parse(sent ?? 'null'));
const isOrdered = (job: GroupJob, ordered: GroupJobBody) =>
  job.SchedulerJobTypeId === ordered.SchedulerJobTypeId &&
  (job.PanelId ?? null) === (ordered.PanelId ?? null) &&
  String(job.SelectedItem ?? '') === String(ordered.SelectedItem ?? '') &&
  isLike(job.RemoteJson, ordered.RemoteJson);

/** Finds the group that the cloud has created from an order since that time. */
async function find(order: JobGroupBody, since: number): Promise<JobGroupWithJobs | undefined> {
  const { SchedulerJobGroupTypeId, PanelId, DealerId, Email, GroupData, SchedulerJobs } = order;
  const conditions = Object.entries({ SchedulerJobGroupTypeId, PanelId, DealerId }).flatMap(([field, id]) =>
    id ? [`${field} eq ${idText(id)}`] : [],
  );
  const newest = await SchedulerJobGroupOdata.get({ $filter: conditions.join(' and '), $orderby: 'Id desc' });
  const known = answered().all();
  for (const group of newest.value) {
    const isNew = Date.parse(group.CreatedAt) > since && !known.includes(keyOf(group));
    if (!isNew || group.Email !== Email || (group.GroupData ?? '') !== (GroupData ?? '')) continue;
    const found = await SchedulerJobGroup.get({ id: idText(group.Id) });
    const { SchedulerJobs: jobs } = found;
    if (jobs.length === SchedulerJobs.length && jobs.every((job, place) => isOrdered(job, SchedulerJobs[place])))
      return found;
  }
  return undefined;
}

/** Resolves when the cloud has accepted the order. If the answer gets lost, checks whether it has. */
export async function placeOrder(order: JobGroupBody): Promise<JobGroupWithJobs> {
  const since = Date.now() - SKEW;
  const isStillIn = UserService.holdSession();
  const place = async () => {
    try {
      const group = await SchedulerJobGroup.save(order);
      if (isEmptyAnswer(group)) throw new HttpFailure(-1);
      return group;
    } catch (failure) {
      if (!isUnanswered(failure)) throw failure;
      for (const pause of PAUSES) {
        await wait(pause);
        if (!isStillIn()) break;
        const found = await find(order, since).catch(log.debug);
        if (found) return found;
      }
      throw new LostOrder((failure as HttpFailure).status, 'No answer came, so it may be on its way');
    }
  };
  const group = await place();
  noteAnswered(group);
  return group;
}
