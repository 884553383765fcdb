import { del, get, post, resource } from './resource';

/** A copy of a panel's programming that is kept. */
export interface ProgBackup {
  Id: number;
  PanelId: number;
  CreatedUtc: string;
  FirmwareVersion: string | null;
  FirmwareDate: string | null;
  Protected: boolean;
  Type: 'Original' | 'Scheduled' | 'Manual';
}

/** With what it holds: JSON, by concept. */
export interface ProgBackupContent extends ProgBackup {
  Data: string;
  /** User codes belong to it, which only the cloud can put back. */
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
  /** How many may be protected. */
  MaxBackups: number;
}

export const PanelProgArchiveJobsApi = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/PanelProgArchive/Panels/:panelId/:concept/:conceptId/:action',
  actions: {
    qualifies: get<{ Qualifies: boolean }>({ concept: 'Qualifies' }),
    createBackup: post({ concept: 'Backups', action: 'Create' }),
    deleteBackups: del({ concept: 'Backups' }),
    setProtection: post({ concept: 'Backups', action: 'SetProtection' }),
    getSchedule: get<BackupSchedule>({ concept: 'Schedule' }),
    deleteSchedule: del({ concept: 'Schedule' }),
    finalizeRestoral: post({ concept: 'Backups', action: 'FinalizeRestoral' }),
  },
});
