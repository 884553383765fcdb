/*
 * Runs the dashboard service against the test cloud, on a day that each test chooses. The day
 * decides which periods are asked for and filled in, so January and March are both covered.
 */
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { afterEach, expect, test, vi } from 'vitest';
import { BusinessAnalyticsService } from './business-analytics-service';

const { fetch, as, turn } = testCloud();
transport.send = fetch;
afterEach(() => void vi.useRealTimers());

/** Makes it that day, for the client and for the cloud, and opens a dealer. */
async function open(day: string, dealer: number) {
  // Only `Date` is faked, so that real timers still run while requests are awaited. Noon in local
  // time keeps the day the same for the local year and month that the service reads.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T12:00:00`) });
  await turn('reset');
  resetServices();
  transport.auth_token = (await as('kvr.admin@example.org')).user.authentication_token;
  UserService.enterDealer(new DealerService({ dealer_id: dealer }));
}

test.each([
  [
    'a dealer without business',
    '2026-03-10',
    801,
    [
      [0, 0],
      [2026, 0],
      [2026, 1],
      [2026, 2],
      [2026, 3],
    ],
  ],
  [
    'January',
    '2027-01-10',
    741,
    [
      [0, 0],
      [2027, 0],
      [2026, 12],
      [2027, 1],
    ],
  ],
  [
    'January, and no record of December',
    '2027-01-10',
    801,
    [
      [0, 0],
      [2027, 0],
      [2026, 12],
      [2027, 1],
    ],
  ],
  ['a dealer whom the cloud does not know', '2026-03-10', 802, []],
])('every month has its figures: %s', async (_, day, dealer, periods) => {
  // The order counts too: all time, the year, last December if it is January, then the months. A
  // dealer without any row gets an empty list, not zeros.
  await open(day, dealer);
  const figures = await BusinessAnalyticsService.getAccountOverviewData(dealer);
  expect(figures.map(({ year, month }) => [year, month])).toEqual(periods);
});

// These figures have no row for the year, so `slice(1)` drops only the all-time row and leaves
// January to March. January is the lost one.
test('a month that was lost counts nothing, and the others keep what they have', async () => {
  await open('2026-03-10', 381);
  const months = (await BusinessAnalyticsService.getHearthviewData(381)).slice(1);
  expect(months.map(({ login_rate }) => login_rate > 0)).toEqual([false, true, true]);
  const [allTime] = await BusinessAnalyticsService.getSystemsData(381, true);
  expect(allTime.total).toBe(1044);
});
