import type { Id } from '@/common/api/odata';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { ClientEventsService } from '@/common/connections/client-events';
import { asConnectedByOthers } from '@/common/connections/connected-by-others';
import { holdPanel } from '@/common/connections/held-panels';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { whereOldIs } from '@/common/connections/old-programming';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { checkArmingMode } from '@/common/programming/arming';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { type Edits, panelServices } from '@/common/programming/panel-services';
import { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { isOfReplacedPanel, newestBackup } from '@/common/programming/restoring/prepared-programming';
import { readAgain } from '@/common/programming/read';
import { putEdits } from '@/common/programming/sending/first-send';
import { warningOf } from '@/common/programming/restoring/remainder';
import { sendWhole } from '@/common/programming/restoring/restore';
import { hasKeptUsers } from '@/common/programming/restoring/restore-users';
import type { ConceptValues } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named, refusal, showFailure } from '@/common/ui/failures';
import { ControlSystemsService } from './control-systems-service';
import { mayOverwrite, offerRest, sendAgain } from './send-again';
import { sendAndFollow } from './shared-fields';
import { type KeptProgramming, type Origin, unsentPanels } from './unsent-panels';

/**
 * Remembers the panel until it has all that was prepared, or it is clear that it was not connected. If the program ends
 * before, the user is told at the next start.
 */
const whileUnsent = (panelId: Id, send: () => Promise<void>): Promise<void> =>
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

/** Does work that sends everything to a panel. */
async function whileSendingAll(panel: Panel, send: () => Promise<unknown>): Promise<void> {
  const panelId = panel.panel_id!;
  const sending = () => whileUnsent(panelId, () => sendAndFollow(panel, send));
  await PanelProgrammingService.whileSendingAll(panelId, sending);
}

const originOf = async (panelId: Id): Promise<Origin> =>
  (await isOfReplacedPanel(panelId))
    ? { isOfReplaced: true, unread: { lastBackup: (await newestBackup(panelId))?.CreatedUtc } }
    : { isOfReplaced: false };

const nameOf = (panelId: Id) => panelServices.systemOf(panelId)?.name ?? 'this panel';

/** Connects a panel, unless that was done before, and sends it this programming. Tells what it lacks then. */
async function connectAndSend(panel: Panel, origin: Origin): Promise<void> {
  const panelId = panel.panel_id!;
  const { isOfReplaced, unread } = origin;
  const name = nameOf(panelId);
  const isAgain = panelServices.hasBeenEstablished(panelId);
  if (!isAgain) await unsentPanels().keep(panel, origin);
  await panelServices.ensureConnectionReady(panelId, { hasTurn: true });
  const hasKeptCodes = await hasKeptUsers(panelId, panel.user_codes);
  const sending = sendWhole(panel, { isNewPanel: true, keepsRest: !isOfReplaced, hasKeptCodes, unread });
  const text = 'The saved programming is being sent to the panel';
  if (isAgain) alerts.push({ type: 'warning', title: name, text, stays: true, until: Promise.allSettled([sending]) });
  const remainder = await sending;
  const what = isOfReplaced ? 'programming' : 'programming changes';
  const done = { type: 'success', text: `${what} successfully sent to the system`, endsLongWork: true } as const;
  alerts.push({ title: name, ...(warningOf(panelId, remainder) ?? done) });
}

/**
 * Sends the programming that was prepared for a panel, or that its predecessor had. Parts that the panel did not accept
 * exist only here once it is connected, so a message offers to send all again. Then this rejects with "STALE_STATE_CALL":
 * whatever was to follow is given up, and the user has been told.
 */
