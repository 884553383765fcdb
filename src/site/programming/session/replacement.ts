/*
 * Swaps a system's panel and carries the programming across, or leads the user back.
 * `replacePanel` saves the new serial number, waits for the first connection and then sends or
 * reads the programming. Progress is kept in `ReplacePanelService.replacementPanelData`, so a
 * retry takes up where the last attempt failed. Once `initialConnectionCompleted` is set, a
 * failure leads only to another transfer or to the system's page; before that, giving up restores
 * the old serial number.
 */
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { ConnectionFailed, isCancelled } from '@/common/connections/progress';
import type { Panel } from '@/common/programming/panel';
import { states } from '@/common/router/current';
import { ClientEventsService } from '@/common/connections/client-events';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { alerts } from '@/common/ui/alerts';
import { tell } from '@/common/ui/failures';
import { openDialog, Popups } from '@/common/ui/popups';
import ReplacePanel from '../../system/replacement/replace-panel.vue';
import type { AskAgain } from './handover';
import { sendWhole } from './send-whole';
import { toSystem, type WayOn } from './way-on';

type Replacement = typeof ReplacePanelService.replacementPanelData;

/** The cloud does not take the serial number. */
class Refused extends Error {}

/**
 * Throws `Refused` only if the failed save left messages for the serial number itself; another
 * failure is passed on as it came. The unsaved number is dropped in both cases.
 */
async function saveSerialNumber(system: controlSystemModel, serial: string | null): Promise<void> {
  if (system.panel!.serial_number === serial) return;
  system.panel!.serial_number = serial;
  try {
    await system.save();
  } catch (failure) {
    // Read before `dropEdits`, so that the messages do not depend on what that call leaves behind.
    const words = system.errors?.panels_serial_number;
    await system.dropEdits();
    throw words ? new Refused(words.join(' ')) : failure;
  }
}

async function connect(system: controlSystemModel, replacement: Replacement): Promise<void> {
  // A number noted by an earlier attempt stays. If A was replaced by B and the connection then
  // failed, the record already says B on the retry, and a plain assignment would lose A.
  replacement.oldSerialNumber ??= system.panel!.serial_number;
  await saveSerialNumber(system, replacement.newSerialNumber);
  await ClientEventsService.initialConnection.getEvents(system.id);
  await InitialConnectionService.ensureConnectionReady(system.id!, { force: true });
  // Set only after the connection is ready, because `replacePanel` skips this whole function from
  // then on.
  replacement.initialConnectionCompleted = true;
}

/** What `panel` was read from is the new panel's own programming by now. */
async function isTooLate({ id, panel }: controlSystemModel, replacement: Replacement): Promise<boolean> {
  const { action, newSerialNumber, initialConnectionCompleted } = replacement;
  // Only a push needs the old programming. As long as the backup is in the cache, nothing is lost.
  const isLost = action === 'push' && !PanelProgArchiveService.cache.backup.data;
  // With another serial number in the record, the new panel has not taken over yet, so the
  // replacement can go on.
  if (!isLost || panel?.serial_number !== newSerialNumber) return false;
  await ClientEventsService.initialConnection.getEvents(id);
  return initialConnectionCompleted || ClientEventsService.initialConnection.hasBeenEstablished(id);
}

/**
 * Failures end in a message and are not thrown, so `replacePanel` can still lead to the system's
 * page.
 */
async function bringBackOld(system: controlSystemModel, { oldSerialNumber }: Replacement): Promise<void> {
  try {
    await system.readAgain(); // the answer to a save may have been lost
    // If the new number never reached the cloud, there is nothing to undo and nothing to tell.
    if (system.panel!.serial_number === oldSerialNumber) return;
    await saveSerialNumber(system, oldSerialNumber);
    alerts.push({ type: 'info', text: 'The system goes on with its old panel' });
  } catch (json) {
    const text = `The old panel's serial number ${oldSerialNumber} could not be saved. Enter it in the system's settings`;
    alerts.push({ type: 'error', text, json });
  }
}

