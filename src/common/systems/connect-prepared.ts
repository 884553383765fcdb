import type { Id } from '@/common/api/odata';
import { singleFlight } from '@/common/lib/single-flight';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { panelServices } from '@/common/programming/panel-services';
import { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { UserService } from '@/common/session/user-service';
import { named, tell } from '@/common/ui/failures';
import { useEventListener } from '@vueuse/core';
import { ControlSystemsService } from './control-systems-service';

const keyOf = (panel: Panel) => panel.pristine.remote_options?.crypt_key as string | undefined;

/** The system's record holds the remote key, too: with an old one the next connection would fail. */
export async function keepingKey(panel: Panel, send: () => Promise<unknown>): Promise<void> {
  const system = ControlSystemsService.systemOf(panel.panel_id!);
  const before = keyOf(panel);
  await send();
  const now = keyOf(panel);
  if (now === before || now === undefined || !system?.panel || system.panel.remote_key === now) return;
  system.panel.remote_key = now;
  await system.save().catch((failure) => tell(failure, 'The remote key could not be saved to the system'));
}

/** A first connection puts the panel's own programming in place of what was saved for it: all of that must be here by then. */
async function readSaved(panel: Panel): Promise<void> {
  const missing = panel.PDS!.getConcepts().filter((concept) => !panel.concepts!.includes(concept));
  const reading = [panel.fetchAllConcepts(undefined, missing), ...Object.values(panel.rest)];
  await named('error retrieving programming from the server', Promise.all(reading));
  panel.concepts = [...panel.concepts!, ...missing];
}

/** To a panel that was never connected goes what differs: a forced send leaves out user codes, profiles and schedules. */
export async function sendAll(panel: Panel, isForced = false): Promise<void> {
  const { panel_id } = panel;
  const isConnected = panelServices.hasBeenEstablished(panel_id!);
  const letGo = useEventListener('beforeunload', (event) => event.preventDefault());
  const send = () => panel.sendProgramming([], true, isForced && isConnected);
  try {
    if (!isConnected) await readSaved(panel);
    await PanelProgrammingService.whileSendingAll(panel_id, () => keepingKey(panel, send));
  } finally {
    letGo();
  }
}

/** Once the panel is connected what it did not take is here alone: the user is offered to send it again. */
async function sendPrepared(panel: Panel): Promise<void> {
  const panelId = panel.panel_id!;
  const isSignedIn = UserService.holdSession();
  try {
    await sendAll(panel);
  } catch (failure) {
    if (!isSignedIn() || !panelServices.hasBeenEstablished(panelId)) throw failure;
    tell(failure, 'The panel did not take all that was prepared', {
      title: panelServices.systemOf(panelId)?.name ?? undefined,
      stays: true,
      action: { label: 'Send Again', run: () => isSignedIn() && sendPrepared(panel) },
    });
  }
}

/** Connects a panel for the first time, and gives it all that was prepared for it. */
export const connectPrepared = singleFlight(String, async (panelId: Id) => {
  const { hardware_model, software_version } = ControlSystemsService.systemOf(panelId)!.panel!;
  const definition = await PanelDefinitionService.generate(hardware_model, software_version);
  const panel = new Panel(panelId, hardware_model!, software_version!, [], definition);
  panel.concepts = [];
  await sendPrepared(panel);
});
