/*
 * Checks the audit log from outside: users make calls to a test cloud, and the log is then read
 * back through the reports service. The tests cover which calls leave a row, what names and ids it
 * holds, and who can see it. Two more cases are covered: a command that the panel refuses later,
 * and a history that must not change when people are added or removed. All tests share one cloud,
 * which is reset before each of them.
 */
import type { AuditRow } from '@/common/api/report-rows';
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../../core/testing';

const { as, turn } = testCloud();
beforeEach(() => turn('reset'));

const LOGS = 'reportsApiUrl/api/v1';
/** The latest changes that this user can see. */
async function changesSeenBy(email: string, path = 'audit_logs'): Promise<AuditRow[]> {
  const reader = await as(email);
  // Newest first, so that index 0 is the row of the call just made. Only five rows come back, so a
  // check that something is absent covers no more than these.
  const { data } = await reader('GET', `${LOGS}/${path}?$orderby=event_at desc&$top=5`);
  return data.value;
}

// Each case is a call and the part of its row that matters. In the first, the path gives panel
// 5013 as the place and zone 5 as the subject, and the name comes from the body, since a rename is
// logged under the new name. The deletions send no body, so their names must come from stored
// data. In the move, the customer is the one who has the system afterwards, and the former one
// appears only in `event_data`.
test.each<[method: string, path: string, body: object | undefined, row: Partial<AuditRow>]>([
  [
    'PUT',
    'apiUrl/v2/panels/5013/zone_informations/5',
    { zone_information: { number: '005', name: 'NURSERY' } },
    { event_type: 'PUT', api: 'panels', concept: 'zone_informations', concept_id: 5, concept_item_name: 'NURSERY' },
  ],
  [
    'DELETE',
    'apiUrl/v2/panels/5013/zone_informations/1',
    undefined,
    { event_type: 'DELETE', concept_id: 1, concept_item_name: 'FRONT DOOR', control_system_name: "O'Neil Home" },
  ],
  [
    'DELETE',
    'apiUrl/v2/credentials/105011',
    undefined,
    { event_type: 'DELETE', api: 'credentials', concept_item_name: '700011', control_system: 5023 },
  ],
  [
    'DELETE',
    'apiUrl/v2/control_systems/5024',
    undefined,
    { concept_item_name: 'Webster Home', control_system: 5024, customer_name: 'Dana Webster' },
  ],
  [
    'PUT',
    'apiUrl/v2/users/41201',
    { user: { first_name: 'Unna' } },
    { api: 'users', concept_item_name: "App User|Unna O'Neil", customer_id: 2002, control_system: null },
  ],
  [
    'DELETE',
    'dealerApiUrl/api/v1/ServiceRequests/102003',
    undefined,
    { api: 'service request', api_id: 102003, control_system: 5001 },
  ],
  [
    'POST',
    'dealerApiUrl/api/v1/ControlSystem/Move',
    { controlSystemId: 5016, oldCustomerId: 2004, newCustomerId: 2001 },
    {
      event_type: 'PANEL_CUSTOMER_MOVE',
      customer_name: 'Pine Lake Resort',
      event_data: '{"oldCustomerName":"John Smith"}',
    },
  ],
  [
    'PUT',
    'dealerApiUrl/api/v1/dealers/741/zn_defaults',
    { Id: 107001, name: 'Home Standard', system_options: { ent_dly_1: '050' } },
    { event_type: 'PUT', concept: 'zn_templates', concept_id: 107001, concept_item_name: 'Home Standard' },
  ],
  [
    'DELETE',
    'thirdPartyVideo/api/v1/video_devices/23002',
    undefined,
    { api: 'video_devices', concept_item_name: 'Archive Cameras', control_system: 5023 },
  ],
  [
    'POST',
    'thirdPartyVideo/api/v1/hikvision_doorbells/23012/firmware/upgrade',
    { id: 23012 },
    { event_type: 'Updated', api: 'video_devices', concept_item_name: 'Side Doorbell', control_system: 5023 },
  ],
  [
    'POST',
    'apiUrl/v2/video_devices/21001/test_connection',
    {},
    { event_type: 'POST', concept: 'test_connection', concept_item_name: 'Front Door', control_system: 5022 },
  ],
  [
    'POST',
    'apiUrl/v2/video_verification/22001/record',
    {},
    { event_type: 'Recorded', api: 'video_channels', concept_item_name: 'Front Door', control_system: 5022 },
  ],
])('%s %s is written down with names, for the own dealer and the maker', async (method, path, body, row) => {
  const ada = await as('admin@example.com');
  // A refused call writes no row, so without this check a failure would show up below as a
  // confusing comparison with some older row.
  expect((await ada(method, path, body)).status).toBeLessThan(300);
  const expected = { ...row, user_id: 41001, email: 'admin@example.com' };
  expect((await changesSeenBy('operator@example.com'))[0]).toMatchObject(expected);
  expect((await changesSeenBy('kvr.admin@example.org'))[0]).toMatchObject(expected);
  // The administrator of another dealer must not find this author among the latest rows.
  expect((await changesSeenBy('admin@example.net')).map(({ user_id }) => user_id)).not.toContain(41001);
});

