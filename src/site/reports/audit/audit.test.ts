/*
 * Checks the audit tables from sign-in to displayed text, and the wording of single events. `open`
 * signs a user in, builds the view with `auditView`, loads and sorts its rows, and returns them
 * with the texts of their cells. All requests pass through the replaced `transport.send`, which
 * records their addresses in `asked`, so that tests can check the filter sent as well as the rows
 * received. The table of examples calls `describe` directly and needs no cloud.
 */
import type { AuditRow } from '@/common/api/report-rows';
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { resetServices } from '@/common/lib/service';
import { LoginService } from '@/common/sign-in/login-service';
import { UserService } from '@/common/session/user-service';
import { sortRows, textOf } from '@/common/widgets/table/columns';
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import { type Asked, type AuditType, auditView } from './audit-table';
import { describe } from './descriptor';

const { fetch, as } = testCloud();
const asked: URL[] = [];
// Sends every request of the services to the test cloud and keeps its address.
transport.send = (request) => {
  asked.push(new URL(request.url));
  return fetch(request);
};
beforeEach(resetServices);

/** Opens the table as this user, and returns the texts of its rows. */
async function open(email: string, type: AuditType, what: Asked, state = '') {
  const { user } = await as(email);
  // The token must be set before the next line, which asks the cloud who is signed in.
  transport.auth_token = user.authentication_token;
  UserService.setUser(await LoginService.getMyInformation());
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
  // Forgets the requests of the sign-in, so that `asked` holds only those made by loading the
  // table.
  asked.length = 0;
  const { columns, load } = auditView(type, state);
  const rows = sortRows(await load(what), columns, '-when');
  // Leaves out the first column, the date, as its text depends on when the test runs.
  return { columns, rows, lines: rows.map((row) => columns.slice(1).map((column) => textOf(column, row))) };
}

/**
 * The blanks around the name are deliberate: the expected lines show it trimmed.
 */
const zone = { api: 'panels', concept: 'zone_informations', concept_id: 5, concept_item_name: ' FRONT DOOR ' };
const data = (details: object) => ({ event_data: JSON.stringify(details) });
// The examples include numbers that are converted for display: device 20 reads 513, and records 17
// and 12 read "12, 501", sorted after conversion. The restored backup has broken JSON and must
// still give a line, only without a date.
test.each<[string, Partial<AuditRow>]>([
  ['Updated Zone 5: FRONT DOOR', { ...zone, event_type: 'PATCH' }],
  ['Added Zone 5: FRONT DOOR', { ...zone, event_type: 'POST' }],
  ['Reset Bypassed Zone 5: FRONT DOOR', { ...zone, event_type: 'POST', action: 'reset_bypass' }],
  ['Added Device 513', { event_type: 'POST', api: 'panels', concept: 'device_informations', concept_id: 20 }],
  ['Deleted Video Device: Yard', { event_type: 'DELETE', api: 'video_devices', api_id: 7, concept_item_name: 'Yard' }],
  ['Created Personnel: Jane', { event_type: 'POST', api: 'dealers', concept: 'users', concept_item_name: 'Jane' }],
  ['Updated App User: Jane', { event_type: 'PUT', api: 'users', api_id: 7, concept_item_name: 'App User|Jane' }],
  ['Updated User: a|b|c|d', { event_type: 'PUT', api: 'users', concept_item_name: 'a|b|c|d' }],
  [
    'Synchronized Devices 12, 501',
    { event_type: 'CACHE_SYNC', ...data({ Successful: true, Route: 'device_informations', Records: [17, 12] }) },
  ],
  [
    'Updated Login as Customer access for 1 hour',
    { event_type: 'TEMP_USER', action: 'edit', ...data({ HoursTillDestruction: 1 }) },
  ],
  ['Restored Programming Backup', { event_type: 'PROG_BACKUP', action: 'finalizeRestoral', event_data: '{"Created' }],
  ['Moved System From Customer:  Smith', { event_type: 'PANEL_CUSTOMER_MOVE', ...data({ oldCustomerName: 'Smith' }) }],
])('a change reads "%s"', (line, row) => {
  // The nulls come first, so that each example overrides just the fields it is about.
  expect(describe({ api: null, concept: null, event_data: null, ...row } as AuditRow)).toBe(line);
});

