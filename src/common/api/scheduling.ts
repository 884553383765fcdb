import type { JobGroup } from './jobs';
import { del, get, type Open, post, put, resource } from './resource';

/** Asks for a login to the end-user app of one system that ends by itself. */
export interface TempAppUserBody {
  AuthToken: string | undefined;
  PanelId: number | null;
  HoursTillDestruction: number;
}
export interface TempAppUserStatus {
  /** How the making of the login goes, in the words of a job. */
  CreateJobStatus: string;
  /** Missing until there is a login. */
  DestroyJobData?: { TempAppUserId: number; DestructionTime: string };
}

export const CustomReportsAPI = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/SchedulerJobReports/:dealers/:dealer_id/:customers/:customer_id/:users/:user_id/:report_id/:action',
  actions: {
    newReport: get({ report_id: 'new' }),
    getAllReportsForDealer: get<Open[]>({ dealers: 'Dealers' }, { list: true }),
    getAllReportsForCustomer: get<Open[]>({ dealers: 'Dealers', customers: 'customers' }, { list: true }),
    getAllReportsForUser: get<Open[]>({ dealers: 'Dealers', users: 'users' }, { list: true }),
    getReportStatus: get({ action: 'status' }),
    showReport: get(),
    runReport: get({ action: 'run' }),
    createReport: post(),
    updateReport: put({ report_id: '@report_id' }),
    deleteReport: del(),
  },
});

export const DealerCharges = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/pod/DealerCharges/:dealer/:id',
  actions: {
    query: get<Open[]>({ dealer: 'dealer' }, { list: true }),
  },
});

export const OnDemandTierAPI = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/pod/:action/:type/:dealer_id/:id/:new',
  actions: {
    showOnDemandPricing: get<Open[]>({ action: 'DealerCharges', type: 'dealer' }, { list: true }),
    createOnDemandPricingTier: post({ action: 'DealerCharges' }),
    updateOnDemandPricingTier: put({ action: 'DealerCharges', id: '@id' }),
    showCommunicationOptions: get({ action: 'DealerODDefault', type: 'dealer' }),
    updateCommunicationOptions: put({ action: 'DealerODDefault', id: '@id' }),
    newDealerCharge: get({ action: 'DealerCharges', type: 'dealer', new: 'new' }),
  },
});

export const PanelFirmwaresAPI = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/panelfirmwares',
  actions: {
    query: get<Open[]>(undefined, { list: true }),
  },
});

export const PanelOD = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/pod/PanelOD/:panel/:id',
  actions: {
    get: get({ panel: 'panel' }),
    update: put(),
    save: post(),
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

export const TempAppUserAPI = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/TempAppUser/:route/:groupId',
  actions: {
    create: post<JobGroup, TempAppUserBody>({ route: 'Create' }),
    getStatus: get<TempAppUserStatus>({ route: 'Status' }),
  },
});
