import { untilQuiet } from '@/common/programming/multi-panel/pending-jobs';
import type { Unread } from '@/common/programming/restoring/restore';
import type { Effects } from '@/common/programming/restoring/restore-effects';
import type { ProgBackup } from '@/common/api/backups';
import { isUnanswered } from '@/common/api/http';
import { isOldZQ, isSetUpBySim, isVideoOnly } from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import { ClientEventsService } from '@/common/connections/client-events';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { date } from '@/common/filters/dates';
import { holdPage } from '@/common/lib/hold-page';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import type { ControlSystemEditor } from '@/common/systems/editor/editor';
import { type LoadedBackup, PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { alerts } from '@/common/ui/alerts';
import { named, refusal, showFailure } from '@/common/ui/failures';
import { leavingAnswer } from '@/common/ui/leaving';
import { useReading } from '@/common/ui/reading';
import { promiseTimeout } from '@vueuse/core';
import { getCurrentScope, onScopeDispose, reactive, ref } from 'vue';
import { hasProgrammingCopy } from '../programming-copy';
import { beginHandover, handOver, mayHandOver, mustBeFree, readPanel, saveNewNumber } from './handover';
import { effectsOfBackup, isBackupWanted } from './restore-question';

/** Only a connected panel can be replaced, and only if the user can program it on this site. */
export function offersReplacement(editor: ControlSystemEditor): boolean {
  const { id, online, hardware_model, programming_type } = editor.panel;
  const isReached = online && ClientEventsService.initialConnection.hasBeenEstablished(id);
  const isProgrammed = !isVideoOnly(hardware_model) && !isOldZQ(hardware_model) && !isSetUpBySim(programming_type);
  const isFree = id !== null && !ReplacePanelService.replacingPanel(id);
  return isReached && isProgrammed && isFree && UserService.canEditSystems() && mayHandOver();
}

/** The programming for the new panel: the cloud's copy of the old one's, or a backup. */
type Source = 'cache' | ProgBackup['Id'];

/** How the list of choices names a backup. */
const labelOf = ({ CreatedUtc, Type }: ProgBackup) =>
  `Backup from ${date(CreatedUtc, 'short')}${Type === 'Original' ? ' (original)' : ''}`;
const newestFirst = (one: ProgBackup, other: ProgBackup) => (one.CreatedUtc < other.CreatedUtc ? 1 : -1);

/** The longest time to wait for a backup, in milliseconds. */
const LONGEST_WAIT = 180_000;

const BACKING_UP = 'The old programming is read and backed up first...';
const COMPARING = 'The backup is compared with the panel...';
const QUESTION = {
  title: 'Replace Panel',
  message: 'The new panel gets the programming of the backup. Would you like to continue?',
};
const tellCancelled = () => alerts.push({ type: 'error', text: 'Panel replacement cancelled' });

interface Dialog {
  close(): void;
  /** Called when closing the dialog doesn't cancel the replacement any more. */
  allowClosing(): void;
  /** Shows a refusal of the serial number at its field. Returns false if the failure has another reason. */
  refuse(failure: unknown): boolean;
}

/** Replaces the panel of this system by another one of the same model. */
export function useReplacement({ id, name, services_manager, panel }: controlSystemModel, dialog: Dialog) {
  const panelId = id!;
  const scope = getCurrentScope()!;
  /** Whether the cloud has the codes of the users, which it never shows. Else they must be entered again. */
  const keepsCodes = services_manager.store_user_codes && UserService.dealerInfo?.store_user_codes === true;
  /** What is being done before the dialog closes. */
  const doing = ref('');

  const sources = useReading('sources', async () => {
    const readBackups = PanelProgArchiveService.getBackupsForPanel(panelId);
    // What can't be read is not offered as a choice.
    const [hasCopy, backups] = await Promise.all([
      hasProgrammingCopy(panelId).catch(log.error),
      readBackups.catch(log.error),
    ]);
    return [
      ...(hasCopy ? [{ label: 'Most Recent Programming', value: 'cache' as Source }] : []),
      ...(backups ?? [])
        .toSorted(newestFirst)
        .map((backup) => ({ label: labelOf(backup), value: backup.Id as Source })),
    ];
  });

  /** Needed because the new panel's first connection deletes the cloud's copy, and a reload what this page has read. */
  async function backUp(known: readonly ProgBackup[]): Promise<ProgBackup['Id']> {
    await PanelProgArchiveService.createBackup(panelId);
    const until = Date.now() + LONGEST_WAIT;
    while (Date.now() < until) {
      await promiseTimeout(PROPS.pollWaitTime);
      if (!scope.active) throw 'USER_CANCELLED';
      const backups = await PanelProgArchiveService.getBackupsForPanel(panelId);
      const made = backups.find(({ Id }) => !known.some((backup) => backup.Id === Id));
      if (made) return made.Id;
    }
    throw refusal(
      'No backup of the old programming was made. Nothing has changed. Try again, or choose another source.',
    );
  }

  /** What is sent to the new panel. */
  interface Sent {
    readonly backup?: LoadedBackup;
    readonly isLatest?: boolean;
    readonly unread?: Unread;
    readonly effects?: Effects;
  }
  const read = (backupId: ProgBackup['Id']) => named('error caching backup', PanelProgArchiveService.read(backupId));

  /**
   * Reads the old panel, as the cloud does not know what was changed at its keypad. If that fails, only the cloud's copy
   * and older backups are left.
   */
  async function readLatest(): Promise<Sent> {
    const reading = readPanel(panelId).then(
      () => true,
      (failure) => log.debug('The old panel could not be read', failure),
    );
    const known = await named('error backing up', PanelProgArchiveService.getBackupsForPanel(panelId));
    if (await reading) return { backup: await read(await named('error backing up', backUp(known))), isLatest: true };
    const [newest] = known.toSorted(newestFirst);
    return { backup: newest && (await read(newest.Id)), isLatest: true, unread: { lastBackup: newest?.CreatedUtc } };
  }

  /** Reads a backup, and asks if that changes whose codes are valid. Undefined if the user thinks better of it. */
  async function readChosen(backupId: ProgBackup['Id']): Promise<Sent | undefined> {
    doing.value = COMPARING;
    const backup = await read(backupId);
    const effects = await effectsOfBackup(backup, true);
    doing.value = '';
    const isNews = backup.CodesStored || !effects || Object.values(effects).some((names) => names.length);
    if (!scope.active || (isNews && !(await isBackupWanted(QUESTION, backup, effects)))) return undefined;
    return { backup, effects };
  }

  onScopeDispose(() => {
    if (doing.value === BACKING_UP) tellCancelled();
  });

  function giveUp(): void {
    tellCancelled();
    dialog.close();
  }

  /** Nothing has changed until the serial number is saved. A user who leaves before that cancels the replacement. */
  async function start(action: 'push' | 'pull'): Promise<void> {
    const { serial, source } = replacement;
    mustBeFree(panelId);
    await untilQuiet(panelId);
    if (!scope.active) return;
    if (!(await InitialConnectionService.isWanted(panelId))) return giveUp();
    // This question comes last, as others may add somebody meanwhile.
    const chosen = action === 'push' && source !== 'cache' ? await readChosen(source!) : {};
    if (!chosen) return;
    doing.value = BACKING_UP;
    // If the new panel keeps its own programming, the old one is left in the backups only.
    const sent = action === 'pull' || source === 'cache' ? await readLatest() : chosen;
    const { backup, ...latest }: Sent = action === 'pull' ? {} : sent;
    if (await leavingAnswer()) return giveUp();
    if (!scope.active) return;
    doing.value = 'The new serial number is being saved...';
    const replaced = {
      newSerialNumber: serial,
      oldSerialNumber: panel!.serial_number,
      canRestoreUserCodes: keepsCodes,
      initialConnectionCompleted: false,
    };
    dialog.allowClosing();
    await holdPage(async () => {
      ReplacePanelService.steps[panelId] = 'connecting';
      ReplacePanelService.setReplacementData({ panelId, action, replaced, ...latest }, backup);
      try {
        await named('error saving the serial number', saveNewNumber(panelId));
      } catch (failure) {
        // If there was no answer, the cloud may have the new number. The replacement then continues, and finds out.
        if (!isUnanswered(failure)) {
          if (!ReplacePanelService.replacingPanel(panelId)) {
            // A colleague has replaced the panel meanwhile, so there is nothing to try again.
            showFailure(failure, undefined, { title: name ?? undefined });
            return dialog.close();
          }
          ReplacePanelService.init(panelId);
          if (scope.active && dialog.refuse(failure)) return;
          throw failure;
        }
      }
      if (!scope.active) return void handOver(panelId); // goes on, but doesn't bring the user back
      dialog.close();
      await beginHandover(panelId);
    });
  }

  const replacement = reactive({
    keepsCodes,
    serial: '',
    source: undefined as Source | undefined,
    sources,
    doing,
    push: () => start('push').finally(() => (doing.value = '')),
    pull: () => start('pull').finally(() => (doing.value = '')),
  });
  return replacement;
}
