/*
 * Checks nextCampaign with a fixed clock, one minute before the limit and exactly on it.
 */
import { CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE } from '@/common/config/workflow';
import { afterEach, expect, test, vi } from 'vitest';
import { nextCampaign } from './campaigns';

const { Automation, AppUserActivity, VideoCameras } = CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE;
afterEach(() => void vi.useRealTimers());

const sent = new Date(2026, 2, 4, 23, 50).toISOString();
/**
 * Two campaigns share the newest time. Video Cameras is named because it comes later in CAMPAIGNS.
 */
const dates = [
  { EmailCampaignType: VideoCameras, LastCampaignDateTime: sent },
  { EmailCampaignType: Automation, LastCampaignDateTime: new Date(2026, 1, 3).toISOString() },
  { EmailCampaignType: AppUserActivity, LastCampaignDateTime: sent },
];

// Full 168 hours would last until 23:50 on March 11, but calendar days end at its midnight.
test.each([
  [new Date(2026, 2, 10, 23, 59), { name: 'Video Cameras', sent, end: new Date(2026, 2, 11) }],
  [new Date(2026, 2, 11), undefined],
])('after a campaign late on March 4, no other can be sent before March 11: %s', (now, coolDown) => {
  vi.useFakeTimers({ toFake: ['Date'], now });
  expect(nextCampaign(dates)).toEqual(coolDown);
});