test('the changes to a system are read for the last 30 days or all time, and the newest comes first', async () => {
  const recent = await open('admin@example.com', 'system', { id: 5013 });
  // The people are read before the logs, so the last request is the one with the filter.
  expect(asked.at(-1)!.searchParams.get('$filter')).toMatch(/^control_system eq 5013 and event_at gt \d{4}-.*\dZ$/);
  const full = await open('admin@example.com', 'system', { id: 5013, showAll: true });
  expect(full.rows.length - recent.rows.length).toBe(40);
  const times = full.rows.map(({ event_at }) => event_at);
  // `toSorted` without a comparator compares as text, which puts times written with the year first
  // in order.
  expect(times).toEqual(times.toSorted().toReversed());
});

test("dealers see what the maker's staff did, but not who it was; the staff see that and failures, too", async () => {
  // The first cell holds name and email on two lines. Joining them with a comma makes each row one
  // comparable string.
  const seen = (lines: string[][]) => lines.map(([who, what]) => `${who.replace('\n', ', ')}: ${what}`);
  const dealer = seen((await open('admin@example.com', 'system', { id: 5013 })).lines);
  expect(dealer).toEqual(
    expect.arrayContaining([
      'support@example.org: Updated Zone 3: HALL MOTION',
      'Automatic Programming: Updated System Options',
      'Auto Programming Sync: Synchronized User Codes 1, 2, 7',
      'Backups: Created Programming Backup',
      'Ada Quinn, admin@example.com: Created Programming Backup',
    ]),
  );
  // Failed synchronizations are left out for dealers, and so are changes made by the hidden
  // account. Names of the maker's staff give way to a general address.
  expect(dealer.join()).not.toMatch(/Attempted|App Feature|Kay/);

  const maker = seen((await open('kvr.admin@example.org', 'system', { id: 5013 })).lines).join();
  expect(maker).toMatch('Kay Adler, kvr.admin@example.org: Updated Zone 3');
  expect(maker).toMatch('Attempted to Synchronize User Codes 3 - Panel is busy at the keypad');
  expect(maker).toMatch('Sent App Feature Setup');
});

// Without the rights, `load` skips reading people or customers, but must still go on to the logs.
test('changes are also shown to users who may not view people or customers', async () => {
  expect((await open('operator@example.com', 'system', { id: 5013 })).rows.length).toBeGreaterThan(14);
  expect((await open('kvr.support@example.org', 'personnel', { id: 41003 })).rows.length).toBeGreaterThan(14);
});

test('only people who still work for the dealer are links', async () => {
  const { columns, rows } = await open('admin@example.com', 'system', { id: 5013 });
  const { link } = columns[1];
  const leads = (name: string) => link!.params(rows.find(({ first_name }) => first_name === name)!);
  expect(link!.right()).toBe(true);
  expect(leads('Tess')).toEqual({ dealer_id: 741, user_id: 41003 });
  // The row itself is still listed; it only has no target, as its user is not among the people
  // just read.
  expect(leads('Ned')).toBeUndefined();
});

test('each page of a dealer shows its own changes, and all other states show none', async () => {
  // The last cell is the action, so only the descriptions are compared.
  const about = async (state: string, days?: number) =>
    (await open('admin@example.com', 'dealer', { days }, state)).lines.map((line) => line.at(-1));
  expect(await about('app.dealer.app_user_audit')).toContain("Updated App User: Una O'Neil");
  // Without a number of days the filter is undefined and must not appear in the address at all.
  expect(asked.at(-1)!.searchParams.has('$filter')).toBe(false);
  expect(await about('app.dealer.personnel_audit', 10)).toEqual(['Updated Personnel: Milo Park']);
  // A state that `DEALER_LOGS` does not know gives an empty table without asking for logs.
  expect(await about('app.dealer.dashboard')).toEqual([]);
});
