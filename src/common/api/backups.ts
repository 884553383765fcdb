import { del, get, post, resource, type UntypedRecord } from './resource';

/** A backup of a panel's programming. */
export interface ProgBackup {
  Id: number;
  PanelId: number;
  CreatedUtc: string;
  FirmwareVersion: string | null;
  FirmwareDate: string | null;
  Protected: boolean;
  Type: 'Original' | 'Scheduled' | 'Manual';
}

/** A backup with its content: JSON by concept. */
export interface ProgBackupContent extends ProgBackup {
  Data: string;
  /** User codes were stored with the backup. Only the cloud can restore them. */
  CodesStored: boolean;
}

export const PanelProgArchiveODataApi = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/PanelProgBackups(:id)',
  actions: {
    getBackup: get<ProgBackupContent>(),
  },
});

/** When the backups of a panel's programming are taken. */
export interface BackupSchedule {
  Enabled: boolean;
  InProgress: boolean;
  NextRunUtc: string | null;
  /** The maximum number of protected backups. */
  MaxBackups: number;
}

export const PanelProgArchiveJobsApi = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/PanelProgArchive/Panels/:panelId/:concept/:conceptId/:action',
  actions: {
    qualifies: get<{ Qualifies: boolean }>({ concept: 'Qualifies' }),
    createBackup: post({ concept: 'Backups', action: 'Create' }),
    deleteBackups: del(['panelId'], { concept: 'Backups' }),
    setProtection: post<UntypedRecord, UntypedRecord, 'protect'>({ concept: 'Backups', action: 'SetProtection' }),
    getSchedule: get<BackupSchedule>({ concept: 'Schedule' }),
    deleteSchedule: del(['panelId'], { concept: 'Schedule' }),
    finalizeRestoral: post({ concept: 'Backups', action: 'FinalizeRestoral' }, { isRepeatable: true }),
  },
});
