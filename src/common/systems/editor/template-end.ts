/*
 * Hands the watch over a running template order to a background job when the screen's scope is
 * disposed. The job asks for the order's status until it is no longer on its way, then notes the
 * system as changed and pushes an alert. Call it while that scope is active, or the hook has
 * nothing to attach to.
 */
import { followToEnd, unfollow } from '@/common/jobs/follow-to-end';
import { alerts } from '@/common/ui/alerts';
import { onScopeDispose } from 'vue';
import { ControlSystemsService } from '../control-systems-service';
import { noticeOf } from './auto-prog-notice';
import { isOnItsWay } from './auto-prog-status';
import type { SystemScreen } from './screen';

const PAUSE = 15_000;

const nameOf = (panelId: unknown) => `template for ${String(panelId)}`;

/** If the user leaves while a template is being sent to the panel, a message tells how that has ended. */
export function tellTemplateEnd(screen: SystemScreen): void {
  // A job left by an earlier visit to the same panel ends here, as both share the name.
  unfollow(nameOf(screen.panel.id));
  onScopeDispose(() => {
    const { panel, controlSystem, dealerService, autoProgStatus } = screen;
    const { id } = panel;
    if (!id || !isOnItsWay(autoProgStatus)) return;
    async function read() {
      const order = await dealerService.getAutoProgStatus(id!);
      return isOnItsWay(order) ? undefined : order.Status;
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
