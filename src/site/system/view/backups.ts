/*
 * Keeps the state behind a panel's list of backups and the actions that change it. One reading
 * fetches the backups and the schedule together. The message, the limit and the permission to back
 * up are computed from that reading, so they follow when it is read again or when a protection
 * flag changes. Viewing a backup and sending one to the panel go through the same gate, `open`, so
 * one can't start while the other is still loading.
 */
import type { BackupSchedule, ProgBackup } from '@/common/api/backups';
import { hasStatus } from '@/common/api/http';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { date } from '@/common/filters/dates';
import { holdPage } from '@/common/lib/hold-page';
import { lastRun } from '@/common/lib/last-run';
import { states } from '@/common/router/current';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { alerts } from '@/common/ui/alerts';
import { named, showFailure } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { computed, reactive, ref } from 'vue';
import { restoreBackup } from '../replacement/restore-question';

/** When the next backup is due, or why there is none. The strongest reason counts. */
function messageOf(backups: readonly ProgBackup[], schedule: BackupSchedule | undefined, isFull: boolean): string {
  if (!schedule) return 'Scheduling first backup';
  if (!schedule.Enabled) return 'Backups have been disabled for this system';
  if (schedule.InProgress) return 'Backup in progress';
  // Only the messages below get this prefix, so a disabled schedule or a running backup is
  // reported without it. An empty list with no `NextRunUtc` gives "No backups. Scheduling next
  // backup".
  const start = backups.length ? '' : 'No backups. ';
  if (isFull) return `${start}Max number of backups protected`;
  if (!schedule.NextRunUtc) return `${start}Scheduling next backup`;
  return `${start}Next backup scheduled for ${date(schedule.NextRunUtc, 'medium')}`;
}

/** The backups of a panel's programming, and when the next one is due. */
export function useBackups({ id, customer_id }: controlSystemModel) {
  const panel_id = id!;

  /** Undefined if the panel has no schedule. */
  const readSchedule = () =>
    PanelProgArchiveService.getSchedule(panel_id).catch((failure) => {
      // A 404 is a valid answer: it leads to "Scheduling first backup" and leaves backing up
      // allowed. Any other failure is thrown on and fails the whole reading.
      if (hasStatus(failure, 404)) return undefined;
      throw failure;
    });
  const reading = useReading('backups', async () => {
    const [backups, schedule] = await Promise.all([
      named('error getting programming backups', PanelProgArchiveService.getBackupsForPanel(panel_id)),
      named('error getting panel programming archive schedule', readSchedule()),
    ]);
    // The list is reactive so that writing `Protected` on one of its backups in `protectionChange`
    // recomputes `isFull`, and with it the message and `mayBackUp`.
    return { backups: reactive([...backups]), schedule };
  });
  whenBack(reading.read); // there may be a newer one to send
  const backups = computed(() => reading.value?.backups ?? []);
  const schedule = computed(() => reading.value?.schedule);
  // Without a schedule or a `MaxBackups` the limit is infinite, so the list is never full. With a
  // limit of 3, a list of five backups is full once three are protected.
  const isFull = computed(
    () => backups.value.filter((backup) => backup.Protected).length >= (schedule.value?.MaxBackups ?? Infinity),
  );

  /** The backups that are being changed. Two changes of the same one could arrive in the wrong order. */
  const changing = new Set<number>();
  const isLeft = lastRun()();
  /** Backups are opened one at a time, and only if the user is still on the page. */
  const isOpening = ref(false);
  // A call made during another load is dropped, not queued. `finally` clears the flag before
  // `then` runs, so the flag covers the loading but not the navigation or question that follows.
  async function open<T>(load: () => Promise<T>, then: (loaded: T) => unknown): Promise<void> {
    if (isOpening.value) return;
    isOpening.value = true;
    let loaded: T;
    try {
      loaded = await load();
    } catch (failure) {
      if (!isLeft()) showFailure(failure, 'error loading backup');
      return;
    } finally {
      isOpening.value = false;
    }
    if (loaded && !isLeft()) await then(loaded);
  }

  return reactive({
    reading,
    backups,
    isOpening,
    hasTable: computed(() => schedule.value?.Enabled === true && backups.value.length > 0),
    mayBackUp: computed(() => {
      // Nothing may be backed up until the first read has ended. If that read fails, the schedule
      // stays undefined and a backup is allowed.
      const isKnown = reading.value !== undefined || reading.hasFailed;
      return isKnown && (!schedule.value || (schedule.value.Enabled && !isFull.value));
    }),
    scheduleMessage: computed(() => messageOf(backups.value, schedule.value, isFull.value)),

    /** The backup is made later, so the list doesn't change yet. */
    async triggerBackup(): Promise<void> {
      const create = async () => {
        // The connection has to be ready first. If this fails, no backup is requested and the
        // success alert is not pushed.
        await InitialConnectionService.ensureConnectionReady(panel_id);
        await PanelProgArchiveService.createBackup(panel_id);
      };
      await named('error backing up', holdPage(create));
      alerts.push({ type: 'success', text: 'creating backup - please check back later' });
    },
    async protectionChange(backup: ProgBackup, isOn: boolean): Promise<void> {
      if (changing.has(backup.Id)) return;
      changing.add(backup.Id);
      // The flag is set before the request because `setProtection` receives this same object. The
      // rollback to `!isOn` restores the old value only if `isOn` was a real change.
      backup.Protected = isOn;
      try {
        await PanelProgArchiveService.setProtection(backup);
      } catch (failure) {
        backup.Protected = !isOn;
        showFailure(failure, 'error setting protection');
      } finally {
        changing.delete(backup.Id);
      }
    },
    loadToView: ({ Id }: ProgBackup) =>
      open(
        () => PanelProgArchiveService.cache.backup.load(Id),
        () =>
          states.go('app.panel_programming.programming_print', {
            customer_id,
            control_system_id: panel_id,
            panel_id,
          }),
      ),
    sendToPanel: ({ Id }: ProgBackup) => open(() => PanelProgArchiveService.read(Id), restoreBackup),
  });
}
