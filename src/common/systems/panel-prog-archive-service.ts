import { findIfLost } from '@/common/api/create-once';
import { type Id, idText } from '@/common/api/odata';
import { PanelODataAPI } from '@/common/api/reporting';
import { PanelProgArchiveODataApi, type ProgBackup, type ProgBackupContent } from '@/common/api/backups';
import type { UntypedRecord } from '@/common/api/resource';
import type { PanelEntry } from '@/common/api/systems';
import { type BackupSchedule, PanelProgArchiveJobsApi } from '@/common/api/backups';
import { sameId, isMissing } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { isChanging, onStateChange, openPlace, states } from '@/common/router/current';
import type { StateChange } from '@/common/router/router';
import { openDialog } from '@/common/ui/popups';

export interface LoadedBackup extends Omit<ProgBackupContent, 'Data'> {
  /** The programming, by concept. */
  Data: Readonly<UntypedRecord>;
}

/** The question before a backup is sent to its panel. */
export const RESTORE_QUESTION = {
  title: 'Restore From Backup',
  message:
    "Depending on the amount of programming, this can be a lengthy process. Please don't close your browser during the exchange. Would you like to continue?",
} as const;

/** The screens on which an open backup stays open. */
const KEEPING = ['app.control_system', 'app.panel_programming.programming_print'];

class Archive {
  data: LoadedBackup | null = null;

  close(): void {
    this.data = null;
  }
  signedOut(): void {
    this.close();
  }
}
const archive = service(Archive);

/** Closes the backup when the user opens another panel or another kind of screen. */
function followScreen({ next, nextParams }: StateChange): void {
  if (archive.data && !(KEEPING.includes(next) && sameId(nextParams.control_system_id, archive.data.PanelId)))
    archive.close();
}
onStateChange(followScreen);

type Firmware = Pick<PanelEntry, 'software_version' | 'software_date'>;
const isSame = (one?: string | null, other?: string | null) => String(one ?? '') === String(other ?? '');

/** The cloud's backups of panels' programming. One backup at a time can be open, to be viewed or restored. */
export const PanelProgArchiveService = {
  async qualifies(panelId: Id | null | undefined): Promise<boolean> {
    if (isMissing(panelId)) return false;
    return (await PanelProgArchiveJobsApi.qualifies({ panelId })).Qualifies;
  },

  /** Resolves when the cloud has accepted the order, even if the answer got lost. The backup itself is made later. */
  async createBackup(panelId: Id): Promise<void> {
    await findIfLost<unknown>(PanelProgArchiveJobsApi.createBackup({}, { panelId }), async () => {
      const schedule = await PanelProgArchiveService.getSchedule(panelId);
      return schedule?.InProgress ? schedule : undefined;
    });
  },
  getBackupsForPanel: async (panel_id: Id): Promise<readonly ProgBackup[]> =>
    (await PanelODataAPI.getProgBackups({ panel_id })).value,
  async read(id: Id): Promise<LoadedBackup> {
    const backup = await PanelProgArchiveODataApi.getBackup({ id });
    return { ...backup, Data: JSON.parse(backup.Data) as UntypedRecord };
  },
  /** Rejects with 404 if the panel has no schedule. */
  getSchedule: (panelId: Id): Promise<BackupSchedule> => PanelProgArchiveJobsApi.getSchedule({ panelId }),
  async setProtection({ PanelId: panelId, Id: conceptId, Protected: protect }: ProgBackup): Promise<void> {
    await PanelProgArchiveJobsApi.setProtection({}, { panelId, conceptId, protect });
  },
  async deleteBackups(panelId: Id): Promise<void> {
    await PanelProgArchiveJobsApi.deleteBackups({ panelId: idText(panelId) });
  },
  async deleteSchedule(panelId: Id): Promise<void> {
    await PanelProgArchiveJobsApi.deleteSchedule({ panelId: idText(panelId) });
  },

  cache: {
    backup: {
      get data(): LoadedBackup | null {
        return archive.data;
      },
      /**
       * Opens a backup and closes the previous one. Returns false, and opens nothing, if the user has gone to another
       * screen meanwhile.
       */
      async load(backupId: Id): Promise<boolean> {
        const place = openPlace();
        const data = await PanelProgArchiveService.read(backupId);
        if (isChanging() || openPlace() !== place) return false;
        archive.data = data;
        return true;
      },
      clear(navigate: boolean): void {
        archive.close();
        if (navigate) void states.go('app.control_system');
      },
    },
  },

  /** Whether to send the backup to this panel. Asks if it is for other firmware. */
  async restorePanel({ FirmwareVersion, FirmwareDate }: LoadedBackup, panel?: Firmware): Promise<boolean> {
    const { software_version, software_date } = panel ?? {};
    if (isSame(FirmwareVersion, software_version) && isSame(FirmwareDate, software_date)) return true;
    const { default: dialog } = await import('./firmware-warning.vue');
    const answer = await openDialog<'confirmed'>(dialog, {
      backup: { version: FirmwareVersion, date: FirmwareDate },
      panel: { version: software_version, date: software_date },
    });
    return answer === 'confirmed';
  },

  /** Makes the cloud restore the user codes that it has stored with a backup. */
  async finalizeRestoral({ CodesStored, PanelId: panelId, Id: conceptId }: LoadedBackup): Promise<void> {
    if (CodesStored) await PanelProgArchiveJobsApi.finalizeRestoral({}, { panelId, conceptId });
  },
};
