import type { LastCampaign } from '@/common/api/field-work';
import { CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE } from '@/common/config/workflow';
import { CAMPAIGN_MAILS, type CampaignType } from '@/common/field-work/campaign-mails';
import { CustomerEngagementService } from '@/common/field-work/customer-engagement-service';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { useParams } from '@/common/router/router';
import { alerts } from '@/common/ui/alerts';
import { openDialog, Popups } from '@/common/ui/popups';
import { computed, reactive, ref, shallowRef } from 'vue';
import MailPreview from './mail-preview.vue';
import SendQuestion from './send-question.vue';

const {
  Automation,
  AppUserActivity,
  VideoDoorbell,
  VideoCameras,
  UserCodeManagment,
  SensorActivity,
  VideoVerification,
} = CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE;

export interface Campaign {
  readonly type: CampaignType;
  readonly name: string;
  readonly desc: string;
}
const campaign = (type: CampaignType, desc: string): Campaign => ({ type, name: CAMPAIGN_MAILS[type].name, desc });

const CAMPAIGNS: readonly Campaign[] = [
  campaign(
    AppUserActivity,
    'It’s been at least 30 days since these customers logged into their Hearthview app. This email offers your help in case they’re having trouble logging in and provides a chance to make sure they’re aware of the benefits the app can give them.',
  ),
  campaign(
    Automation,
    'These customers haven’t taken advantage of lights, locks or thermostats in their systems. This email lets them know about the home automation features people love having, especially with custom actions.',
  ),
  campaign(
    SensorActivity,
    'For the customers who haven’t yet enabled Sensor Activity, this email highlights how they can put this powerful feature to work for them.',
  ),
  campaign(
    UserCodeManagment,
    'Keys can be lost or duplicated, but User codes are a smarter way to give access at the office and home. Make sure your customers know about the benefits of user code management.',
  ),
  campaign(
    VideoDoorbell,
    'For customers who don’t have a Video Doorbell in their systems, this is an easy way to remind them it’s a simple add-on with great security benefits.',
  ),
  campaign(
    VideoCameras,
    'For customers who don’t have video cameras connected to their systems, this email is an easy way to remind them that cameras are a simple add-on with great security benefits.',
  ),
  campaign(
    VideoVerification,
    'This email is an easy way to remind customers who don’t have Video Verification that it’s an important part of your professional monitoring services.',
  ),
];

/** The last sending, and the first day on which the dealer may send again: a week later by the calendar. */
export function coolDownOf(dates: readonly LastCampaign[]) {
  const sent = dates
    .map(({ LastCampaignDateTime }) => LastCampaignDateTime)
    .toSorted()
    .at(-1);
  if (!sent) return undefined;
  const end = new Date(sent);
  end.setHours(0, 0, 0, 0);
  end.setDate(end.getDate() + 7);
  if (Date.now() >= end.getTime()) return undefined;
  const types = dates.filter((one) => one.LastCampaignDateTime === sent).map((one) => one.EmailCampaignType);
  return { name: CAMPAIGNS.findLast(({ type }) => types.includes(type))?.name, sent, end };
}

/** Mails to those customers of the dealer in the address who lack a feature. */
export function useCampaigns() {
  const dealerId = useParams().dealer_id;
  /** Nothing until they are there: until then nobody knows whether a campaign may be sent. */
  const dates = shallowRef<readonly LastCampaign[]>();
  const hasFailed = ref(false);
  const coolDown = computed(() => dates.value && coolDownOf(dates.value));
  const beginLoad = lastRun();
  const beginCount = lastRun();

  async function load(): Promise<void> {
    const isLate = beginLoad();
    dates.value = undefined;
    hasFailed.value = false;
    try {
      const read = await CustomerEngagementService.getLastSentDates(dealerId);
      if (!isLate()) dates.value = read;
    } catch (failure) {
      log.error('The dates of the last campaigns could not be read', failure);
      if (!isLate()) hasFailed.value = true;
    }
  }
  void load();

  async function execute({ type, name }: Campaign): Promise<void> {
    try {
      await Popups.busy(CustomerEngagementService.generateEmailCampaign(dealerId, type, name), `Sending ${name}...`);
      alerts.push({ type: 'success', text: 'Email Campaign Sent' });
    } catch (json) {
      alerts.push({ type: 'error', text: 'Error Generating Campaign Emails', json });
    }
    await load(); // also after a failure: the order may have arrived
  }

  return reactive({
    campaigns: CAMPAIGNS,
    dates,
    hasFailed,
    coolDown,
    load,
    maySend: computed(() => dates.value !== undefined && !coolDown.value),
    lastSent: ({ type }: Campaign) =>
      dates.value?.findLast(({ EmailCampaignType }) => EmailCampaignType === type)?.LastCampaignDateTime,
    preview: ({ type }: Campaign) => openDialog(MailPreview, { type }),

    /** Says first how many it goes to. */
    async send(chosen: Campaign): Promise<void> {
      const isLate = beginCount();
      const counting = CustomerEngagementService.getEmailCount(dealerId, chosen.type);
      let count: number;
      try {
        const words = 'Finding Customers That Match the Campaign Criteria...';
        count = (await Popups.busy(counting, words, beginCount)).Count;
      } catch (json) {
        if (!isLate()) alerts.push({ type: 'error', text: 'error getting campaign email count', json });
        return;
      }
      if (isLate()) return;
      if (await openDialog(SendQuestion, { name: chosen.name, count })) await execute(chosen);
    },
  });
}
