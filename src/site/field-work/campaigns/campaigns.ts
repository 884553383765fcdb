/*
 * Offers a dealer's e-mail campaigns and keeps them at least seven calendar days apart. The dates
 * of the last campaigns are read first; from them nextCampaign works out the waiting time, and
 * maySend stays false while they are unknown or the wait lasts. Sending counts the matching
 * customers, asks the user, and only then starts the campaign. Afterwards the dates are read
 * again, so the wait begins at once.
 */
import type { LastCampaign } from '@/common/api/field-work';
import { CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE } from '@/common/config/workflow';
import { CAMPAIGN_MAILS, type CampaignType } from '@/common/field-work/campaign-mails';
import { CustomerEngagementService } from '@/common/field-work/customer-engagement-service';
import { lastRun } from '@/common/lib/last-run';
import { useParams } from '@/common/router/router';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { openDialog, Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { computed, reactive } from 'vue';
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
/**
 * Takes the name from the mail itself, so that only the description is written here.
 */
const campaign = (type: CampaignType, desc: string): Campaign => ({ type, name: CAMPAIGN_MAILS[type].name, desc });

/**
 * The order counts: if several campaigns were sent at the same newest time, nextCampaign names the
 * one that stands last here.
 */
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

/** The last campaign, and the first day on which the dealer may send again: seven calendar days later. */
export function nextCampaign(dates: readonly LastCampaign[]) {
  // Sorts the times as text, which matches their order in time as long as all are ISO strings of
  // the same form. An empty list gives undefined, so there is no wait.
  const sent = dates
    .map(({ LastCampaignDateTime }) => LastCampaignDateTime)
    .toSorted()
    .at(-1);
  if (!sent) return undefined;
  const end = new Date(sent);
  // Goes back to local midnight before adding the days, so the hour of sending doesn't matter:
  // March 4, 23:50 becomes March 4, 0:00, and then March 11, 0:00. setDate also carries over into
  // the next month.
  end.setHours(0, 0, 0, 0);
  end.setDate(end.getDate() + 7);
  // At the very start of that day the wait is already over.
  if (Date.now() >= end.getTime()) return undefined;
  // Compares with the exact string found above. The name is undefined if none of these types is in
  // CAMPAIGNS.
  const types = dates.filter((one) => one.LastCampaignDateTime === sent).map((one) => one.EmailCampaignType);
  return { name: CAMPAIGNS.findLast(({ type }) => types.includes(type))?.name, sent, end };
}

/** The e-mail campaigns of the dealer in the address. Each is for customers who lack a certain feature. */
export function useCampaigns() {
  const dealerId = useParams().dealer_id;
  /** Until these dates are known, no campaign can be sent. */
  const dates = useReading('dates of the last campaigns', () => CustomerEngagementService.getLastSentDates(dealerId));
  const coolDown = computed(() => dates.value && nextCampaign(dates.value));
  const beginCount = lastRun();

  async function execute({ type, name }: Campaign): Promise<void> {
    const sending = CustomerEngagementService.generateEmailCampaign(dealerId, type, name);
    try {
      await named('Error Generating Campaign Emails', Popups.busy(sending, `Sending ${name}...`));
      alerts.push({ type: 'success', text: 'Email Campaign Sent' });
    } finally {
      // Cleared before the new read, so that maySend is false meanwhile and the old dates can't
      // allow a second campaign.
      dates.value = undefined;
      await dates.read(); // also after a failure, as the campaign may have been sent
    }
  }

  return reactive({
    campaigns: CAMPAIGNS,
    dates,
    coolDown,
    maySend: computed(() => dates.value !== undefined && !coolDown.value),
    // Takes the last matching entry in the order of the list, without comparing times. Undefined
    // if this type was never sent or the dates aren't known.
    lastSent: ({ type }: Campaign) =>
      dates.value?.findLast(({ EmailCampaignType }) => EmailCampaignType === type)?.LastCampaignDateTime,
    preview: ({ type }: Campaign) => openDialog(MailPreview, { type }),

    /** Tells the user first how many customers will get the mail. */
    async send(chosen: Campaign): Promise<void> {
      // Tells later whether this count has been overtaken. Its result then no longer opens a
      // question.
      const isLate = beginCount();
      const counting = CustomerEngagementService.getEmailCount(dealerId, chosen.type);
      const words = 'Finding Customers That Match the Campaign Criteria...';
      const found = await Popups.busy(named('error getting campaign email count', counting), words, beginCount).catch(
        (failure) => {
          // The failure of an overtaken count is dropped, which leaves found undefined. Any other
          // failure goes on to the caller.
          if (!isLate()) throw failure;
        },
      );
      // A count of zero still passes, as found is an object, so the user is asked in that case
      // too.
      if (!found || isLate()) return;
      if (await openDialog(SendQuestion, { name: chosen.name, count: found.Count })) await execute(chosen);
    },
  });
}
