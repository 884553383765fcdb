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
import { newestFirst, updateFor } from './firmware';
import { orderUpdate, PANEL_UPDATE } from './order-update';

const updateStatuses = {
  /** Nothing is decided. */
  UPDATE_UNKNOWN: '',
  UPDATE_AVAILABLE: 'updateAvailable',
  UPDATE_NOT_AVAILABLE: 'updateNotAvailable',
  UPDATE_IN_PROGRESS: 'updateInProgress',
  /** Ordered, but not yet seen at work. */
  UPDATE_PENDING: 'updatePending',
} as const;
type UpdateStatus = (typeof updateStatuses)[keyof typeof updateStatuses];

// What was begun for one panel has no say for the next.
const beginOffers = lastRun();
const beginGroups = lastRun();
const beginWatch = lastRun();

/** What a report of the scheduler says of the progress, if anything. */
function percentIn(report: string | null): number | undefined {
  try {
    const { details } = JSON.parse(report ?? '{}') as { details?: { completion_percentage?: number } };
    return details?.completion_percentage;
  } catch {
    return undefined;
  }
}

/** New firmware for one panel, installed by the cloud: what there is, how far it is, and what was done before. */
class RemoteUpdates {
  readonly JOB_GROUP_TYPE_NAME = PANEL_UPDATE;
  readonly JOB_TYPE_NAME = PANEL_UPDATE;
  readonly updateStatuses = updateStatuses;

  currentStatus: UpdateStatus = updateStatuses.UPDATE_UNKNOWN;
  updatePercent = 0;
  activePanelId?: Id;
  /** Those of the active panel, or of a whole dealer. */
  updateJobGroups: readonly JobGroup[] = [];
  /** What the active panel is offered, the newest first. */
  availableUpdates: readonly PanelFirmware[] = [];
  /** The group that is watched. */
  activeUpdateWatcher?: number;
  /** Counts the updates that were watched to their end. */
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

  /** Judged by what is known of the active panel: it has to be read before, where its firmware may have changed. */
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

  /** Orders the update of the active panel, and watches it. The versions and names are for the lists of updates. */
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
  /** Without those that have not begun. */
  async getRunningUpdatesForPanel(): Promise<readonly JobGroup[]> {
    const groups = await this.getUpdatesForPanel();
    return groups.filter(({ GroupStatus }) => GroupStatus.toLowerCase().includes('running'));
  }
  /** The newest first: all of them, or with `pages` 1 those of the first page. */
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

  /** Follows an update until it ends, its state can't be read, or nobody wants to know any more. */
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
  end({ JobStatus, JobOutput }: GroupJob): void {
    this.setStatus(updateStatuses.UPDATE_UNKNOWN);
    this.stopUpdateWatcher();
    // One whose end is unknown may have succeeded.
    if (!JobSchedulerService.isCompleteStatus(JobStatus) && !JobSchedulerService.isUnknownStatus(JobStatus))
      alerts.push({ type: 'error', text: JobOutput || 'Error completing remote firmware update for system' });
    this.panelUpdateComplete++;
  }
}

export const RemoteUpdateService = service(RemoteUpdates);
