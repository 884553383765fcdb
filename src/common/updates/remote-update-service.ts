import { wait } from '@/common/lib/wait';
import type { GroupJob, JobGroup, JobGroupWithJobs } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { AvailableUpdates, type PanelFirmware } from '@/common/api/updates';
import { PROPS } from '@/common/config/props';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { service } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { alerts } from '@/common/ui/alerts';
import { whyFailed } from './after-leaving';
import { newestFirst, updateFor } from './firmware';
import { orderUpdate, PANEL_UPDATE } from './order-update';

const updateStatuses = {
  /** Not known yet. */
  UPDATE_UNKNOWN: '',
  UPDATE_AVAILABLE: 'updateAvailable',
  UPDATE_NOT_AVAILABLE: 'updateNotAvailable',
  UPDATE_IN_PROGRESS: 'updateInProgress',
  /** Ordered, but not started yet. */
  UPDATE_PENDING: 'updatePending',
} as const;
type UpdateStatus = (typeof updateStatuses)[keyof typeof updateStatuses];

// Drops answers that belong to a previous panel.
const beginOffers = lastRun();
const beginGroups = lastRun();
const beginWatch = lastRun();

/** The progress in a report of the scheduler. Undefined if there is none. */
function percentIn(report: string | null): number | undefined {
  try {
    const { details } = JSON.parse(report ?? '{}') as { details?: { completion_percentage?: number } };
    return details?.completion_percentage;
  } catch {
    return undefined;
  }
}

/** Firmware updates of panels: available versions, the progress of a running update, and earlier updates. */
class RemoteUpdates {
  readonly JOB_GROUP_TYPE_NAME = PANEL_UPDATE;
  readonly JOB_TYPE_NAME = PANEL_UPDATE;
  readonly updateStatuses = updateStatuses;

  currentStatus: UpdateStatus = updateStatuses.UPDATE_UNKNOWN;
  updatePercent = 0;
  activePanelId?: Id;
  /** The updates of the current panel, or of all panels of a dealer. */
  updateJobGroups: readonly JobGroup[] = [];
  /** The firmware available for the current panel, newest first. */
  availableUpdates: readonly PanelFirmware[] = [];
  /** The id of the group that is being watched. */
  activeUpdateWatcher?: number;
  /** The number of updates that were watched until their end. */
  panelUpdateComplete = 0;

  initialize(panelId?: Id): void {
    this.activePanelId = panelId;
    this.stopUpdateWatcher();
    beginOffers();
    beginGroups();
    this.setStatus(updateStatuses.UPDATE_UNKNOWN);
    this.updatePercent = 0;
    this.updateJobGroups = [];
    this.availableUpdates = [];
  }
  signedOut(): void {
    this.initialize();
  }

  setStatus(status: UpdateStatus): void {
    this.currentStatus = status;
  }

  /** Depends on the record of the current panel. So read that first, if its firmware may have changed. */
  async getAvailableUpdates(): Promise<readonly PanelFirmware[]> {
    const isLate = beginOffers();
    const id = this.activePanelId!;
    try {
      const offers = await AvailableUpdates.query({ id });
      const updates = offers.map(({ panel_firmware }) => panel_firmware).toSorted(newestFirst);
      if (isLate()) return updates;
      this.availableUpdates = updates;
      const panel = ControlSystemsService.systemOf(id)?.panel;
      if (panel && updateFor(panel, updates)) this.setStatus(updateStatuses.UPDATE_AVAILABLE);
      else if (panel || !updates.length) this.setStatus(updateStatuses.UPDATE_NOT_AVAILABLE);
      return updates;
    } catch (failure) {
      if (!isLate()) this.setStatus(updateStatuses.UPDATE_UNKNOWN);
      throw failure;
    }
  }

