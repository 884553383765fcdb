import type { Id } from '@/common/api/odata';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { asConnectedByOthers } from '@/common/connections/connected-by-others';
import { holdPanel } from '@/common/connections/held-panels';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { singleFlight } from '@/common/lib/single-flight';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { panelServices } from '@/common/programming/panel-services';
import { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { isOfReplacedPanel } from '@/common/programming/restoring/prepared-programming';
import { readAgain, refreshConcept } from '@/common/programming/read';
import { warningOf } from '@/common/programming/restoring/remainder';
import { sendWhole } from '@/common/programming/restoring/restore';
import { hasKeptUsers } from '@/common/programming/restoring/restore-users';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named, showFailure } from '@/common/ui/failures';
import { useEventListener } from '@vueuse/core';
import { ControlSystemsService } from './control-systems-service';
import { keepProgramming, type KeptProgramming } from './kept-programming';
import { sendAndFollow } from './shared-fields';
import { mayOverwrite, offerRest, unfinished, unsentPanels } from './unsent-panels';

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
export const whileUnsent = (panelId: Id, send: () => Promise<void>): Promise<void> =>
  holdPanel(panelId, async () => {
    const isSignedIn = UserService.holdSession();
    const panels = unsentPanels();
    const isConnected = () => panelServices.hasBeenEstablished(panelId);
    if (!isConnected()) panels.add(panelId);
    try {
      await send();
      panels.drop(panelId);
    } catch (failure) {
      const isLeft = !isConnected() && !InitialConnectionService.isAtWork(panelId);
      if (asConnectedByOthers(failure) || (isSignedIn() && isLeft)) panels.drop(panelId);
      throw failure;
    }
  });

/**
 * Sends the whole programming by `send`. If that connects the panel for the first time, reads and keeps all before.
 */
async function whileSendingAll(panel: Panel, send: () => Promise<void>, isOfReplaced = false): Promise<void> {
  const panelId = panel.panel_id!;
  const stopWarning = useEventListener('beforeunload', (event) => event.preventDefault());
  const isFirst = !panelServices.hasBeenEstablished(panelId);
  async function sendKeeping(): Promise<void> {
    if (isFirst) await keepProgramming(panel, isOfReplaced);
    await sendAndFollow(panel, send);
  }
  try {
    if (isFirst) await readSaved(panel);
    await PanelProgrammingService.whileSendingAll(panelId, () => whileUnsent(panelId, sendKeeping));
  } finally {
    stopWarning();
  }
}

/**
 * Does work that connects a panel for the first time, to send all programming of the screen. If a colleague has
 * connected it meanwhile, shows that one's programming, and sends only what was edited on the screen. Returns whether
 * the work was done.
 */
export async function doOrJoin(panel: Panel, work: () => Promise<void>): Promise<boolean> {
  try {
    await work();
    return true;
  } catch (failure) {
    const found = asConnectedByOthers(failure);
    if (!found) throw failure;
    await Promise.all(panel.concepts!.map((concept) => readAgain(panel, concept))).catch(log.debug);
    const isEdited = panel.concepts!.some((concept) => panel.changesOf(concept));
    if (found.isRecent || !isEdited) throw failure;
    const text = 'This panel was connected meanwhile. Only what you have changed is sent to it.';
    alerts.push({ type: 'warning', title: panelServices.systemOf(panel.panel_id!)?.name ?? undefined, text });
    await panel.sendProgramming([], true);
    return false;
  }
}

/**
 * Sends the whole programming. `isForced` is ignored for a panel that was never connected, because a forced send leaves
 * out user codes, profiles and schedules.
 */
export async function sendAll(panel: Panel, isForced = false): Promise<void> {
  const isConnected = panelServices.hasBeenEstablished(panel.panel_id!);
  const send = () => panel.sendProgramming([], true, isForced && isConnected);
  await doOrJoin(panel, () => whileSendingAll(panel, send));
}