/** The new panel is programmed like the old one, or tells its own programming. */
async function transfer(panel: Panel, { action }: Replacement): Promise<void> {
  if (action === 'push') {
    await sendWhole(panel);
    alerts.push({ type: 'success', text: 'All programming successfully sent to the new system.' });
    return;
  }
  // A failed read is only told, not thrown: the new panel is connected, so `replacePanel` goes on
  // to the reload without asking for a retry.
  await panel
    .refresh(undefined, false)
    .catch((failure) => tell(failure, 'Error retrieving programming from the new system'));
}

/**
 * The cancelled call alone is not enough: the replacement or its connection job must be marked as
 * cancelled too. Otherwise the user is still asked whether to try again.
 */
const isGivenUp = (failure: unknown, { id }: controlSystemModel) =>
  failure === 'USER_CANCELLED' &&
  (ReplacePanelService.replacementPanelData.cancelled || isCancelled(InitialConnectionService.getJobData(id!)));

const NOT_PROGRAMMED =
  'The new panel is connected, but may hold only a part of the old programming. "Retry" sends all of it again. If you cancel, you can still send a backup from the page of the system.';
const NOT_CONNECTED = 'The old programming is safe. Try again, or cancel to go on with the old panel.';
const tooLate = ({ oldSerialNumber }: Replacement) =>
  `The page was reloaded when the new panel had been connected, and the old programming went with it. Send a backup to the new panel from the page of its system. With the serial number ${oldSerialNumber} the old panel can be brought back.`;

/**
 * Gives the system its new panel. `panel` holds the old programming, in whose place the cloud puts the new panel's own with
 * its first connection. So it is kept until the new panel has it, or the user gives up.
 */
export async function replacePanel(panel: Panel, askAgain: AskAgain, isResumed = false): Promise<WayOn> {
  const system = ControlSystemsService.systemOf(panel.panel_id!)!;
  const replacement = ReplacePanelService.replacementPanelData;
  // Noted before the attempt, so that the dialog can show the refused number next to the cloud's
  // words, although the record has dropped it.
  const { newSerialNumber: serial } = replacement;
  // Retries leave out `isResumed`, so this is checked only on the first call after a resumption.
  if (isResumed && (await isTooLate(system, replacement))) {
    await Popups.tell('The New Panel Was Not Programmed', tooLate(replacement));
    return toSystem;
  }
  try {
    panel.busyBanner = 'connecting the new panel';
    if (!replacement.initialConnectionCompleted) await connect(system, replacement);
    await transfer(panel, replacement);
    return states.reload;
  } catch (failure) {
    // Comes first because a refused number needs another input, not a retry. The dialog opens only
    // when the caller runs the returned function.
    if (failure instanceof Refused) {
      const refused = { serial, words: failure.message };
      return async () => {
        await openDialog(ReplacePanel, { system, refused });
        if (!ReplacePanelService.replacingPanel()) await toSystem();
      };
    }
    // The new panel is in place by now, so the old serial number is not brought back. A retry
    // skips `connect` and only repeats the transfer.
    if (replacement.initialConnectionCompleted) {
      tell(failure);
      const isWanted = await askAgain('The New Panel Was Not Programmed', NOT_PROGRAMMED);
      return isWanted ? replacePanel(panel, askAgain) : toSystem;
    }
    // Somebody who has cancelled is not asked again, but goes straight on to `bringBackOld`.
    if (!isGivenUp(failure, system)) {
      if (!(failure instanceof ConnectionFailed)) tell(failure, 'error connecting the new panel');
      if (await askAgain('The New Panel Was Not Connected', NOT_CONNECTED)) return replacePanel(panel, askAgain);
    }
    await bringBackOld(system, replacement);
    return toSystem;
  }
}
