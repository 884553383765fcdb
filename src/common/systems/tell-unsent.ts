import { InitialConnectionResource } from '@/common/api/connections';
import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { type ControlSystem, ControlSystemsV2API } from '@/common/api/systems';
import { appProperties } from '@/common/config/app-properties';
import { ClientEventsService } from '@/common/connections/client-events';
import { isHeld, untilFree } from '@/common/connections/held-panels';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { tellOwn } from '@/common/connections/old-programming';
import { sameId } from '@/common/lib/model';
import { singleFlight } from '@/common/lib/single-flight';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { outsideHoursReason } from '@/common/session/working-hours';
import { alerts } from '@/common/ui/alerts';
import { systemOf } from './current-system';
import { ReplacePanelService } from './replace-panel-service';
import { sendKept } from './connect-prepared';
import { offerRest, sendAgain } from './send-again';
import './start-panels'; // nobody may have opened a system yet
import { unsentPanels } from './unsent-panels';

const PAGES = {
  fieldkit: 'dealer.customer.controlsystem.controlSystemLanding',
  tradewell: 'app.control_system',
} as const;

const orNothing = (failure: unknown) => {
  if (!hasStatus(failure, 403, 404)) throw failure;
  return undefined;
};

/**
 * The system of a panel that is connecting or connected by now. Undefined if nothing can be lost yet, the system was
 * deleted, or this user may not open it any more.
 */
async function look(panel_id: Id) {
  const { initialConnection } = ClientEventsService;
  const [answer, job] = await Promise.all([
    ControlSystemsV2API.show({ control_system_id: panel_id }).catch(orNothing),
    InitialConnectionResource.getIncomplete({ panel_id }).catch(orNothing),
    initialConnection.getEvents(panel_id).catch(orNothing),
  ]);
  if (!answer || (!job && !initialConnection.hasBeenEstablished(panel_id))) return undefined;
  return { system: answer.control_system, isConnecting: job !== undefined };
}

const CUT_OFF =
  'This panel was still being programmed when you were last here. It may have only a part of what was to be sent';
const NOTHING_KEPT =
  ', even if its lists show more. Refresh the lists and add what is missing, or restore a backup on Tradewell if there is one.';

/** Opens the system, then does the work. */
async function open({ id, customer_id }: ControlSystem, work?: () => Promise<unknown>): Promise<void> {
  const place = { dealer_id: UserService.dealer_id!, customer_id, control_system_id: id! };
  const isThere = (await states.go(PAGES[appProperties.type!], place)) || sameId(UserService.control_system_id, id);
  if (isThere) await work?.();
}

const tell = singleFlight(String, async (panelId: Id) => {
  if (ReplacePanelService.replacingPanel(panelId)) return; // its page offers to continue
  const isStillIn = UserService.holdSession();
  const panels = unsentPanels();
  await untilFree(panelId); // another tab may be closed before it has sent all
  if (!isStillIn() || !panels.has(panelId)) return;
  const found = await look(panelId);
  if (!isStillIn()) return;
  if (!found || found.isConnecting) delete sendAgain.to[panelId]; // the cloud still has all of it
  if (!found) return panels.drop(panelId);
  const { system, isConnecting } = found;
  const title = system.name ?? 'this panel';
  if (isConnecting) {
    if (sameId(UserService.panel_id, panelId)) {
      // After a reload the system is still open, and nothing is lost yet.
      await InitialConnectionService.checkForRunningJob(panelId);
      if (!sendAgain.to[panelId] && !(await isHeld(panelId))) panels.drop(panelId);
      return;
    }
    const action = { label: 'Show', run: () => open(system, () => tell(panelId)) };
    alerts.push({ type: 'warning', title, text: `${CUT_OFF}.`, stays: true, action });
    return;
  }
  if (await InitialConnectionService.settle(panelId)) {
    panels.drop(panelId); // it was to get nothing
    return tellOwn(panelId, title);
  }
  const kept = await panels.read(panelId);
  const again = sendAgain.to[panelId] ?? (kept && (() => sendKept(kept)));
  if (again) {
    sendAgain.to[panelId] = () => (systemOf(panelId) ? again() : open(system, again)); // its record is needed
    alerts.push({ type: 'warning', text: `${CUT_OFF}.`, ...offerRest(panelId, title) });
    return;
  }
  panels.drop(panelId);
  const action = { label: 'Show', run: () => open(system) };
  alerts.push({ type: 'warning', title, text: CUT_OFF + NOTHING_KEPT, stays: true, action });
});

/**
 * To be called when somebody has signed in, the program has started again, or another tab begins to program a panel. Names
 * the panels that may lack what the user had prepared for them, because the program ended during their first connection.
 */
export async function tellUnsent(): Promise<void> {
  if (outsideHoursReason()) return; // the cloud would refuse everything
  await Promise.all(unsentPanels().all().map(tell));
}
