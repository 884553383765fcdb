import type { Id } from '@/common/api/odata';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { singleFlight } from '@/common/lib/single-flight';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { panelServices } from '@/common/programming/panel-services';
import { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { isOfReplacedPanel } from '@/common/programming/prepared-programming';
import { warningOf } from '@/common/programming/remainder';
import { sendWhole } from '@/common/programming/restore';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named, showFailure } from '@/common/ui/failures';
import { useEventListener } from '@vueuse/core';
import { ControlSystemsService } from './control-systems-service';
import { holdPanel, offerRest, unfinished, unsentPanels } from './unsent-panels';

const keyOf = (panel: Panel) => panel.pristine.remote_options?.crypt_key as string | undefined;

/**
 * Sends programming. If that changes the panel's remote key, also saves the key in the system's record, as the next
 * connection would fail with the old one.
 */
export async function sendAndSaveKey(panel: Panel, send: () => Promise<unknown>): Promise<void> {
  const system = ControlSystemsService.systemOf(panel.panel_id!);
  const before = keyOf(panel);
  await send();
  const now = keyOf(panel);
  if (now === before || now === undefined || !system?.panel || system.panel.remote_key === now) return;
  system.panel.remote_key = now;
  await system.save().catch((failure) => showFailure(failure, 'The remote key could not be saved to the system'));
}

/**
 * Reads all of the prepared programming. This must be done before the first connection, which replaces the cloud's copy
 * by the panel's own programming.
 */
async function readSaved(panel: Panel): Promise<void> {
  const missing = panel.PDS!.getConcepts().filter((concept) => !panel.concepts!.includes(concept));
  const reading = [panel.fetchAllConcepts(undefined, missing), ...Object.values(panel.rest)];
  await named('error retrieving programming from the server', Promise.all(reading));
  panel.concepts = [...panel.concepts!, ...missing];
}

/**
 * Remembers the panel until it has all that was prepared, or it is clear that it was not connected. If the program ends
 * before, the user is told at the next start.
 */
export async function whileUnsent(panelId: Id, send: () => Promise<void>): Promise<void> {
  const isSignedIn = UserService.holdSession();
  const panels = unsentPanels();
  const isConnected = () => panelServices.hasBeenEstablished(panelId);
  if (!isConnected()) panels.add(panelId);
  try {
    await holdPanel(panelId, send);
    panels.drop(panelId);
  } catch (failure) {
    if (isSignedIn() && !isConnected() && !InitialConnectionService.isAtWork(panelId)) panels.drop(panelId);
    throw failure;
  }
}

/** Sends the whole programming by `send`. If that connects the panel for the first time, reads all before. */
async function whileSendingAll(panel: Panel, send: () => Promise<void>): Promise<void> {
  const { panel_id } = panel;
  const stopWarning = useEventListener('beforeunload', (event) => event.preventDefault());
  try {
    if (!panelServices.hasBeenEstablished(panel_id!)) await readSaved(panel);
    const sendRemembered = () => whileUnsent(panel_id!, () => sendAndSaveKey(panel, send));
    await PanelProgrammingService.whileSendingAll(panel_id, sendRemembered);
  } finally {
    stopWarning();
  }
}

/**
 * Sends the whole programming. `isForced` is ignored for a panel that was never connected, because a forced send leaves
 * out user codes, profiles and schedules.
 */
export function sendAll(panel: Panel, isForced = false): Promise<void> {
  const isConnected = panelServices.hasBeenEstablished(panel.panel_id!);
  return whileSendingAll(panel, () => panel.sendProgramming([], true, isForced && isConnected));
}

/** Sends the programming of a replaced panel to the new one. */
const sendToSuccessor = (panel: Panel): Promise<void> =>
  whileSendingAll(panel, async () => {
    const panelId = panel.panel_id!;
    await panelServices.ensureConnectionReady(panelId);
    const hasKeptCodes = panel.user_codes?.some(({ stored }) => stored === true) === true;
    const remainder = await sendWhole(panel, { isNewPanel: true, hasKeptCodes, unread: {} });
    const title = panelServices.systemOf(panelId)?.name ?? undefined;
    const done = { type: 'success', text: 'programming successfully sent to the system', endsLongWork: true } as const;
    alerts.push({ title, ...(warningOf(panelId, remainder) ?? done) });
  });

/**
 * Sends the prepared programming. Parts that the panel did not accept exist only here once it is connected, so the user
 * can send them again.
 */
async function sendPrepared(panel: Panel, send: (panel: Panel) => Promise<void>): Promise<void> {
  const panelId = panel.panel_id!;
  const isSignedIn = UserService.holdSession();
  const name = panelServices.systemOf(panelId)?.name ?? 'this panel';
  delete unfinished.sends[panelId];
  try {
    await send(panel);
  } catch (failure) {
    if (isSignedIn() && !panelServices.hasBeenEstablished(panelId)) throw failure;
    unfinished.sends[panelId] = () => sendPrepared(panel, send);
    if (!isSignedIn()) throw 'STALE_STATE_CALL'; // who signs in again is offered to send the rest
    showFailure(failure, 'The panel did not take all that was prepared', offerRest(panelId, name));
  } finally {
    void ControlSystemsService.noteChanged(panelId); // the system's page counts what the panel has
  }
}

/** Connects a panel for the first time, and sends it the programming that was prepared for it. */
export const connectPrepared = singleFlight(String, async (panelId: Id) => {
  const { hardware_model, software_version } = ControlSystemsService.systemOf(panelId)!.panel!;
  const definition = await PanelDefinitionService.generate(hardware_model, software_version);
  const panel = new Panel(panelId, hardware_model!, software_version!, [], definition);
  panel.concepts = [];
  await sendPrepared(panel, (await isOfReplacedPanel(panelId)) ? sendToSuccessor : sendAll);
});
