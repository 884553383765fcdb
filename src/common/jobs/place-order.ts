import { HttpFailure, isUnanswered } from '@/common/api/http';
import {
  type GroupJob,
  type GroupJobBody,
  type JobGroupBody,
  type JobGroupWithJobs,
  SchedulerJobGroup,
  SchedulerJobGroupOdata,
} from '@/common/api/jobs';
import { idText } from '@/common/api/odata';
import { isEmptyAnswer } from '@/common/api/resource';
import { log } from '@/common/lib/log';
import { service } from '@/common/lib/service';
import { wait } from '@/common/lib/wait';
import { UserService } from '@/common/session/user-service';

/** Milliseconds that the clocks of the cloud and of this device may differ. */
const SKEW = 600_000;
/** Milliseconds before each look: the cloud may still be at it, or the network away. */
const PAUSES = [0, 2000, 5000, 10_000];

/** Nobody knows whether the cloud has taken the order. What fails before it is sent leaves no such doubt. */
export class LostOrder extends HttpFailure {}

/** The groups whose answer came: none of them is the one that is looked for. */
class AnsweredOrders {
  groups: readonly number[] = [];
  signedOut(): void {
    this.groups = [];
  }
}
const answered = service(AnsweredOrders);

/** The cloud keeps secrets to itself. */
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

/** What the cloud made of an order since then, if it has it. */
async function find(order: JobGroupBody, since: number): Promise<JobGroupWithJobs | undefined> {
  const { SchedulerJobGroupTypeId, PanelId, DealerId, Email, GroupData, SchedulerJobs } = order;
  const conditions = Object.entries({ SchedulerJobGroupTypeId, PanelId, DealerId }).flatMap(([field, id]) =>
    id ? [`${field} eq ${idText(id)}`] : [],
  );
  const newest = await SchedulerJobGroupOdata.get({ $filter: conditions.join(' and '), $orderby: 'Id desc' });
  for (const group of newest.value) {
    const isNew = Date.parse(group.CreatedAt) > since && !answered.groups.includes(group.Id);
    if (!isNew || group.Email !== Email || (group.GroupData ?? '') !== (GroupData ?? '')) continue;
    const found = await SchedulerJobGroup.get({ id: idText(group.Id) });
    const { SchedulerJobs: jobs } = found;
    if (jobs.length === SchedulerJobs.length && jobs.every((job, place) => isOrdered(job, SchedulerJobs[place])))
      return found;
  }
  return undefined;
}

/** Resolves when the cloud has taken the order. If its answer is lost, the cloud is asked whether it has. */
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
  answered.groups = [...answered.groups, group.Id];
  return group;
}
