/*
 * Plays the session services against a simulated cloud: the transport's `send` is replaced once,
 * so what the services request is answered by `testCloud`. A test signs in through `as`, hands the
 * token and the user to the services, and steers the cloud with `turn`, for instance to make calls
 * fail. Storage, services and cloud are reset before a test, since they outlive it. Some work goes
 * on after a call has returned, so expectations wait with `settle` or `expect.poll`, or move faked
 * timers.
 */
import { wait } from '@/common/lib/wait';
import { transport } from '@/common/api/http';
import { PROPS } from '@/common/config/props';
import { DealerService } from '@/common/customers/dealer-service';
import { resetServices } from '@/common/lib/service';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { testCloud } from '../../../cloud/core/testing';
import { CustomRolesService } from './custom-roles-service';
import { GoogleAnalyticsService } from './google-analytics-service';
import { PulseService } from './server-status';
import { useCurrentRights } from './use-current-rights';
import { useServerStatus } from './use-server-status';
import { UserService } from './user-service';
import { outsideHoursReason } from './working-hours';
import { UserSettingsService } from './user-settings-service';

const { fetch, turn, as, call } = testCloud();
transport.send = fetch;

beforeEach(async () => {
  localStorage.clear();
  resetServices();
  vi.spyOn(console, 'debug').mockReturnValue();
  await turn('reset');
});
// Runs after a failed test too, so that faked timers do not reach the next one.
afterEach(() => void vi.useRealTimers());

/** Lets what nobody waits for arrive. */
const settle = () => wait(20);

test('settings that could not be read are not written over', async () => {
  const { user } = await as('admin@example.com');
  // `setUser` keeps the user and the e-mail address but no token, so the token goes to the
  // transport by hand.
  transport.auth_token = user.authentication_token;
  UserService.setUser(user);
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));

  await turn('calls', { path: 'SettingsJson', status: 0 });
  await expect(UserSettingsService.getUserSettings(741, 'Tradewell')).rejects.toMatchObject({ status: -1 });
  // After a lost connection, unlike after the 404 in the next test, it is unknown whether settings
  // exist. Defaults stored now would replace the user's own.
  UserSettingsService.setDefaults(741, 'Tradewell');
  await settle();
  const stored = await UserSettingsService.getUserSettings(741, 'Tradewell');
  expect(stored.pagination.itemsPerPage).toBe('25');

  await UserSettingsService.updateUserSettings(741, 'Tradewell', { ...stored, showMap: true });
  expect(await UserSettingsService.getUserSettings(741, 'Tradewell')).toEqual({ ...stored, showMap: true });
});

test('who has no settings yet gets the defaults', async () => {
  const { user } = await as('operator@example.com');
  transport.auth_token = user.authentication_token;
  UserService.setUser(user);
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
  await expect(UserSettingsService.getUserSettings(741, 'Tradewell')).rejects.toMatchObject({ status: 404 });
  UserSettingsService.setDefaults(741, 'Tradewell');
  // `setDefaults` is not awaited. A read that still rejects counts as a failed attempt, and the
  // poll tries again.
  await expect
    .poll(() => UserSettingsService.getUserSettings(741, 'Tradewell'))
    .toEqual(UserSettingsService.getUserSettingsDefaults());
});

test('use is told with the same client after a restart, and with the user once known', async () => {
  const { user } = await as('tech@example.com');
  transport.auth_token = user.authentication_token;
  // Comes before `init`, so it must not appear among the hits below; `toMatchObject` also compares
  // the length of an array.
  GoogleAnalyticsService.trackPage('too.early');
  GoogleAnalyticsService.init(PROPS.googleAnalyticsId);
  GoogleAnalyticsService.trackPage('app.dealer.dashboard');
  await settle();
  resetServices();
  GoogleAnalyticsService.init(PROPS.mobileGoogleAnalyticsId);
  UserService.setUser(user);
  // `setUser` loads the analytics service by a dynamic import and does not wait for it. Without
  // this pause the screen could be reported without its `uid`.
  await settle();
  GoogleAnalyticsService.trackScreen('dealer.home', 'Fieldkit', '2.13.0');
  await settle();
  const { data: hits } = await call('GET', 'console/analytics');
  // The newest hit comes first.
  expect(hits).toMatchObject([
    { t: 'screenview', cd: 'dealer.home', an: 'Fieldkit', av: '2.13.0', uid: '41003' },
    { t: 'pageview', dp: '/app.dealer.dashboard', tid: PROPS.googleAnalyticsId },
  ]);
  expect(hits[0].cid).toBe(hits[1].cid);
  expect(JSON.stringify(hits)).not.toContain(user.authentication_token);
});

