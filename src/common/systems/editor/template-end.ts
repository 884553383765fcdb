import { followToEnd, unfollow } from '@/common/jobs/follow-to-end';
import { alerts } from '@/common/ui/alerts';
import { onScopeDispose } from 'vue';
import { ControlSystemsService } from '../control-systems-service';
import { noticeOf } from './auto-prog-notice';
import type { SystemScreen } from './screen';

/** A panel that does not answer may be tried again for hours. So "retry" counts as an end that the user is told. */
const AT_WORK = ['new', 'scheduled', 'running'];
const PAUSE = 15_000;

const nameOf = (panelId: unknown) => `template for ${String(panelId)}`;

/** If the user leaves while a template is being sent to the panel, a message tells how that has ended. */
export function tellTemplateEnd(screen: SystemScreen): void {
  unfollow(nameOf(screen.panel.id));
  onScopeDispose(() => {
    const { panel, controlSystem, dealerService, autoProgStatus } = screen;
    const { id } = panel;
    if (!id || !AT_WORK.includes(autoProgStatus.Status)) return;
    async function read() {
      const { Status } = await dealerService.getAutoProgStatus(id!);
      return AT_WORK.includes(Status) ? undefined : Status;
    }
    void followToEnd({ name: nameOf(id), pause: () => PAUSE, read }, async (end) => {
      if (!end) return;
      await ControlSystemsService.noteChanged(id);
      const isDone = end === 'complete';
      const type = isDone ? 'success' : 'warning';
      const [title, text] = [controlSystem.name ?? undefined, noticeOf(end)?.text];
      alerts.push({ type, title, text, stays: !isDone, endsLongWork: true });
    });
  });
}
