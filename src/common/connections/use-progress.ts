import { hasStatus } from '@/common/api/http';
import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { useTimeoutPoll } from '@vueuse/core';
import { computed, reactive, ref } from 'vue';
import { endOf, headingOf, stepsOf } from './progress';
import type { ConnectionJob, ConnectionKind } from './connection-kind';

/** Moved to another dealer, or no signal: the job itself goes on. */
const MAY_COME_BACK = [403, -1];

/** Follows a connection job as long as its dialog is open. */
export function useProgress({ job, kind }: { job: ConnectionJob; kind: ConnectionKind }) {
  const isLost = ref(false);
  const answer = ref('');
  const end = computed(() => endOf(job.status));

  const poll = useTimeoutPoll(
    async () => {
      try {
        job.status = (await kind.read(job.key)) ?? {};
        isLost.value = false;
      } catch (failure) {
        log.error(`Unable to get ${kind.name} job from server. Error`, failure);
        isLost.value = true;
        if (!hasStatus(failure, ...MAY_COME_BACK)) job.status = { ...job.status, JobStatus: 'error' };
      }
      if (end.value) poll.pause();
    },
    PROPS.initialConnectionWatcherInterval,
    { immediateCallback: true },
  );

  const note = computed(() => {
    if (end.value) return '';
    if (isLost.value) return 'No answer from the cloud. Trying again...';
    if (answer.value) return answer.value;
    return job.status.SuccessfulConnection
      ? 'The panel is connected: this can no longer be canceled. It goes on if you leave.'
      : 'Once connected to the panel, it can not be canceled.';
  });

  return reactive({
    heading: computed(() => headingOf(job.status)),
    steps: computed(() => stepsOf(job.status, job.desired, kind.keyName)),
    note,
    canClose: computed(() => end.value !== undefined || isLost.value),
    canCancel: computed(() => job.status.CanBeCancelled === true),
    async cancel(): Promise<void> {
      answer.value = (await kind.cancel(job.key)).Description;
    },
  });
}
