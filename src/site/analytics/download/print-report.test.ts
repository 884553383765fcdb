/*
 * Runs `printReport` against a test cloud and checks the zones that `browserZone` gives. Each
 * request passes through a recorder that fills `calls`, so the tests can see which steps were
 * taken and not just the outcome. Before each test the cloud is reset, the office user signs in to
 * dealer 741, and `calls` is emptied last.
 */
import { testCloud } from '../../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { CustomReportsService } from '@/common/reports/custom-reports-service';
import { UserService } from '@/common/session/user-service';
import { beforeEach, expect, test, vi } from 'vitest';
import { browserZone } from './browser-zone';
import { printReport } from './print-report';

const { fetch, as, turn } = testCloud();
const calls: string[] = [];
transport.send = (request) => {
  // Drops the first six parts of the path, counting the empty one before the leading slash.
  calls.push(`${request.method} ${new URL(request.url).pathname.split('/').slice(6).join('/')}`);
  return fetch(request);
};
/**
 * The signal of a controller that nobody aborts, for downloads that run to their end.
 */
const waiting = new AbortController().signal;

beforeEach(async () => {
  await turn('reset');
  await turn('speed', { factor: 0 });
  const { user } = await as('office@example.com');
  UserService.login(user.email, user.authentication_token);
  UserService.setUser(user);
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
  calls.length = 0;
});

test('downloads use one report of their own, and leave the mailed schedule as it is', async () => {
  const read = () => CustomReportsService.getAllReportsForUser(741, UserService.user!.id);
  const before = await read();
  for (const place of ['America/Chicago', 'America/Chicago', 'America/New_York']) {
    // The process takes its time zone from `TZ`, so this moves the user. The second round in
    // Chicago finds a fitting report; New York does not.
    vi.stubEnv('TZ', place);
    expect((await printReport(741, waiting)).type).toBe('application/pdf');
  }
  const [made, ...more] = (await read()).filter(({ Id }) => !before.some((old) => old.Id === Id));
  expect(made).toMatchObject({ TimeZone: 'Eastern Standard Time', CronExpression: '', EmailList: [] });
  expect(more).toEqual([]);
  expect((await read()).filter(({ Id }) => Id !== made.Id)).toEqual(before);
  // The second round in Chicago adds nothing, as the stored report is used again.
  expect(calls.filter((call) => /POST|PUT|DELETE/.test(call))).toHaveLength(3); // one for Chicago, two for New York
});

test('a report that fails gives no file', async () => {
  await turn('reports', { runs: 1 });
  await expect(printReport(741, waiting)).rejects.toThrow('failed');
});

test('a cancelled download takes no further step', async () => {
  await turn('speed', { factor: 1 });
  const closing = new AbortController();
  const printed = printReport(741, closing.signal);
  // Waits for the first status request, so that the abort falls into the polling.
  await vi.waitUntil(() => calls.some((call) => call.endsWith('status')));
  closing.abort('cancelled');
  // `throwIfAborted` throws the reason given to `abort` itself, hence `toBe` and not a message.
  await expect(printed).rejects.toBe('cancelled');
  // No download was requested after the last status.
  expect(calls.at(-1)).toMatch(/status$/);
});

// Rome shows that a place can get a zone other than its own.
test.each([
  ['America/Indiana/Indianapolis', 'US Eastern Standard Time'],
  ['Asia/Kolkata', 'India Standard Time'],
  ['Europe/Rome', 'Central Standard Time'],
])("for a browser in %s the cloud's time zone is %s", (place, zone) => expect(browserZone(place)).toBe(zone));
