/*
 * Runs the campaign service against a test cloud: `transport.send` is pointed at it, so the
 * requests pass through the ordinary API code. Each test signs in first where it needs a user,
 * then orders or counts campaigns and compares the results with what the cloud has stored. The
 * last test needs no cloud data and checks the page of `campaignMail` directly.
 */
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE } from '@/common/config/workflow';
import { useRouter } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { beforeEach, expect, test } from 'vitest';
import { CAMPAIGN_MAILS, campaignMail } from './campaign-mails';
import { CustomerEngagementService } from './customer-engagement-service';

const { Automation, VideoDoorbell, VideoCameras, SensorActivity } = CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE;
/**
 * Made anew before each test, so a campaign sent in one test can't hold back a campaign in
 * another.
 */
let cloud: ReturnType<typeof testCloud>;

/**
 * The user has to be known in two places: the token goes to `UserService`, and the dealer goes
 * into the parameters of the current route.
 */
async function signIn(email: string, dealer_id: number) {
  const { user } = await cloud.as(email);
  UserService.login(email, user.authentication_token);
  useRouter({ current: { value: { params: { dealer_id: String(dealer_id) } } } });
}
beforeEach(() => {
  cloud = testCloud();
  transport.send = cloud.fetch;
});

/**
 * Sets the cloud's clock to an absolute time, reckoned from `Date.now()`: one day is 86,400,000
 * milliseconds ahead.
 */
const pass = (days: number) => cloud.turn('clock', { now: String(Date.now() + days * 86_400_000) });

test('a campaign brings each customer that it counted the mail of the preview, and then none for a week', async () => {
  await signIn('admin@example.net', 381);
  expect(await CustomerEngagementService.getLastSentDates(381)).toEqual([]);
  const { Count } = await CustomerEngagementService.getEmailCount(381, VideoDoorbell);
  const { Id } = await CustomerEngagementService.generateEmailCampaign(381, VideoDoorbell, 'Video Doorbell');
  expect(await CustomerEngagementService.getLastSentDates(381)).toMatchObject([{ EmailCampaignType: VideoDoorbell }]);

  // Another campaign type on purpose: the wait of a week holds for the dealer as a whole, not for
  // each type.
  const again = () => CustomerEngagementService.generateEmailCampaign(381, SensorActivity, 'Sensor Activity');
  await expect(again()).rejects.toMatchObject({ status: 422 });
  await pass(1);
  const { data: outbox } = await cloud.call('GET', 'console/outbox');
  // The outbox shows a mail's preview as its text, which tells this campaign's mails from others.
  const mails = outbox.filter(({ text }: { text: string }) => text === CAMPAIGN_MAILS[VideoDoorbell].preview);
  expect([Count, mails.length]).toEqual([15, 15]);
  const { data: dealer } = await (await cloud.as('admin@example.net'))('GET', 'apiUrl/v2/dealers/381');
  const page = await cloud.call('GET', mails[0].file.href.replace('/cloud/', ''));
  // Compares the whole page, so any change to the layout has to reach the cloud's mails as well.
  expect(page.data).toBe(campaignMail(VideoDoorbell, dealer.dealer, '/cloud/imageApiUrl'));

  expect(await CustomerEngagementService.getAllEmailCampaignForDealer(381)).toMatchObject([{ Id, FirstName: 'Hal' }]);
  const [job] = await CustomerEngagementService.getAllEmailCampaignJobsForDealer(381);
  expect(job).toMatchObject({ ReferenceDesc: 'Customer Engagement Emails : Video Doorbell', SelectedItem: 2 });
  // The service takes both fields out of the job template before it creates the job.
  expect([job.RemoteJson, job.RemoteAction]).toEqual([undefined, undefined]);
  await pass(7);
  expect((await again()).DealerId).toBe(381);
});

test('a campaign reaches people once, and only those who lack the feature', async () => {
  await signIn('admin@example.com', 741);
  const count = async (type: Parameters<typeof CustomerEngagementService.getEmailCount>[1]) =>
    (await CustomerEngagementService.getEmailCount(741, type)).Count;
  // Una looks after three customers. One of them, the resort, has cameras, and a desk clerk.
  expect([await count(VideoDoorbell), await count(VideoCameras)]).toEqual([155, 153]);
  // This user belongs to another dealer, and is told that 381 does not exist rather than that it
  // is forbidden.
  await expect(CustomerEngagementService.getEmailCount(381, Automation)).rejects.toMatchObject({ status: 404 });
  await expect(CustomerEngagementService.generateEmailCampaign(741, Automation, '')).rejects.toMatchObject({
    status: 422,
  });
  await signIn('operator@example.com', 741);
  await expect(count(Automation)).rejects.toMatchObject({ status: 403 });
});

test('what a dealer has called itself stays text in its mails', () => {
  const page = campaignMail(VideoDoorbell, { name: '<b>A</b>', website: '"><script>', city: 'Salem', state: 'OR' });
  expect(page).not.toMatch(/<script>|<b>A/);
  // Without a street, phone or postal code, no comma or bar is left over.
  expect(page).toContain('<div>Salem OR</div>');
});
