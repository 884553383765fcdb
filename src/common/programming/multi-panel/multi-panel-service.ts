import { wait } from '@/common/lib/wait';
import { CustomersV2API } from '@/common/api/customers';
import type { GroupJob, GroupJobBody, JobGroupWithJobs } from '@/common/api/jobs';
import { gatherPages } from '@/common/api/notices';
import type { Id } from '@/common/api/odata';
import { ControlSystemODataAPI } from '@/common/api/reporting';
import type { PanelEntry } from '@/common/api/systems';
import { getHardwareFamilyFromHardwareModel, isVideoOnly } from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import { ACTIVE_STATUSES, JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { plainApostrophes } from '@/common/lib/search-text';
import { service } from '@/common/lib/service';
import { OdataPageService } from '@/common/reports/odata-page-service';
import { UserService } from '@/common/session/user-service';
import { Panel } from '../panel';
import { calcJobDetails, type CopyJob, jobsOf } from './copy-jobs';
import { followCopies } from './outcome';

interface Facts extends Pick<PanelEntry, 'arming_system' | 'hardware_family' | 'hardware_model' | 'online'> {
  software_version: string | number | null;
}

/** A system to which a change can be copied. It is also a `Panel`, to read the system's programming. */
export interface OfferedPanel extends Panel, Facts {
  id: number;
  name: string;
  /** The change is copied to this system. */
  selected?: boolean;
  /** This is the system on the screen. */
  templateSystem?: boolean;
  /** Who is meant there, if the user had to choose. */
  meant?: unknown;
  /** The values of items in a nested list that are selected at first. */
  nestedListData?: readonly unknown[];
}

function offer(id: number, name: string, facts: Facts, own?: Id): OfferedPanel {
  const isOwn = sameId(id, own);
  const { arming_system, hardware_family, hardware_model, software_version, online } = facts;
  return Object.assign(new Panel(id), {
    id,
    name,
    arming_system,
    hardware_family,
    hardware_model,
    software_version,
    ...(own && { selected: isOwn, templateSystem: isOwn }),
    online,
  }) as OfferedPanel;
}

const isProgrammable = ({ hardware_family }: OfferedPanel) => !isVideoOnly(hardware_family);

/**
 * Copies a change of a schedule or a user code to several panels of a customer. The cloud does this in the background,
 * with a job for each panel.
 */
class MultiPanel {
  readonly ZN_SCHEDULE_JOBS = jobsOf('ARM_SCHEDULE', 'OUT_SCHEDULE', 'FAV_SCHEDULE');
  readonly ZQ_SCHEDULE_JOBS = jobsOf('ZQ_SCHEDULE');
  readonly ZN_USER_JOBS = jobsOf('ZN_USER');
  readonly ZQ_USER_JOBS = jobsOf('ZQ_USER');
  readonly ACTIVE_JOB_STATUSES: readonly string[] = ACTIVE_STATUSES;

  /** The jobs that the watcher has read last. Replaced by a new list each time, and by an empty one at the end. */
  activeJobs: readonly GroupJob[] = [];

  readonly calcJobDetails = calcJobDetails;

  initialize(): void {
    this.stopMultiPanelWatcher();
  }
  signedOut(): void {
    this.stopMultiPanelWatcher();
  }

  /**
   * Orders the jobs. `jobData` and `itemIdentifier` are the same for all panels, or lists with one entry for each.
   * `name` is what messages call the item. Resolves when the cloud has accepted the order.
   */
  async createMultiPanelJob(
    panelId: Id,
    jobType: CopyJob,
    panels: readonly { readonly id: number }[],
    jobData?: object | readonly object[],
    itemIdentifier?: Id | readonly Id[],
    name?: string,
  ): Promise<void> {
    const { group, command } = calcJobDetails(jobType);
    const at = (value: unknown, place: number) => (Array.isArray(value) ? (value as unknown[])[place] : value);
    const dataAt = (place: number) => at(jobData, place) as object;
    const itemAt = (place: number) => at(itemIdentifier, place) as Id;
    const build = {
      create: (id: number, place: number) => this.panelCreateJob(dataAt(place), id, jobType),
      update: (id: number, place: number) => this.panelUpdateJob(dataAt(place), id, jobType, itemAt(place)),
      delete: (id: number, place: number) => this.panelDeleteJob(id, jobType, itemAt(place)),
    }[command];
    const jobs = await Promise.all(panels.map(({ id }, place) => build(id, place)));
    const { Id } = await this.scheduleJob(panelId, group, jobs);
    const { JobTypeDesc: JobDesc } = await JobSchedulerService.getJobTypeByName(jobType);
    followCopies(Id, { ...jobs[0], JobDesc }, name);
  }

  async panelCreateJob(remoteJson: object, panelId: number, jobType: CopyJob): Promise<GroupJobBody> {
    const { Id: SchedulerJobTypeId } = await JobSchedulerService.getJobTypeByName(jobType);
    return { SchedulerJobTypeId, PanelId: panelId, RemoteJson: plainApostrophes(JSON.stringify(remoteJson)) };
  }
  async panelUpdateJob(remoteJson: object, panelId: number, jobType: CopyJob, selectedItem: Id): Promise<GroupJobBody> {
    const { RemoteJson } = await this.panelCreateJob(remoteJson, panelId, jobType);
    return { ...(await this.panelDeleteJob(panelId, jobType, selectedItem)), RemoteJson };
  }
  async panelDeleteJob(panelId: number, jobType: CopyJob, selectedItem: Id): Promise<GroupJobBody> {
    const { Id: SchedulerJobTypeId } = await JobSchedulerService.getJobTypeByName(jobType);
    return { SchedulerJobTypeId, PanelId: panelId, SelectedItem: selectedItem };
  }

  async scheduleJob(panelId: Id, groupType: string, jobs: GroupJobBody[]): Promise<JobGroupWithJobs> {
    const { Id: SchedulerJobGroupTypeId } = await JobSchedulerService.getJobGroupTypeByName(groupType);
    // Never log the jobs themselves, as they contain alarm codes.
    log.debug(`${groupType} for the panels ${jobs.map(({ PanelId }) => PanelId).join(', ')}`);
    return JobSchedulerService.createJobGroup({
      Email: UserService.email,
      SchedulerJobGroupTypeId,
      PanelId: Number(panelId),
      SchedulerJobs: jobs,
    });
  }

  /** The jobs for a panel that have not ended. */
  async getActiveJobsForPanelConcept(panelId: Id, jobList: readonly CopyJob[]): Promise<GroupJob[]> {
    const jobs = await JobSchedulerService.getJobsListByPanel(jobList, panelId);
    return jobs.filter(({ JobStatus }) => this.ACTIVE_JOB_STATUSES.includes(JobStatus?.toUpperCase()));
  }

  /** Reads the jobs into `activeJobs` regularly, until all have ended. A failed read does not stop it. */
  startMultiPanelWatcher(panelId: Id, jobList: readonly CopyJob[]): void {
    void watchJobs(panelId, jobList, beginWatch());
  }
  stopMultiPanelWatcher(): void {
    beginWatch();
  }

  /** The customer's systems. The one on the screen is selected. */
  async getPanels(customerId: Id, selectedPanelId?: Id): Promise<OfferedPanel[]> {
    const systems = await gatherPages((page) => CustomersV2API.getControlSystems({ customer_id: customerId, ...page }));
    return systems
      .flatMap(({ control_system: { name, panels } }) =>
        panels?.length ? [offer(panels[0].id!, name ?? '', panels[0], selectedPanelId)] : [],
      )
      .filter(isProgrammable);
  }

  /** Like `getPanels`, but faster, from the reporting service. */
  async getPanelsWithOdata(customerId: Id, selectedPanelId?: Id): Promise<OfferedPanel[]> {
    const first = ControlSystemODataAPI.getPanelsForMultiPanelUser({
      customer_id: customerId,
      $select: 'id,name,panels',
      $expand: 'panels($select=id,arming_system,hardware_model,software_version,online)',
    });
    return (await OdataPageService.getAllPages(first))
      .flatMap(({ name, panels }) => {
        if (!panels?.length) return [];
        const hardware_family = getHardwareFamilyFromHardwareModel(panels[0].hardware_model);
        return [offer(panels[0].id, name, { ...panels[0], hardware_family }, selectedPanelId)];
      })
      .filter(isProgrammable);
  }
}

export const MultiPanelService = service(MultiPanel);

/** A new watcher ends the previous one. */
const beginWatch = lastRun();
async function watchJobs(panelId: Id, jobList: readonly CopyJob[], hasEnded: () => boolean): Promise<void> {
  do {
    await wait(PROPS.multiPanelWatcherInterval);
    if (hasEnded()) return;
    try {
      const jobs = await MultiPanelService.getActiveJobsForPanelConcept(panelId, jobList);
      if (hasEnded()) return;
      MultiPanelService.activeJobs = jobs;
      if (!jobs.length) return;
    } catch (failure) {
      log.debug('The jobs of this panel could not be read', failure);
    }
  } while (!hasEnded());
}