async function sendPrepared(panel: Panel, origin: Origin): Promise<void> {
  const panelId = panel.panel_id!;
  const isSignedIn = UserService.holdSession();
  const { to } = sendAgain; // replaced when the user signs out
  try {
    if (panelServices.hasBeenEstablished(panelId) && !(await mayOverwrite(nameOf(panelId)))) throw 'USER_CANCELLED';
    delete to[panelId];
    await whileSendingAll(panel, () => connectAndSend(panel, origin));
    void ControlSystemsService.noteChanged(panelId); // the system's page counts what the panel has
  } catch (failure) {
    if (asConnectedByOthers(failure) || (isSignedIn() && !panelServices.hasBeenEstablished(panelId))) throw failure;
    to[panelId] = () => sendPrepared(panel, origin);
    if (isSignedIn()) {
      const offer = offerRest(panelId, nameOf(panelId));
      if (failure === 'USER_CANCELLED') offer.closed?.();
      else showFailure(failure, 'The panel did not take all that was prepared', offer);
    } // else the next sign-in offers it
    throw 'STALE_STATE_CALL';
  }
}

async function panelOf(panelId: Id, content: ConceptValues, before?: ConceptValues): Promise<Panel> {
  const { hardware_model, software_version } = ControlSystemsService.systemOf(panelId)!.panel!;
  const definition = await PanelDefinitionService.generate(hardware_model, software_version);
  const panel = new Panel(panelId, hardware_model!, software_version!, [], definition);
  panel.concepts = Object.keys(content) as ConceptKey[];
  return Object.assign(panel, copy(content), { pristine: copy({ ...content, ...before }) });
}
export const panelWith = ({ panelId, content, before }: KeptProgramming): Promise<Panel> =>
  panelOf(panelId, content, before);

/**
 * Connects a panel for the first time, and sends it what the cloud has for it, with these edits. This changes everything
 * there, so whoever calls it must have the turn for that.
 */
export async function connectPrepared(panelId: Id, edits?: Edits): Promise<void> {
  const panel = await panelOf(panelId, {});
  panel.concepts = panel.PDS!.getConcepts();
  // The connection replaces the cloud's copy by the panel's own programming.
  await named('error retrieving programming from the server', panel.fetchAllConcepts());
  if (edits) putEdits(panel, edits);
  await sendPrepared(panel, await originOf(panelId));
}

/** Sends what was kept when the program ended after a first connection. */
export const sendKept = async (kept: KeptProgramming): Promise<void> => sendPrepared(await panelWith(kept), kept);

export const readAll = (panel: Panel): Promise<unknown> =>
  Promise.all(panel.concepts!.map((concept) => readAgain(panel, concept)));

/** A colleague may have connected a panel that has taken the place of another one. Nothing here is about that one's things. */
async function mustStillBeNew(panel: Panel): Promise<void> {
  const panelId = panel.panel_id!;
  const { initialConnection } = ClientEventsService;
  await initialConnection.getEvents(panelId);
  if (!initialConnection.hasBeenEstablished(panelId) || !(await isOfReplacedPanel(panelId))) return;
  await readAll(panel).catch(log.debug);
  const text = 'The new panel was connected meanwhile, so this page shows its own programming from now on.';
  throw refusal(`${text} ${await whereOldIs(panelId)}`.trim());
}

/**
 * Sends all that was changed on a screen, by `send`, or also what is unchanged. A new panel first gets all that was prepared
 * for it, or that the one before it had, also if that was tried before. If a colleague connects it meanwhile, shows that
 * one's programming, and sends only what was changed.
 */
export async function sendAll(panel: Panel, send: () => Promise<void>): Promise<void> {
  const panelId = panel.panel_id!;
  const isConnected = panelServices.hasBeenEstablished(panelId);
  const sendRest = sendAgain.to[panelId];
  const sendEdits = () => sendAndFollow(panel, send);
  if (isConnected && !sendRest) return sendEdits();
  checkArmingMode(panel, panel.system_options, panel.zone_informations ?? []);
  if (!isConnected) await mustStillBeNew(panel);
  await sendRest?.();
  try {
    await sendEdits();
  } catch (failure) {
    const found = asConnectedByOthers(failure);
    if (!found) throw failure;
    await readAll(panel).catch(log.debug);
    if (found.isRecent || !panel.concepts!.some((concept) => panel.changesOf(concept))) throw failure;
    const text = 'This panel was connected meanwhile. Only what you have changed is sent to it.';
    alerts.push({ type: 'warning', title: panelServices.systemOf(panelId)?.name ?? undefined, text });
    await sendEdits();
  }
  await readAll(panel).catch(log.debug);
}