test('what is refused or only asks leaves no row', async () => {
  const newest = async () => (await changesSeenBy('admin@example.com'))[0];
  const before = await newest();
  const ada = await as('admin@example.com');
  // This change and the deletion below are of kinds that are logged when accepted. The two calls
  // after them match `NOT_LOGGED` in `writes.ts`, and leave no row even if they succeed.
  await ada('PUT', 'apiUrl/v2/panels/5013/zone_informations/5', {
    zone_information: { number: '005', name: 'REFUSE' },
  });
  await ada('DELETE', 'apiUrl/v2/customers/2501');
  await ada('POST', 'apiUrl/v2/panels/5013/armed_status', {});
  await ada('POST', 'apiUrl/v2/panels/5013/zone_informations/refresh');
  expect(await newest()).toEqual(before);
});

test('what a panel refuses in the end was no change', async () => {
  const ada = await as('admin@example.com');
  const concepts = async () => (await changesSeenBy('admin@example.com')).map(({ concept }) => concept);
  // The open zone keeps the panel from arming, so the first command is accepted by the cloud but
  // fails later as a job.
  await turn('zone', { id: 5013, number: 1, open: true });
  await ada('POST', 'apiUrl/v2/panels/5013/arm', { areas: '1' });
  await ada('POST', 'apiUrl/v2/panels/5013/disarm', { areas: '1' });
  // Moves the clock ten seconds ahead instead of waiting, so that the log is read after the panel
  // has dealt with both commands.
  await turn('clock', { now: String(Date.now() + 10_000) });
  const seen = await concepts();
  // Both commands would fit into the five rows read, so the missing `arm` was really left out and
  // not just pushed off the list.
  expect([seen[0], seen.includes('arm')]).toEqual(['disarm', false]);
});

test('the log of a dealer comes by pages of a thousand, and only to who may read it', async () => {
  const ada = await as('admin@example.com');
  const { data } = await ada('GET', `${LOGS}/dealers(741)/hv.GetAuditLogs?$count=true`);
  // Without `$top`, one page holds 1000 rows, while the count covers the whole log.
  expect(data.value).toHaveLength(1000);
  expect(data['@odata.count']).toBeGreaterThan(9000);
  const [bo, hal] = [await as('books@example.com'), await as('admin@example.net')];
  // The first reader lacks the right and gets 403. The second belongs to another dealer and gets
  // 404, as if dealer 741 did not exist.
  expect(await bo('GET', `${LOGS}/dealers(741)/hv.GetAuditLogs`)).toMatchObject({ status: 403 });
  expect(await hal('GET', `${LOGS}/dealers(741)/hv.GetAuditLogs`)).toMatchObject({ status: 404 });
});

test('who comes or goes changes nothing in what was done before', async () => {
  const ada = await as('admin@example.com');
  const user = { first_name: 'Nia', last_name: 'New', email: 'nia@example.com', role: 'technician' };
  // Creating and deleting a login both make the demo history first. So the deleted person stays an
  // author in it, and the new one, who has done nothing yet, must not appear.
  const nia = (await ada('POST', 'apiUrl/v2/dealers/741/users', { user })).data.user.id;
  expect((await ada('DELETE', 'apiUrl/v2/users/41003')).status).toBe(200);
  const { data } = await ada('GET', `${LOGS}/dealers(741)/hv.GetAuditLogs`);
  const authors = data.value.map(({ user_id }: AuditRow) => user_id);
  expect(authors).toContain(41003);
  expect(authors).not.toContain(nia);
});
