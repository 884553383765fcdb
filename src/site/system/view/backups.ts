import type { BackupSchedule, ProgBackup } from '@/common/api/backups';
import { hasStatus } from '@/common/api/http';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { date } from '@/common/filters/dates';
import { lastRun } from '@/common/lib/last-run';
import { states } from '@/common/router/current';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { alerts } from '@/common/ui/alerts';
import { dropErrors } from '@/common/ui/popups';
import { computed, reactive, ref, shallowRef } from 'vue';

const tell = (text: string, json: unknown) => void alerts.push({ type: 'error', text, json });

/** What is told of the next backup, the strongest reason first. */
function messageOf(backups: readonly ProgBackup[], schedule: BackupSchedule | undefined, isFull: boolean): string {
  if (!schedule) return 'Scheduling first backup';
  if (!schedule.Enabled) return 'Backups have been disabled for this system';
  if (schedule.InProgress) return 'Backup in progress';
  const start = backups.length ? '' : 'No backups. ';
  if (isFull) return `${start}Max number of backups protected`;
  if (!schedule.NextRunUtc) return `${start}Scheduling next backup`;
  return `${start}Next backup scheduled for ${date(schedule.NextRunUtc, 'medium')}`;
}

/** The backups of a panel's programming, and when the next one is due. */
export function useBackups({ id, customer_id }: controlSystemModel) {
  const panel_id = id!;
  const backups = ref<ProgBackup[]>([]);
  const schedule = shallowRef<BackupSchedule>();
  const state = ref<'busy' | 'failed' | 'read'>('busy');
  const isFull = computed(
    () => backups.value.filter((backup) => backup.Protected).length >= (schedule.value?.MaxBackups ?? Infinity),
  );

  const begin = lastRun();
  async function readBackups(): Promise<void> {
    backups.value = [...(await PanelProgArchiveService.getBackupsForPanel(panel_id))];
  }
  /** Not every panel has one. */
  async function readSchedule(): Promise<void> {
    schedule.value = await PanelProgArchiveService.getSchedule(panel_id).catch((failure) => {
      if (hasStatus(failure, 404)) return undefined;
      throw failure;
    });
  }
  async function load(): Promise<void> {
    const isLate = begin();
    state.value = 'busy';
    const [list, plan] = await Promise.allSettled([readBackups(), readSchedule()]);
    if (isLate()) return;
    if (list.status === 'rejected') tell('error getting programming backups', list.reason);
    if (plan.status === 'rejected') tell('error getting panel programming archive schedule', plan.reason);
    state.value = [list, plan].some(({ status }) => status === 'rejected') ? 'failed' : 'read';
  }
  void load();

  /** Two changes of one backup could arrive in the wrong order. */
  const changing = new Set<number>();
  const beginOpening = lastRun();
  /** One at a time, and only for who is still here. */
  const isOpening = ref(false);
  async function open({ Id }: ProgBackup, then: () => unknown): Promise<void> {
    if (isOpening.value) return;
    const isLate = beginOpening();
    const { backup } = PanelProgArchiveService.cache;
    isOpening.value = true;
    try {
      await backup.load(Id);
    } catch (json) {
      if (!isLate()) tell('error loading backup', json);
      return;
    } finally {
      isOpening.value = false;
    }
    if (isLate()) backup.clear(false);
    else await then();
  }

  return reactive({
    backups,
    state,
    tryAgain(): Promise<void> {
      dropErrors();
      return load();
    },
    isOpening,
    hasTable: computed(() => schedule.value?.Enabled === true && backups.value.length > 0),
    mayBackUp: computed(() => !schedule.value || (schedule.value.Enabled && !isFull.value)),
    scheduleMessage: computed(() => messageOf(backups.value, schedule.value, isFull.value)),

    /** It is made later: the list stays as it is. */
    async triggerBackup(): Promise<void> {
      try {
        await InitialConnectionService.ensureConnectionReady(panel_id);
        await PanelProgArchiveService.createBackup(panel_id);
        alerts.push({ type: 'success', text: 'creating backup - please check back later' });
      } catch (json) {
        tell('error backing up', json);
      }
    },
    async protectionChange(backup: ProgBackup, isOn: boolean): Promise<void> {
      if (changing.has(backup.Id)) return;
      changing.add(backup.Id);
      backup.Protected = isOn;
      try {
        await PanelProgArchiveService.setProtection(backup);
      } catch (json) {
        backup.Protected = !isOn;
        tell('error setting protection', json);
      } finally {
        changing.delete(backup.Id);
      }
    },
    loadToView: (backup: ProgBackup) =>
      open(backup, () =>
        states.go('app.panel_programming.programming_print', {
          customer_id,
          control_system_id: panel_id,
          panel_id,
        }),
      ),
    sendToPanel: (backup: ProgBackup) => open(backup, () => PanelProgArchiveService.restorePanel()),
  });
}
