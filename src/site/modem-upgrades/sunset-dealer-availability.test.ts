/*
 * Tests the settings for modem upgrades against a test cloud: defaults, saving, reading back,
 * failures and time zones. Before each test the cloud is reset, an admin signs in and dealer 741
 * is entered, because the tested code takes the dealer's id from UserService. Tests that save open
 * the settings again afterwards, to compare what was really stored.
 */
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { testCloud } from '../../../cloud/core/testing';
import { showDay, useSunsetDealerAvailability } from './sunset-dealer-availability';

const SETTINGS = 'dealerApiUrl/api/v1/Dealers/741/ModemUpgradeSettings';
const { fetch, turn, as } = testCloud();
transport.send = fetch;
let ada: Awaited<ReturnType<typeof as>>;

beforeEach(async () => {
  resetServices();
  await turn('reset');
  ada = await as('admin@example.com');
  transport.auth_token = ada.user.authentication_token;
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
});

// Undoes the time zone set by the last test, so that it does not leak into others.
afterEach(() => vi.unstubAllEnvs());

async function open() {
  const reading = useSunsetDealerAvailability();
  // The value stays undefined until the reading has ended, hence the polling.
  await expect.poll(() => reading.value).toBeDefined();
  return reading.value!;
}
/** Collects what is replaced in the cloud from now on. */
function noteWrites(): string[] {
  const written: string[] = [];
  transport.send = (request) => {
    // Notes the word after the dealer's id: a PUT to .../741/ModemUpgradeCustomers adds
    // 'ModemUpgradeCustomers'.
    if (request.method !== 'GET') written.push(/741\/(\w+)/.exec(request.url)![1]);
    return fetch(request);
  };
  return written;
}
/**
 * setHours carries surplus hours over to other days: 2 gives hour 48, the local midnight in two
 * days, and -1 gives yesterday's.
 */
const midnight = (days: number) => new Date(new Date().setHours(24 * days, 0, 0, 0)).toISOString();

test('a dealer without settings invites all customers at first, and saved settings are read back unchanged', async () => {
  const page = await open();
  expect(page.invited).toHaveLength(10);
  // toText follows the order of the choices and not that of the clicks, so this is stored as
  // 'mon,wed,'.
  page.days = ['wed', 'mon'];
  page.hours = ['13', '7'];
  Object.assign(page.settings, { MaxPerSlot: 2, Email: 'office@example.com' });
  // Day 9 is adopted twice but kept once, 2 is sorted before it, and -1 is ignored as past.
  for (const days of [9, 2, 9, -1]) page.handleExcludedDate(midnight(days), 'adopt');
  // isPast is false for an empty text, so handleExcludedDate has to check for it separately.
  page.handleExcludedDate('', 'adopt');
  page.invited = page.invited.slice(1, 3);
  await page.save();

  const { data } = await ada('GET', SETTINGS);
  expect(data).toMatchObject({ DaysAvailable: 'mon,wed,', HoursAvailable: '7,13,' });
  // No message was entered, so writeSettings stored the standard one.
  expect(data.CustomMessage).toMatch(/^Your security system .* Thank you\.$/);
  const again = await open();
  expect(again).toMatchObject({ days: ['mon', 'wed'], hours: ['7', '13'], invited: page.invited });
  expect(again.excluded).toEqual([midnight(2), midnight(9)]);
  again.invited = [];
  const written = noteWrites();
  await again.save();
  expect(written).toEqual(['ModemUpgradeCustomers']); // neither the settings nor the days, which were not edited
  // Once settings exist, an empty list of invitations stays empty; preselecting everyone is for
  // new dealers only.
  expect((await open()).invited).toEqual([]);
});

test('stored days and hours are understood, whatever their spaces and capitals', async () => {
  // The last comma leaves an empty name after splitting, which matches no choice and is dropped.
  const written = { DaysAvailable: ' Mon, WED ,fri,', HoursAvailable: '7, 13,', MaxPerSlot: 1, Email: 'a@example.com' };
  expect(await ada('POST', SETTINGS, written)).toMatchObject({ status: 200 });
  expect(await open()).toMatchObject({ days: ['mon', 'wed', 'fri'], hours: ['7', '13'], invited: [] });
});

test('a failed read leaves the stored settings alone, and a save that failed in part can be repeated', async () => {
  // One failed request is enough to reject the whole reading, so no page opens with partial data.
  await turn('calls', { path: 'QualifiedCustomers', status: 500 });
  const reading = useSunsetDealerAvailability();
  await expect.poll(() => reading.hasFailed).toBe(true);
  await turn('calls', { path: 'QualifiedCustomers' });
  await reading.read();
  const page = reading.value!;

  Object.assign(page.settings, { MaxPerSlot: 1, Email: 'office@example.com' });
  const { invited } = page;
  // Only the invitations fail. The settings go out in the same save, so the repeat must cope with
  // a record that may exist by then.
  await turn('calls', { path: 'ModemUpgradeCustomers', method: 'PUT', status: 500 });
  await expect(page.save()).rejects.toMatchObject({ status: 500 });
  await turn('calls', { path: 'ModemUpgradeCustomers', method: 'PUT' });
  await page.save();
  expect((await open()).invited).toEqual(invited);
});

test.each(['America/New_York', 'America/Chicago', 'America/Los_Angeles', 'Pacific/Honolulu'])(
  'a day that was excluded in Chicago is the same day in %s',
  (zone) => {
    vi.stubEnv('TZ', zone);
    // This is midnight in Chicago but 8PM of the previous day in Honolulu. The twelve hours that
    // showDay adds make it 8AM on the 14th there.
    expect(showDay('2027-03-14T06:00:00.000Z')).toBe('3/14/27');
  },
);
