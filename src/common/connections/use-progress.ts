/*
 * Turns one connection job into what its dialog shows: heading, steps, a note and which ways out
 * are open. Nothing here polls: the values are computed from `job.status`, so the job must be
 * reactive and somebody else must keep reading its status. `cancel` asks the cloud to stop the
 * job, and what the cloud replies becomes the note while the job runs.
 */
import { findIfLost } from '@/common/api/create-once';
import { isEmptyAnswer } from '@/common/api/resource';
import { appProperties } from '@/common/config/app-properties';
import { panelServices } from '@/common/programming/panel-services';
import { named } from '@/common/ui/failures';
import { computed, reactive, ref } from 'vue';
import { endOf, headingOf, readStatus, stepsOf } from './progress';
import { sendingSteps } from './progress-of-sending';
import type { ConnectionJob, ConnectionKind } from './connection-kind';

interface Shown {
  readonly job: ConnectionJob;
  readonly kind: ConnectionKind;
}

/** The data of a connection job for its dialog. */
export function useProgress({ job, kind }: Shown) {
  const answer = ref('');
  const end = computed(() => endOf(job.status));
  const panelId = job.key.panel_id;
  // Asked anew on each call, while `isToSend` keeps the answer from the start. So the sending
  // steps stay in the list after the sending is over.
  const isSending = () => panelServices.getsAll(panelId);
  /** All programming follows the connection. */
  const isToSend = job.isOurs && isSending();

  const steps = computed(() => {
    const connecting = stepsOf(job.status, job.desired, kind.keyName);
    if (!isToSend) return connecting;
    // The numbers go on after the connecting steps: with four of those, the sending starts at 5.
    const sending = sendingSteps(panelId, connecting.length + 1, end.value === 'succeeded', isSending());
    return [...connecting, ...sending];
  });

  const note = computed(() => {
    if (end.value === 'succeeded' && isToSend && isSending()) {
      const program = appProperties.type === 'fieldkit' ? 'the app' : 'this tab';
      return `You can close this: the sending goes on. Keep ${program} open until a message tells its end.`;
    }
    // An end outranks the notes below, so neither a lost connection nor an old reply to a cancel
    // shows after it.
    if (end.value) return '';
    if (job.isLost) return 'No answer from the cloud. Trying again...';
    if (answer.value) return answer.value;
    return job.status.SuccessfulConnection
      ? 'The panel is connected: this can no longer be canceled. It goes on if you leave.'
      : 'Once connected to the panel, it can not be canceled.';
  });

  return reactive({
    heading: computed(() => headingOf(job.status)),
    steps,
    note,
    canClose: computed(() => end.value !== undefined || job.isLost),
    canCancel: computed(() => job.status.CanBeCancelled === true),
    /** The dialog can be closed after this. The job continues, and a message tells its result. */
    canLeave: computed(() => job.status.SuccessfulConnection === true),
    async cancel(): Promise<void> {
      // Without an answer, the job's status tells whether it has ended.
      async function findEnd() {
        await readStatus(job, kind);
        // Stays undefined while the job has no end, so a lost answer is not taken for a
        // cancellation.
        return endOf(job.status) && { Description: '' };
      }
      const said = await named('Error canceling the attempt', findIfLost(kind.cancel(job.key), findEnd));
      if (!isEmptyAnswer(said)) answer.value = said.Description;
    },
  });
}