  /** Orders an update of the current panel, and watches it. Versions and names are shown in the lists of updates. */
  async updatePanel(
    fromVersion: string,
    toVersion: string,
    customerName?: string,
    systemName?: string,
    firmware = this.availableUpdates[0],
  ): Promise<JobGroupWithJobs> {
    const GroupData = this.getGroupData(fromVersion, toVersion, customerName, systemName);
    this.stopUpdateWatcher();
    const isLate = beginWatch();
    this.setStatus(updateStatuses.UPDATE_PENDING);
    try {
      const group = await orderUpdate(this.activePanelId!, firmware, { GroupData });
      if (isLate()) return group;
      this.updateJobGroups = [...this.updateJobGroups, group];
      this.startUpdateWatcher(group.Id);
      return group;
    } catch (failure) {
      if (!isLate()) this.setStatus(updateStatuses.UPDATE_UNKNOWN);
      throw failure;
    }
  }

  getGroupData(fromVersion: string, toVersion: string, customerName?: string, systemName?: string): string {
    return JSON.stringify({
      customer_name: UserService.customerInfo?.name || customerName || '-----',
      control_system_name: UserService.controlSystem?.name || systemName || '-----',
      from_version: fromVersion,
      to_version: toVersion,
    });
  }

  getUpdateStatus(groupId: Id): Promise<JobGroupWithJobs> {
    return JobSchedulerService.getJobGroup(groupId);
  }

  getUpdatesForPanel(): Promise<readonly JobGroup[]> {
    const panelId = this.activePanelId!;
    return this.readGroups((type) => JobSchedulerService.getJobGroupsByPanel(type, panelId));
  }
  /** The running updates, without those that have not started yet. */
  async getRunningUpdatesForPanel(): Promise<readonly JobGroup[]> {
    const groups = await this.getUpdatesForPanel();
    return groups.filter(({ GroupStatus }) => GroupStatus.toLowerCase().includes('running'));
  }
  /** All updates of a dealer, the newest first. With `pages` 1 only the first page. */
  getAllUpdatesForDealer(dealerId: Id, pages?: number): Promise<readonly JobGroup[]> {
    return this.readGroups((type) => JobSchedulerService.getJobGroupsByDealerId(type, dealerId, pages));
  }
  async readGroups(read: (type: number) => Promise<readonly JobGroup[]>): Promise<readonly JobGroup[]> {
    const isLate = beginGroups();
    const type = await JobSchedulerService.getJobGroupTypeByName(this.JOB_GROUP_TYPE_NAME);
    const groups = await read(type.Id);
    if (!isLate()) this.updateJobGroups = groups;
    return groups;
  }

  /** Follows an update until it ends, its status can't be read, or another watch begins. */
  startUpdateWatcher(groupId: number): void {
    const isLate = beginWatch();
    const group = this.updateJobGroups.find(({ Id }) => Id === groupId);
    this.activeUpdateWatcher = groupId;
    this.updatePercent = percentIn(group?.GroupOutput ?? null) ?? 0;
    void this.follow(groupId, isLate);
  }
  stopUpdateWatcher(): void {
    beginWatch();
    this.activeUpdateWatcher = undefined;
  }

  async follow(groupId: number, isLate: () => boolean): Promise<void> {
    while (!isLate()) {
      await wait(PROPS.updateWatcherInterval);
      if (isLate()) return;
      try {
        const group = await this.getUpdateStatus(groupId);
        if (!isLate()) this.take(group);
      } catch (failure) {
        log.debug('The state of the update could not be read', failure);
        if (isLate()) return;
        this.setStatus(updateStatuses.UPDATE_UNKNOWN);
        this.stopUpdateWatcher();
      }
    }
  }
  take(group: JobGroupWithJobs): void {
    this.updateJobGroups = this.updateJobGroups.map((one) => (one.Id === group.Id ? group : one));
    const [job] = group.SchedulerJobs;
    if (!JobSchedulerService.isRunningStatus(job.JobStatus)) return this.end(job);
    this.updatePercent = Number(percentIn(job.VlapiStatus) ?? this.updatePercent);
    this.setStatus(updateStatuses.UPDATE_IN_PROGRESS);
  }
  end(job: GroupJob): void {
    this.setStatus(updateStatuses.UPDATE_UNKNOWN);
    this.stopUpdateWatcher();
    const text = whyFailed(job);
    if (text) alerts.push({ type: 'error', text });
    this.panelUpdateComplete++;
  }
}

export const RemoteUpdateService = service(RemoteUpdates);
