/*
 * Turns the status that the watch in `screen` keeps into a notice for the user, and lets the user
 * stop the order. The getters read that status afresh, so a new answer changes the notice by
 * itself. Canceling records the stopped job, which then overrides what the status says.
 */
import { appProperties } from '@/common/config/app-properties';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { log } from '@/common/lib/log';
import { named } from '@/common/ui/failures';
import { reactive, ref } from 'vue';
import type { AutoProgWatch } from './auto-prog-status';

interface Notice {
  readonly text: string;
  readonly kind: 'busy' | 'positive' | 'warning';
  readonly canCancel?: true;
}
const NOTICES: Readonly<Record<string, Notice>> = {
  new: { text: 'Auto Programming Initiated', kind: 'busy' },
  scheduled: { text: 'Auto Programming Scheduled', kind: 'busy' },
  running: { text: 'Auto Programming In Progress', kind: 'busy', canCancel: true },
  retry: { text: 'Auto Programming Retrying', kind: 'busy', canCancel: true },
  complete: { text: 'Auto Programming Completed', kind: 'positive' },
  fail: { text: 'Auto Programming Failed', kind: 'warning' },
};
const COMPLETE_ON_SITE: Notice = { text: 'Auto Programming Complete', kind: 'positive' };
/**
 * A status without an entry, such as 'unknown', gives undefined, so there is no notice.
 */
export const noticeOf = (status: string): Notice | undefined =>
  status === 'complete' && appProperties.type === 'tradewell' ? COMPLETE_ON_SITE : NOTICES[status];
const CANCELED: Notice = { text: 'Auto Programming Canceled', kind: 'warning' };

export type AutoProgNotice = ReturnType<typeof useAutoProgNotice>;

/** The notice about a template that is being sent to the panel, with a function to stop it. */
export function useAutoProgNotice(screen: AutoProgWatch) {
  /** The job of the order that was stopped. Its notice is hidden, but not that of a new order. */
  const canceled = ref<number>();

  const notice = reactive({
    get autoProgrammingCanceled(): boolean {
      // With job 7 canceled, a status without a job id still counts as job 7 and stays canceled,
      // while a new order with job 8 shows its own notice.
      const { SchedulerJobGroupId = canceled.value } = screen.autoProgStatus;
      return !!canceled.value && SchedulerJobGroupId === canceled.value;
    },
    get autoProgNotice(): Notice | undefined {
      if (notice.autoProgrammingCanceled) return CANCELED;
      return noticeOf(screen.autoProgStatus.Status);
    },
    async abortAutoProgramming(): Promise<void> {
      // The id is taken before the request and returned after it, so the job recorded is the one
      // stopped, even if the status changes meanwhile.
      const abort = async (job = screen.autoProgStatus.SchedulerJobGroupId) => {
        if (!job) throw new Error('The order has no job to abort');
        await JobSchedulerService.abortJobGroup(job);
        return job;
      };
      canceled.value = await named('Error Canceling Auto Programming', abort());
      // Not awaited, as the watch settles only when the order ends, if at all. It rejects on any
      // end but 'complete'.
      screen.checkAutoProgStatus().catch(log.debug);
    },
  });
  return notice;
}
