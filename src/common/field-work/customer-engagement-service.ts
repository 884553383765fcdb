/*
 * Orders campaigns and reports on them, mostly by way of the job scheduler: a campaign is a job
 * group that holds a single job. The scheduler knows its types by id, so ordering and listing by
 * dealer first look the id up by name. Lists of groups and jobs then pass through `signed`, which
 * adds who ordered them. Counts and last dates come straight from the campaign API.
 */
import { type CampaignCount, CustomerEngagementAPI, type LastCampaign } from '@/common/api/field-work';
import type { GroupJob, JobGroup, JobGroupWithJobs } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { DealerService } from '@/common/customers/dealer-service';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { sameId } from '@/common/lib/model';
import type { CampaignType } from './campaign-mails';

/**
 * Both names are lookup keys in the scheduler, so they have to match its types exactly.
 */
const JOB_GROUP_TYPE_NAME = 'CAMPAIGN_EMAILS';
const JOB_TYPE_NAME = 'GENERATE_CUSTOMER_ENGAGEMENT_EMAILS';

/** With the name of the person who has ordered it, as long as they work for the dealer. */
type Signed<Row> = Row & { FirstName: string | null; LastName: string | null };

/**
 * Loads the personnel once, for the dealer of the first row, so all rows must belong to the same
 * dealer. An empty list returns early, as it has no row to take the dealer from. Rows whose user
 * is not found get null for both names.
 */
async function signed<Row extends { UserId: number; DealerId: number }>(rows: readonly Row[]): Promise<Signed<Row>[]> {
  if (!rows.length) return [];
  const personnel = await new DealerService().getPersonnel(rows[0].DealerId);
  return rows.map((row) => {
    const user = personnel.find((one) => sameId(one.user.id, row.UserId))?.user;
    return { ...row, FirstName: user?.first_name ?? null, LastName: user?.last_name ?? null };
  });
}

/**
 * Campaigns: prepared mails to customers who don't use a feature. The cloud selects the customers and sends the mails.
 */
export const CustomerEngagementService = {
  JOB_GROUP_TYPE_NAME,
  JOB_TYPE_NAME,

  /** Sends a campaign to all customers of the dealer who currently match it. */
  async generateEmailCampaign(
    DealerId: Id,
    campaignType: CampaignType,
    campaignName: string,
  ): Promise<JobGroupWithJobs> {
    // Neither lookup needs the other, so they run together. If one fails, no group is created.
    const [groupType, jobType] = await Promise.all([
      JobSchedulerService.getJobGroupTypeByName(JOB_GROUP_TYPE_NAME),
      JobSchedulerService.getJobTypeByName(JOB_TYPE_NAME),
    ]);
    // Drops these two template fields, so that the new job is sent without them.
    const { RemoteJson: _, RemoteAction: __, ...job } = JobSchedulerService.getJobTemplate();
    // `SelectedItem` carries the campaign type. The description joins the job type's own with the
    // campaign's name, as in "Customer Engagement Emails : Video Doorbell".
    return JobSchedulerService.createJobGroup({
      ...JobSchedulerService.getJobGroupTemplate(),
      SchedulerJobGroupTypeId: groupType.Id,
      DealerId,
      SchedulerJobs: [
        {
          ...job,
          SchedulerJobTypeId: jobType.Id,
          ReferenceDesc: `${jobType.JobTypeDesc} : ${campaignName}`,
          DealerId,
          SelectedItem: campaignType,
        },
      ],
    });
  },

  getEmailCount: (dealer_id: Id, EmailCampaignType: CampaignType): Promise<CampaignCount> =>
    CustomerEngagementAPI.requestCount({ EmailCampaignType }, { dealer_id }),
  /** Campaigns that were never sent are missing. */
  getLastSentDates: (dealer_id: Id): Promise<LastCampaign[]> =>
    CustomerEngagementAPI.requestLastSentDates({ dealer_id }),

  // Takes the id of a job group, not of a dealer.
  async getEmailCampaignStatus(jobGroupId: Id): Promise<Signed<JobGroup>[]> {
    return signed(await JobSchedulerService.getJobGroupReportData(jobGroupId));
  },
  /** The newest first. */
  async getAllEmailCampaignForDealer(dealerId: Id): Promise<Signed<JobGroup>[]> {
    const { Id: type } = await JobSchedulerService.getJobGroupTypeByName(JOB_GROUP_TYPE_NAME);
    return signed(await JobSchedulerService.getJobGroupsByDealerId(type, dealerId));
  },
  // Lists the jobs inside the groups, so it looks up the job type and not the group type.
  async getAllEmailCampaignJobsForDealer(dealerId: Id): Promise<Signed<GroupJob>[]> {
    const { Id: type } = await JobSchedulerService.getJobTypeByName(JOB_TYPE_NAME);
    return signed(await JobSchedulerService.getJobListByDealerId(type, dealerId));
  },
};
