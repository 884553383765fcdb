import type { Id } from '@/common/api/odata';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { ConnectionFailed, isCancelled } from '@/common/connections/progress';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { singleFlight } from '@/common/lib/single-flight';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { Panel } from '@/common/programming/panel';
import { refreshConcept } from '@/common/programming/read';
import { dropLostFavorites } from '@/common/programming/schedules/lost-favorites';
import { stateChange, states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { controlSystemModel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { type ReplacementPanelData, ReplacePanelService } from '@/common/systems/replace-panel-service';
import { alerts } from '@/common/ui/alerts';
import { named, refusal, showFailure } from '@/common/ui/failures';
import { useEventListener } from '@vueuse/core';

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
  UserService.canEditProgramming() && UserService.canDeleteProgramming() && UserService.canEditUserCodes();

const systemOf = (panelId: Id) => ControlSystemsService.systemOf(panelId)!;
const titleOf = (panelId: Id) => systemOf(panelId).name ?? undefined;

/**
 * Saves nothing else of the system, whatever edits an open form contains. If an earlier try got no answer, the system
 * may already have the number.
 */
export async function saveSerialNumber(panelId: Id, serial: string | null): Promise<void> {
  const { customer_id } = systemOf(panelId);
  const system = new controlSystemModel({ control_system_id: panelId, customer_id });
  await system.getExistingControlSystem();
  if (system.panel!.serial_number !== serial) {
    system.panel!.serial_number = serial;
    await system.save();
  }
  await ControlSystemsService.noteChanged(panelId);
}

async function connect(record: ReplacementPanelData): Promise<void> {
  const { panelId, replaced } = record;
  if (!replaced || replaced.initialConnectionCompleted) return;
  ReplacePanelService.steps[panelId] = 'connecting';
  await saveSerialNumber(panelId, replaced.newSerialNumber);
  await InitialConnectionService.connectBehind(panelId);
  ReplacePanelService.setReplacementData({ ...record, replaced: { ...replaced, initialConnectionCompleted: true } });
}

/** Returns the schedules that could not get their favorites. */
async function transfer({ panelId, action, backupId }: ReplacementPanelData): Promise<string[]> {
  ReplacePanelService.steps[panelId] = action === 'pull' ? 'reading' : 'sending';
  if (backupId) ReplacePanelService.backups[panelId] ??= await PanelProgArchiveService.read(backupId);
  const { hardware_model, software_version } = systemOf(panelId).panel!;
  const definition = await PanelDefinitionService.generate(hardware_model, software_version);
  const panel = new Panel(panelId, hardware_model!, software_version!, undefined, definition);
  let withoutFavorites: string[] = [];
  if (action === 'pull') {
    await Promise.all(panel.concepts!.map((concept) => refreshConcept(panel, concept, 'pristine')));
  } else {
    await panel.loadProgBackup();
    withoutFavorites = await dropLostFavorites(panel);
    await panel.sendProgramming();
  }
  await ControlSystemsService.noteChanged(panelId);
  // In this case the programming was only stored in the cloud.
  if (systemOf(panelId).panel!.online === false) throw new Error('The panel has gone offline');
  return withoutFavorites;
}

/** Restores the old serial number, so that the system continues with its old panel. */
export async function keepOldPanel(panelId: Id): Promise<void> {
  const { replaced } = ReplacePanelService.replacementPanelData[panelId];
  await named('The old serial number could not be saved', saveSerialNumber(panelId, replaced!.oldSerialNumber));
  ReplacePanelService.init(panelId);
  alerts.push({ type: 'info', title: titleOf(panelId), text: 'The system goes on with its old panel' });
}

function tellDone({ panelId, action }: ReplacementPanelData, withoutFavorites: readonly string[]): void {
  const title = titleOf(panelId);
  if (withoutFavorites.length) {
    const text = `The panel has its programming, but lacks the favorites of these schedules: ${withoutFavorites.join(', ')}`;
    alerts.push({ type: 'warning', title, text, stays: true });
  } else alerts.push({ type: 'success', title, text: DONE[action] });
  if (action !== 'push' || !ReplacePanelService.lacksCodes(panelId)) return;
  const text = 'The user codes of the old panel were not stored. Enter them again.';
  alerts.push({ type: 'warning', title, text, stays: true });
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

/** Does what is recorded for the panel and not done yet. If it fails, it stays recorded, to be tried again. */
export const handOver = singleFlight(String, async (panelId: Id) => {
  const record = ReplacePanelService.replacementPanelData[panelId];
  const isSignedIn = UserService.holdSession();
  const stopWarning = useEventListener('beforeunload', (event) => event.preventDefault());
  try {
    await connect(record);
    const withoutFavorites = await transfer(record);
    if (!isSignedIn()) return;
    tellDone(record, withoutFavorites);
    ReplacePanelService.init(panelId);
  } catch (failure) {
    if (!isSignedIn()) return;
    if (isGivenUp(failure, record)) await keepOldPanel(panelId).catch(log.error); // the page offers it again
    else tellFailed(failure, record);
  } finally {
    stopWarning();
    delete ReplacePanelService.steps[panelId];
  }
});

/** Starts what is recorded for the panel, and shows the progress. */
export async function beginHandover(panelId: Id): Promise<void> {
  void handOver(panelId);
  await show(panelId);
}

/** Sends the open backup to its panel. */
export async function sendBackup(): Promise<void> {
  const panelId = PanelProgArchiveService.cache.backup.data!.PanelId;
  if (ReplacePanelService.steps[panelId])
    throw refusal('The panel is still being programmed. Send the backup when that has ended.');
  // this may ask a question, for which the page must stay open
  await InitialConnectionService.ensureConnectionReady(panelId);
  const backup = await PanelProgArchiveService.restorePanel();
  if (!backup) return;
  ReplacePanelService.setReplacementData({ panelId, action: 'restore' }, backup);
  await beginHandover(panelId);
}
