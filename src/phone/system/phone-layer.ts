import { device } from '@/common/device/device';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { layer } from '@/common/lib/layer';
import { log } from '@/common/lib/log';
import type { ControlSystemEditor } from '@/common/systems/editor/editor';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { reactive } from 'vue';

export interface AutoProgNotice {
  readonly text: string;
  readonly kind: 'busy' | 'positive' | 'warning';
  readonly canCancel?: true;
}
/** What is told of a template on its way to the panel. */
const NOTICES: Readonly<Record<string, AutoProgNotice>> = {
  new: { text: 'Auto Programming Initiated', kind: 'busy' },
  scheduled: { text: 'Auto Programming Scheduled', kind: 'busy' },
  running: { text: 'Auto Programming In Progress', kind: 'busy', canCancel: true },
  retry: { text: 'Auto Programming Retrying', kind: 'busy', canCancel: true },
  complete: { text: 'Auto Programming Completed', kind: 'positive' },
  fail: { text: 'Auto Programming Failed', kind: 'warning' },
};
const CANCELED: AutoProgNotice = { text: 'Auto Programming Canceled', kind: 'warning' };

export type PhoneLayer = ReturnType<typeof usePhoneLayer>;

/** The editor as the phone's pages of a system see it: some things are done here in the phone's own way. */
export function usePhoneLayer(editor: ControlSystemEditor) {
  if (device.state.platform === 'android') device.lockPortrait().catch(log.debug); // not every device can

  const members = reactive({
    autoProgrammingCanceled: false,
    get autoProgNotice(): AutoProgNotice | undefined {
      return members.autoProgrammingCanceled ? CANCELED : NOTICES[editor.autoProgStatus.Status];
    },
    async abortAutoProgramming(): Promise<void> {
      try {
        await Popups.busy(abort(), 'Attempting to Cancel Auto Programming Request...');
      } catch (json) {
        alerts.push({ type: 'error', text: 'Error Canceling Auto Programming', json });
        return;
      }
      members.autoProgrammingCanceled = true;
      editor.checkAutoProgStatus().catch(log.debug);
    },
  });

  async function abort(): Promise<void> {
    const { SchedulerJobGroupId } = editor.autoProgStatus;
    if (!SchedulerJobGroupId) throw new Error('The order has no job to abort');
    await JobSchedulerService.abortJobGroup(SchedulerJobGroupId);
  }

  return layer(editor, members);
}