test('a status that comes late is no outage', async () => {
  await turn('outage', { on: true, message: 'Back at 5.' });
  expect(await PulseService.getServerStatus()).toEqual({ outage: true, client_message: 'Back at 5.' });
  expect(await PulseService.getServerStatus('2.0')).toBeUndefined();
  await turn('calls', { path: 'pulse', status: 0 });
  // The whole fallback table is thrown, hence the version as key, while `serverState` gets its
  // entry for 1.0. So `outage` reads false although the cloud is still set to an outage.
  await expect(PulseService.getServerStatus()).rejects.toMatchObject({ '1.0': { outage: false } });
  expect(PulseService.serverState?.outage).toBe(false);
});

test('the screen of an outage goes on asking until it is over, and never once it is left', async () => {
  vi.useFakeTimers();
  const [leave, never] = [vi.fn<() => void>(), vi.fn<() => void>()];
  await turn('outage', { on: true, message: '[Product_Name] is down, [Product_Name]!' });
  const showOutage = (done: () => void) =>
    effectScope().run(() => useServerStatus('Fieldkit', (now) => !now.outage, done))!;
  const left = effectScope();
  left.run(() => useServerStatus('Fieldkit', (now) => !now.outage, never));
  const screen = showOutage(leave);
  // No status was read yet, so both screens ask at once. Of the two placeholders, the first alone
  // is replaced by the product's name.
  await vi.advanceTimersByTimeAsync(100);
  expect(screen.message.value).toBe('Fieldkit is down, [Product_Name]!');

  // Two failures, one for each open screen's question after 30 s. A failed read leaves the shown
  // status as it was.
  await turn('calls', { path: 'pulse', status: 0, times: 2 });
  await vi.advanceTimersByTimeAsync(30_000);
  expect([screen.serverState.value?.outage, leave.mock.calls.length]).toEqual([true, 0]);
  left.stop();
  await turn('outage', { on: false });
  // Covers three more rounds, at 60, 90 and 120 s. The first finds the outage over and stops the
  // interval, so `leave` is called once.
  await vi.advanceTimersByTimeAsync(90_000);
  expect([leave.mock.calls.length, never.mock.calls.length]).toEqual([1, 0]);
});

test('hours and rights that the dealer changes count without a new sign-in', async () => {
  vi.useFakeTimers({ now: new Date('2027-01-06T18:00:00'), toFake: ['Date', 'setInterval', 'clearInterval'] });
  const { user } = await as('print@example.com');
  transport.auth_token = user.authentication_token;
  UserService.setUser({ ...user, customRole: (await CustomRolesService.getUserRole(741, user.id))! });
  const showScreen = (seconds: number) => {
    const screen = effectScope();
    screen.run(() => useCurrentRights({ mayStay: () => true, goHome: async () => {} }));
    // The timers move synchronously, so the screen is stopped before an answer has arrived. What
    // was read must count nevertheless.
    vi.advanceTimersByTime(seconds * 1000);
    screen.stop();
  };
  expect(outsideHoursReason()).toMatch('from 8:00 AM to 5:00 PM');
  await turn('role', { id: 1102, end: '20:00' });
  // It is 18:00 and the role ended at 17:00. Outside the hours, 10 s between two reads suffice, so
  // a short stay is enough.
  showScreen(30);
  await expect.poll(outsideHoursReason).toBeUndefined();

  // The hours fit by now, so this false comes from the missing right.
  expect(UserService.canEditCustomers()).toBe(false);
  const ada = await as('admin@example.com');
  const { data: role } = await ada('GET', 'dealerApiUrl/api/v1/dealers/741/roles/1102');
  role.user_auth_permissions.customers_edit = true;
  await ada('PUT', 'dealerApiUrl/api/v1/dealers/741/roles/1102', role);
  // Six screens of 60 s make 360 s, more than the 300 s between two reads within the hours, though
  // no screen stays that long. It works because the screens share the time of the last read.
  for (let screen = 0; screen < 6; screen++) showScreen(60);
  await expect.poll(() => UserService.canEditCustomers()).toBe(true);
});
