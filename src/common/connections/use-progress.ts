import { computed, reactive, ref } from 'vue';
import { endOf, headingOf, stepsOf } from './progress';
import type { ConnectionJob, ConnectionKind } from './connection-kind';

/** A connection job as it is shown. */
export function useProgress({ job, kind }: { job: ConnectionJob; kind: ConnectionKind }) {
  const answer = ref('');
  const end = computed(() => endOf(job.status));

  const note = computed(() => {
    if (end.value) return '';
    if (job.isLost) return 'No answer from the cloud. Trying again...';
    if (answer.value) return answer.value;
    return job.status.SuccessfulConnection
      ? 'The panel is connected: this can no longer be canceled. It goes on if you leave.'
      : 'Once connected to the panel, it can not be canceled.';
  });

  return reactive({
    heading: computed(() => headingOf(job.status)),
    steps: computed(() => stepsOf(job.status, job.desired, kind.keyName)),
    note,
    canClose: computed(() => end.value !== undefined || job.isLost),
    canCancel: computed(() => job.status.CanBeCancelled === true),
    async cancel(): Promise<void> {
      answer.value = (await kind.cancel(job.key)).Description;
    },
  });
}
