import { InitialConnectionResource } from '@/common/api/connections';
import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { type ControlSystem, ControlSystemsV2API } from '@/common/api/systems';
import { appProperties } from '@/common/config/app-properties';
import { ClientEventsService } from '@/common/connections/client-events';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { sameId } from '@/common/lib/model';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { outsideHoursReason } from '@/common/session/working-hours';
import { alerts } from '@/common/ui/alerts';
import { ReplacePanelService } from './replace-panel-service';
import { isHeld, offerRest, unfinished, unsentPanels } from './unsent-panels';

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

/** Opens the system, then does the work. */
async function open({ id, customer_id }: ControlSystem, work: () => Promise<unknown>): Promise<void> {
  const place = { dealer_id: UserService.dealer_id!, customer_id, control_system_id: id! };
  if (await states.go(PAGES[appProperties.type!], place)) await work();
}

async function tell(panelId: Id, panels: ReturnType<typeof unsentPanels>): Promise<void> {
  if (ReplacePanelService.replacingPanel(panelId)) return; // its page offers to continue
  if (await isHeld(panelId)) return;
  const isStillIn = UserService.holdSession();
  const found = await look(panelId);
  if (!isStillIn()) return;
  panels.drop(panelId);
  const { [panelId]: again } = unfinished.sends;
  if (!found || found.isConnecting) delete unfinished.sends[panelId]; // the cloud still has all of it
  if (!found) return;
  const { system, isConnecting } = found;
  // After a reload the system is still open, and nothing is lost yet.
  if (isConnecting && sameId(UserService.panel_id, panelId))
    return InitialConnectionService.checkForRunningJob(panelId);
  const showIt = () => open(system, () => InitialConnectionService.checkForRunningJob(panelId));
  if (again && !isConnecting) unfinished.sends[panelId] = () => open(system, again); // its record is needed
  const name = system.name ?? 'this panel';
  alerts.push({
    type: 'warning',
    text: 'This panel was still being programmed when you were last here. It may have only a part of what was to be sent.',
    ...(unfinished.sends[panelId]
      ? offerRest(panelId, name)
      : { title: name, stays: true, action: { label: 'Show', run: showIt } }),
  });
}

/**
 * To be called when somebody has signed in, or the program has started again. Names the panels that may lack what the
 * user had prepared for them, because the program ended during their first connection.
 */
export async function tellUnsent(): Promise<void> {
  if (outsideHoursReason()) return; // the cloud would refuse everything
  const panels = unsentPanels();
  await Promise.all(panels.all().map((id) => tell(id, panels)));
}
