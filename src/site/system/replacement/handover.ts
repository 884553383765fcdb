import type { Id } from '@/common/api/odata';
import { ClientEventsService } from '@/common/connections/client-events';
import { asConnectedByOthers } from '@/common/connections/connected-by-others';
import { holdPanel } from '@/common/connections/held-panels';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { tellOwn, whereOldIs } from '@/common/connections/old-programming';
import { ConnectionFailed, isCancelled } from '@/common/connections/progress';
import { date } from '@/common/filters/dates';
import { hasUnsavedChanges } from '@/common/ui/leaving';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { singleFlight } from '@/common/lib/single-flight';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { Panel } from '@/common/programming/panel';
import { readWhole, refreshConcept } from '@/common/programming/read';
import { warningOf } from '@/common/programming/restoring/remainder';
import { type Remainder, sendWhole } from '@/common/programming/restoring/restore';
import type { Effects } from '@/common/programming/restoring/restore-effects';
import { untilReturned } from '@/common/programming/restoring/returning-users';
import { inOrder } from '@/common/programming/sending/turns';
import { stateChange, states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { panelWith } from '@/common/systems/connect-prepared';
import { controlSystemModel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { type LoadedBackup, PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { type ReplacementPanelData, ReplacePanelService } from '@/common/systems/replace-panel-service';
import { sendAndFollow } from '@/common/systems/shared-fields';
import { mayOverwrite } from '@/common/systems/send-again';
import { unsentPanels } from '@/common/systems/unsent-panels';
import { alerts } from '@/common/ui/alerts';
import { named, refusal, showFailure } from '@/common/ui/failures';

// Programs a panel: with the programming of the panel that it replaces, or with a backup. This continues on whatever
// screen the user is, until the user signs out.

const DONE = {
  push: 'All programming successfully sent to the new system.',
  pull: 'programming retrieved from the system',
  restore: 'successfully restored panel',
};
const FAILED = {
  push: 'error sending programming to the new system',
  pull: 'Error retrieving programming from the new system',
  restore: 'error restoring panel',
};

/** Whether the user may do this. It writes the whole programming with all user codes, and deletes everything else. */
export const mayHandOver = (): boolean =>
  UserService.canViewProgramming() &&
  UserService.canEditProgramming() &&
  UserService.canDeleteProgramming() &&
  UserService.canEditUserCodes() &&
  UserService.customRoleAllows('schedules_edit') &&
  UserService.customRoleAllows('profiles_edit');

const systemOf = (panelId: Id) => ControlSystemsService.systemOf(panelId)!;
const titleOf = (panelId: Id) => systemOf(panelId).name ?? undefined;

const plain = (serial: string | null) => serial?.toUpperCase() ?? '';

/** Ends a replacement that a colleague has overtaken. */
async function endFor(panelId: Id, reason: string): Promise<never> {
  ReplacePanelService.init(panelId);
  await ControlSystemsService.noteChanged(panelId);
  throw refusal(`${reason} Your replacement has ended.`);
}
/** Ends a replacement by a panel that a colleague has put in and connected meanwhile. */
const endForOthers = async (panelId: Id) =>
  endFor(panelId, `This panel has already been connected. Nothing was sent to it. ${await whereOldIs(panelId)}`.trim());

/**
 * Reads the system's record. If it has none of these serial numbers, a colleague has replaced the panel meanwhile. That
 * one stays, and the replacement that was begun here ends.
 */
async function readUnlessReplaced(panelId: Id, ...expected: (string | null)[]): Promise<controlSystemModel> {
  const { customer_id } = systemOf(panelId);
  const system = new controlSystemModel({ control_system_id: panelId, customer_id });
  await system.getExistingControlSystem();
  const { serial_number } = system.panel!;
  if (expected.some((one) => plain(one) === plain(serial_number))) return system;
  return endFor(panelId, `This panel was replaced meanwhile. Its serial number is now ${serial_number || 'empty'}.`);
}

/**
 * Saves nothing else of the system, whatever edits an open form contains. `before` is the number that it should have. If
 * an earlier try got no answer, it may already have the new one. Returns whether it had.
 */
async function saveSerialNumber(panelId: Id, serial: string | null, before: string | null): Promise<boolean> {
  const system = await readUnlessReplaced(panelId, serial, before);
  const isThere = plain(system.panel!.serial_number) === plain(serial);
  if (!isThere) {
    system.panel!.serial_number = serial;
    await system.save();
  }
  await ControlSystemsService.noteChanged(panelId);
  return isThere;
}

/** Gives the system the serial number of its new panel, unless a colleague has put in and connected the same one. */
export async function saveNewNumber(panelId: Id): Promise<void> {
  const { newSerialNumber, oldSerialNumber, isNumberSaved } =
    ReplacePanelService.replacementPanelData[panelId].replaced!;
  const { hasBeenEstablished } = ClientEventsService.initialConnection;
  const wasNew = isNumberSaved && !hasBeenEstablished(panelId) && !InitialConnectionService.mayHaveConnected(panelId);
  const wasThere = await saveSerialNumber(panelId, newSerialNumber, isNumberSaved ? newSerialNumber : oldSerialNumber);
  if ((isNumberSaved ? wasNew : wasThere) && hasBeenEstablished(panelId)) await endForOthers(panelId);
  ReplacePanelService.noteProgress(panelId, { isNumberSaved: true });
}

export async function makePanel(panelId: Id): Promise<Panel> {
  const { hardware_model, software_version } = systemOf(panelId).panel!;
  const definition = await PanelDefinitionService.generate(hardware_model, software_version);
  return new Panel(panelId, hardware_model!, software_version!, undefined, definition);
}

/** Makes the cloud read all programming from the panel. */
export async function readPanel(panelId: Id): Promise<void> {
  const panel = await makePanel(panelId);
  await Promise.all(panel.concepts!.map((concept) => refreshConcept(panel, concept, 'pristine')));
}

async function connect(record: ReplacementPanelData): Promise<void> {
  const { panelId, action, replaced, isLatest, unread } = record;
  if (!replaced || replaced.initialConnectionCompleted) return;
  ReplacePanelService.steps[panelId] = 'connecting';
  await saveNewNumber(panelId);
  // Until now others could still send changes to the old panel. The connection deletes the cloud's copy of them.
  if (isLatest && !ClientEventsService.initialConnection.hasBeenEstablished(panelId)) {
    const latest = await makePanel(panelId);
    await readWhole(latest);
    ReplacePanelService.latest[panelId] = latest;
    await unsentPanels().keep(latest, { isOfReplaced: true, unread });
  }
  await InitialConnectionService.connectBehind(panelId, action === 'pull').catch((failure) => {
    if (asConnectedByOthers(failure)) return endForOthers(panelId);
    throw failure;
  });
  ReplacePanelService.noteProgress(panelId, { initialConnectionCompleted: true });
}

/** The programming that is to be sent. If the browser could not keep the latest one over a reload, that of a backup. */
async function readSource({ panelId, backupId, isLatest }: ReplacementPanelData): Promise<Panel> {
  const { latest, backups } = ReplacePanelService;
  const kept = isLatest && !latest[panelId] ? await unsentPanels().read(panelId) : undefined;
  if (kept) latest[panelId] = await panelWith(kept);
  if (latest[panelId]) return latest[panelId];
  backups[panelId] ??= await PanelProgArchiveService.read(backupId!);
  const panel = await makePanel(panelId);
  await panel.loadProgBackup(backups[panelId].Data);
  return panel;
}

async function send(record: ReplacementPanelData): Promise<Remainder> {
  const { panelId, replaced, isLatest, unread } = record;
  const panel = await readSource(record);
  const backup = ReplacePanelService.backups[panelId];
  const destination = {
    isNewPanel: replaced !== undefined,
    isAgain: replaced?.initialConnectionCompleted,
    hasKeptCodes: replaced?.canRestoreUserCodes === true && (isLatest === true || !backup.CodesStored),
    unread: ReplacePanelService.latest[panelId] && unread,
    sendStoredUsers: backup?.CodesStored ? () => PanelProgArchiveService.finalizeRestoral(backup) : undefined,
    noteEffects: (effects: Effects) => ReplacePanelService.noteEffects(panelId, effects),
  };
  let remainder: Remainder;
  await sendAndFollow(panel, async () => (remainder = await sendWhole(panel, destination)), true);
  return remainder!;
}

async function transfer(record: ReplacementPanelData): Promise<Remainder | undefined> {
  const { panelId, action, replaced } = record;
  ReplacePanelService.steps[panelId] = action === 'pull' ? 'reading' : 'sending';
  if (replaced) await readUnlessReplaced(panelId, replaced.newSerialNumber);
  let remainder: Remainder | undefined;
  if (action === 'pull') await readPanel(panelId);
  else remainder = await send(record);
  await ControlSystemsService.noteChanged(panelId);
  // In this case the programming was only stored in the cloud.
  if (systemOf(panelId).panel!.online === false) throw new Error('The panel has gone offline');
  return remainder;
}

/** Restores the old serial number, so that the system continues with its old panel. */
export async function keepOldPanel(panelId: Id): Promise<void> {
  const { replaced } = ReplacePanelService.replacementPanelData[panelId];
  const { oldSerialNumber, newSerialNumber } = replaced!;
  const saving = saveSerialNumber(panelId, oldSerialNumber, newSerialNumber);
  await named('The old serial number could not be saved', saving);
  ReplacePanelService.init(panelId);
  alerts.push({ type: 'info', title: titleOf(panelId), text: 'The system goes on with its old panel' });
}

/** Whose codes are valid with a backup, in words that are right before and after it. Undefined if it has none. */
export const tellCodes = ({ CodesStored, CreatedUtc }: LoadedBackup): string | undefined =>
  CodesStored
    ? `User codes and cards are again those of ${date(CreatedUtc, 'short')}: the old ones are valid, and newer ones are not.`
    : undefined;

/** What is old in the programming that was sent from a backup. */
function ageOf({ panelId, isLatest }: ReplacementPanelData): string | undefined {
  const { latest, backups } = ReplacePanelService;
  if (latest[panelId] || !backups[panelId]) return undefined;
  if (!isLatest) return tellCodes(backups[panelId]);
  const backedUp = date(backups[panelId].CreatedUtc, 'short');
  return `The programming was sent as it was backed up on ${backedUp}. Check what was changed since.`;
}

function tellDone(record: ReplacementPanelData, remainder?: Remainder): void {
  const { panelId, action } = record;
  const title = titleOf(panelId);
  const { effects } = ReplacePanelService.replacementPanelData[panelId] ?? record;
  const warning = remainder && warningOf(panelId, remainder, effects);
  alerts.push({ title, ...(warning ?? { type: 'success', text: DONE[action] }) });
  const text = ageOf(record);
  if (text) alerts.push({ type: 'warning', title, text, stays: true });
}

/** The user has cancelled the connection to the new panel. */
const isGivenUp = (failure: unknown, { panelId, replaced }: ReplacementPanelData) =>
  failure === 'USER_CANCELLED' && replaced && isCancelled(InitialConnectionService.getJobData(panelId));

/** Opens a page that shows the progress. */
async function show(panelId: Id): Promise<void> {
  const { customer_id } = systemOf(panelId);
  const params = { customer_id: customer_id!, control_system_id: panelId, panel_id: panelId };
  await states.go('app.panel_programming.programming_full', params);
}

/** Whether the open page shows the progress, and how to continue. */
function isSeen(panelId: Id): boolean {
  const { next = '', nextParams } = stateChange ?? {};
  return (
    /^app\.(control_system(_edit.*)?$|panel_programming)/.test(next) && sameId(nextParams?.control_system_id, panelId)
  );
}

function tellFailed(failure: unknown, { panelId, action }: ReplacementPanelData): void {
  if (isSeen(panelId) && failure instanceof ConnectionFailed) return; // the page says why
  const behind = { stays: true, action: { label: 'Show', run: () => show(panelId) } };
  showFailure(failure, FAILED[action], { title: titleOf(panelId), ...(!isSeen(panelId) && behind) });
}

async function carryOut(panelId: Id): Promise<void> {
  const record = ReplacePanelService.replacementPanelData[panelId];
  const isSignedIn = UserService.holdSession();
  try {
    await connect(record);
    const remainder = await transfer(record);
    if (!isSignedIn()) return;
    tellDone(record, remainder);
    if (record.action === 'pull') await tellOwn(panelId);
    ReplacePanelService.init(panelId);
  } catch (failure) {
    if (!isSignedIn()) return;
    if (isGivenUp(failure, record)) await keepOldPanel(panelId).catch(log.error); // the page offers it again
    else tellFailed(failure, record);
  } finally {
    delete ReplacePanelService.steps[panelId];
  }
}
/** Does what is recorded for the panel and not done yet. If it fails, it stays recorded, to be tried again. */
export const handOver = singleFlight(String, (panelId: Id) =>
  inOrder(panelId, undefined, () => holdPanel(panelId, () => carryOut(panelId))),
);

/** Does it on the user's wish, who is asked if this replaces what others may have changed on the panel since. */
export async function tryAgain(panelId: Id): Promise<void> {
  const { action, replaced } = ReplacePanelService.replacementPanelData[panelId];
  const isSentAgain = action !== 'pull' && replaced?.initialConnectionCompleted !== false;
  if (!isSentAgain || (await mayOverwrite(titleOf(panelId) ?? 'this panel'))) await handOver(panelId);
}

/** Starts what is recorded for the panel, and shows the progress. */
export async function beginHandover(panelId: Id): Promise<void> {
  void handOver(panelId);
  if (!isSeen(panelId) || !hasUnsavedChanges()) await show(panelId);
}

/** Throws while something else is being sent to the panel. */
export function mustBeFree(panelId: Id): void {
  if (ReplacePanelService.steps[panelId])
    throw refusal('The panel is still being programmed. Try again when that has ended.');
  if (untilReturned(panelId))
    throw refusal('The user codes of a backup are still on their way to the panel. Try again when they are there.');
}

/** Sends a backup to its panel, and leads there if the user is still here when that begins. */
export async function sendBackup(backup: LoadedBackup, isHere: () => boolean): Promise<void> {
  const { PanelId: panelId } = backup;
  const isSignedIn = UserService.holdSession();
  await InitialConnectionService.ensureConnectionReady(panelId); // this may ask a question
  if (!isSignedIn()) return;
  const { cache } = PanelProgArchiveService;
  if (cache.backup.data === backup) cache.backup.clear(false);
  ReplacePanelService.setReplacementData({ panelId, action: 'restore' }, backup);
  if (isHere()) await beginHandover(panelId);
  else void handOver(panelId);
}