const nameOf = (panelId: Id) => panelServices.systemOf(panelId)?.name ?? 'this panel';

/** Sends the programming of a replaced panel to the new one. */
function sendToSuccessor(panel: Panel): Promise<void> {
  async function send(): Promise<void> {
    const panelId = panel.panel_id!;
    const isSecondTry = panelServices.hasBeenEstablished(panelId);
    if (isSecondTry && !(await mayOverwrite(nameOf(panelId)))) throw 'USER_CANCELLED';
    await panelServices.ensureConnectionReady(panelId);
    const hasKeptCodes = panel.user_codes?.some(({ stored }) => stored === true) === true;
    const remainder = await sendWhole(panel, { isNewPanel: true, hasKeptCodes, unread: {} });
    const title = panelServices.systemOf(panelId)?.name ?? undefined;
    const done = { type: 'success', text: 'programming successfully sent to the system', endsLongWork: true } as const;
    alerts.push({ title, ...(warningOf(panelId, remainder) ?? done) });
  }
  return whileSendingAll(panel, send, true);
}

/**
 * Sends the prepared programming. Parts that the panel did not accept exist only here once it is connected, so the user
 * can send them again.
 */
async function sendPrepared(panel: Panel, send: (panel: Panel) => Promise<void>): Promise<void> {
  const panelId = panel.panel_id!;
  const isSignedIn = UserService.holdSession();
  const name = nameOf(panelId);
  delete unfinished.sends[panelId];
  try {
    await send(panel);
  } catch (failure) {
    if (asConnectedByOthers(failure) || (isSignedIn() && !panelServices.hasBeenEstablished(panelId))) throw failure;
    unfinished.sends[panelId] = () => sendPrepared(panel, send);
    if (!isSignedIn()) throw 'STALE_STATE_CALL'; // who signs in again is offered to send the rest
    const offer = offerRest(panelId, name);
    if (failure === 'USER_CANCELLED') offer.closed?.();
    else showFailure(failure, 'The panel did not take all that was prepared', offer);
  } finally {
    void ControlSystemsService.noteChanged(panelId); // the system's page counts what the panel has
  }
}

async function emptyPanel(panelId: Id): Promise<Panel> {
  const { hardware_model, software_version } = ControlSystemsService.systemOf(panelId)!.panel!;
  const definition = await PanelDefinitionService.generate(hardware_model, software_version);
  const panel = new Panel(panelId, hardware_model!, software_version!, [], definition);
  panel.concepts = [];
  return panel;
}

/** Connects a panel for the first time, and sends it the programming that was prepared for it. */
export const connectPrepared = singleFlight(String, async (panelId: Id) => {
  const panel = await emptyPanel(panelId);
  await sendPrepared(panel, (await isOfReplacedPanel(panelId)) ? sendToSuccessor : sendAll);
});

/** Sends what differs from the panel by now. */
async function sendRest(panel: Panel): Promise<void> {
  if (!(await mayOverwrite(nameOf(panel.panel_id!)))) throw 'USER_CANCELLED';
  await Promise.all(panel.concepts!.map((concept) => refreshConcept(panel, concept, 'pristine')));
  await sendAll(panel);
}

/** A panel with the programming that was kept for it. */
export async function panelWith({ panelId, content }: KeptProgramming): Promise<Panel> {
  const panel = await emptyPanel(panelId);
  panel.concepts = Object.keys(content) as ConceptKey[];
  return Object.assign(panel, copy(content), { pristine: copy(content) });
}
/** Sends what was kept when the program ended after a first connection. */
export async function sendKept(kept: KeptProgramming): Promise<void> {
  const panel = await panelWith(kept);
  // A panel that was never backed up can have been replaced, too.
  const isSuccessor = kept.isOfReplaced || (await hasKeptUsers(kept.panelId, panel.user_codes));
  await sendPrepared(panel, isSuccessor ? sendToSuccessor : sendRest);
}
