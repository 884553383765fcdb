/*
 * Sends requests to a test cloud and checks which ones it turns away: those that a login's role,
 * hours or claims do not cover, malformed input, and sign-ins after too many wrong passwords.
 * Tables send one request per row, while the longer tests change rights, claims or passwords step
 * by step and compare the answers. They share one cloud with its clock set to noon, so what a test
 * saves is still there for those below it, and a moved clock must be turned back. The tests on
 * dealer settings and on guessing build clouds of their own, because their changes would spoil the
 * shared one.
 */
import type { ControlSystem, PanelEntry } from '@/common/api/systems';
import { describe, expect, test } from 'vitest';
import { testCloud } from '../core/testing';
import { GROUP_TYPES, JOB_TYPES, UPDATES } from '../jobs/job-kinds';

const { call, as, turn } = testCloud();
// A Wednesday at noon, within the hours of the custom roles.
await turn('clock', { now: '2027-01-06T12:00:00' });

const REPORTS = 'reportsApiUrl/api/v1';
const ZONE = { zone_information: { number: '001', name: 'MINE' } };
/**
 * Removes a camera by way of a change to its device: the nested entry with _destroy stands for a
 * deletion. The row that sends it shows that a PUT on the device is no way around the right to
 * remove cameras.
 */
const WITHOUT_CAMERA = { video_device: { channels_attributes: [{ id: 22001, _destroy: true }] } };
const PASSWORD = { user: { password: 'taken-over' } };
const REQUESTS = 'dealerApiUrl/api/v1/ServiceRequests';
const ROLES = 'dealerApiUrl/api/v1/dealers/741/roles';
const CLAIM = `${ROLES}/customers/2001/panels/5001/claim`;
const KEPT_REPORTS = 'jobsApiUrl/api/v1/SchedulerJobReports';
const JOBS = 'jobsApiUrl/api/v1/SchedulerJobGroups';
const SIM = '89148000000000005001';
/**
 * The ids are looked up by kind, so that the test follows the job tables. If a kind is gone from
 * them, reading Id of undefined throws while the module loads, and none of the tests here run.
 */
const UPDATE = {
  SchedulerJobGroupTypeId: GROUP_TYPES.find(({ Id }) => Id === UPDATES)!.Id,
  SchedulerJobs: [
    { SchedulerJobTypeId: JOB_TYPES.find(({ JobType }) => JobType === 'PANEL_UPDATE')!.Id, PanelId: 5001 },
  ],
};

test.each<[who: string, method: string, path: string, body?: object]>([
  ['tech@example.com', 'PUT', 'apiUrl/v2/users/41013', PASSWORD],
  // The same person's login as an app user.
  ['tech@example.com', 'PUT', 'apiUrl/v2/users/41213', PASSWORD],
  ['print@example.com', 'POST', 'jobsApiUrl/api/v1/ChangeConnectionInfo/5006?DesiredAccountNumber=4711'],
  ['print@example.com', 'POST', 'jobsApiUrl/api/v1/InitialConnection/5014?DesiredRemoteKey=MINE'],
  ['print@example.com', 'GET', 'apiUrl/v2/panels/5013/user_codes'],
  ['print@example.com', 'POST', 'apiUrl/v2/panels/5013/zone_informations', ZONE],
  ['print@example.com', 'DELETE', 'apiUrl/v2/panels/5013/zone_informations/001'],
  ['books@example.com', 'PUT', 'apiUrl/v2/panels/5013/zone_informations/001', ZONE],
  ['books@example.com', 'GET', `${REPORTS}/dealers(741)/hv.GetCustomerUsers()`],
  ['books@example.com', 'GET', `${REPORTS}/users`],
  ['books@example.com', 'GET', 'apiUrl/v2/users/41201'],
  ['books@example.com', 'GET', 'apiUrl/v2/persons?idList=31201'],
  ['verify@example.com', 'PATCH', 'apiUrl/v2/persons/31003', {}],
  ['books@example.com', 'GET', `${REPORTS}/dealers(741)/hv.GetPanels()?$expand=panel_users`],
  ['books@example.com', 'GET', `${REPORTS}/control_systems?$filter=panels/any(p:p/panel_users/any(u:u/id eq 41201))`],
  ['books@example.com', 'POST', `${REPORTS}/UsersReport`, { panel_id: 5001 }],
  ['print@example.com', 'PUT', 'jobsApiUrl/api/v1/pod/PanelOD/127001', { CanPOD: false }],
  ['operator@example.com', 'GET', 'dealerApiUrl/api/v1/DealerCharges/list/741'],
  ['print@example.com', 'POST', JOBS, UPDATE],
  ['tech@example.com', 'POST', 'apiUrl/v2/users/41012/reset_access', {}],
  ['tech@example.com', 'POST', 'apiUrl/v2/persons/31012/reset_access', {}],
  ['books@example.com', 'POST', 'apiUrl/v2/panels/5013/armed_status', { cached: true }],
  ['books@example.com', 'GET', 'apiUrl/v2/panels/5013/available_firmwares'],
  ['books@example.com', 'GET', 'apiUrl/v2/customers/2001/linked_profiles'],
  ['sales@example.com', 'GET', `${REPORTS}/panels(5013)/zones`],
  ['verify@example.com', 'GET', `${REPORTS}/panels(5013)/areas`],
  ['books@example.com', 'GET', 'apiUrl/v2/video_verification/22001'],
  ['tech@example.com', 'PUT', 'apiUrl/v2/video_devices/21001', WITHOUT_CAMERA],
  ['tech@example.com', 'DELETE', 'thirdPartyVideo/api/v1/hikvision_doorbells/23012'],
  ['sales@example.com', 'GET', `${REQUESTS}/102001`],
  ['verify@example.com', 'GET', `${REQUESTS}/technicians/31003`],
  ['tech@example.com', 'GET', `${REQUESTS}/102006`],
  ['books@example.com', 'PUT', CLAIM, {}],
  ['verify@example.com', 'GET', 'jobsApiUrl/api/v1/oSchedulerJobs'],
  ['verify@example.com', 'GET', `${REPORTS}/customers`],
  ['books@example.com', 'GET', `${REPORTS}/dealers(741)/hv.GetReportEvents()`],
  [
    'books@example.com',
    'GET',
    `${REPORTS}/dealers(741)/hv.GetPanels()?$count='&$expand=panel_users&$filter=name ne 'x'`,
  ],
  ['books@example.com', 'GET', 'dealerApiUrl/api/v1/TechLocations/NearestTech/Dealer/741/Panel/5013'],
  ['books@example.com', 'GET', 'dealerApiUrl/api/v1/Modems/List/741'],
  ['books@example.com', 'GET', 'jobsApiUrl/api/v1/pod/DealerCharges/dealer/741'],
  ['sales@example.com', 'GET', 'dealerApiUrl/api/v1/Dealer/741/WhiteListIp/List'],
  ['sales@example.com', 'GET', 'apiUrl/v2/dealers/741/users'],
  ['verify@example.com', 'GET', 'apiUrl/v2/users/41003'],
  ['verify@example.com', 'GET', 'apiUrl/v2/dealers/741/receivers'],
  ['verify@example.com', 'GET', 'dealerApiUrl/api/v1/Dealers/741/ModemScheduledUpgrades'],
  ['sales@example.com', 'GET', 'dealerApiUrl/api/v1/CompetitorUpgrades'],
  // Has to claim a system first.
  ['van+3@example.com', 'GET', 'apiUrl/v2/control_systems/5006'],
  // An administrator with a custom role can't get around it, neither with another login nor with that of a colleague.
  ['office@example.com', 'POST', 'apiUrl/v2/dealers/741/users', { user: { person_id: 31006, role: 'technician' } }],
  ['office@example.com', 'POST', 'apiUrl/v2/persons/31006/merge', { merge_ids: [31001] }],
  ['office@example.com', 'PUT', 'apiUrl/v2/users/41001', PASSWORD],
  ['office@example.com', 'DELETE', 'apiUrl/v2/users/41001'],
  ['office@example.com', 'PATCH', 'apiUrl/v2/persons/31001', { person: { email_address: 'mine@example.com' } }],
  // May manage all reports, but not see their content.
  ['office@example.com', 'GET', `${KEPT_REPORTS}/108001/run`],
  ['office@example.com', 'PUT', `${KEPT_REPORTS}/108001`, { EmailList: 'office@example.com' }],
  ['verify@example.com', 'GET', `${ROLES}/1102/list/users`],
  // Another dealer's licence, and another dealer's SIM.
  ['admin@example.net', 'POST', 'simsUrl/sims/deactivate', { iccid: SIM, key: 12 }],
  ['admin@example.net', 'POST', 'simsUrl/sims/deactivate', { iccid: SIM, key: 4123 }],
  ['admin@example.net', 'GET', `simsUrl/sims/history?meid=${SIM}&key=12`],
])('%s may not %s %s', async (email, method, path, body) => {
  const who = await as(email);
  // The whole answer is compared, not just the status. A 404, or a 403 that carries more than an
  // error text, such as part of the record, fails the row.
  expect(await who(method, path, body)).toEqual({ status: 403, data: { error: expect.any(String) } });
});

test.each<[method: string, path: string, body?: object]>([
  ['POST', 'apiUrl/v2/panels/5013/armed_status', { cached: true }],
  ['GET', `${REPORTS}/panels(5013)/zones`],
  ['GET', `${REPORTS}/panels(5013)/user_codes`],
  ['POST', `${REPORTS}/UsersReport`, { panel_id: 5001 }],
  ['GET', `${REQUESTS}/technicians/31005`],
  ['GET', 'jobsApiUrl/api/v1/oSchedulerJobGroups'],
  ['GET', 'jobsApiUrl/api/v1/SchedulerJobGroups/109011'],
  ['PUT', CLAIM, {}],
])('outside the hours of a role nobody may %s %s', async (method, path, body) => {
  // The sign-in happens at noon, within the role's hours, and the request follows at 18:00. A 403
  // therefore shows that the hours are checked for each request and not just at the sign-in.
  const pia = await as('print@example.com');
  await turn('clock', { now: '2027-01-06T18:00:00' });
  const { status } = await pia(method, path, body);
  // The clock goes back before the expectation, since a failed expect throws and would leave the
  // evening in place for all tests below.
  await turn('clock', { now: '2027-01-06T12:00:00' });
  expect(status).toBe(403);
});

describe('the settings of a dealer', () => {
  const CHANGES: [method: string, path: string, body?: object][] = [
    ['PUT', 'apiUrl/v2/dealers/741', { dealer: { name: 'Mine' } }],
    ['PATCH', 'apiUrl/v2/receivers/104001', { ip_address: '198.51.100.7' }],
    ['DELETE', 'apiUrl/v2/receivers/104001'],
    ['POST', 'dealerApiUrl/api/v1/Dealer/741/WhiteListIp', { IpAddress: '198.51.100.7' }],
    ['PUT', 'dealerApiUrl/api/v1/dealers/741/services_defaults', {}],
  ];
  // Takes away the right to see these settings, not a right to change them. The requests in
  // CHANGES must fail all the same: what a role does not show, its holder can't change either.
  const views = { dealer_settings_view: false, receivers_view: false, default_programming_view: false };

  test.each<[what: string, limit: (cloud: ReturnType<typeof testCloud>) => Promise<unknown>]>([
    ['outside the hours of their role', ({ turn: limit }) => limit('role', { id: 1103, end: '00:00' })],
    [
      'by a role that does not show them',
      async ({ as: enter }) =>
        (await enter('admin@example.com'))('PUT', `${ROLES}/1103`, { user_auth_permissions: views }),
    ],
  ])('are not changed by administrators %s', async (_, limit) => {
    // Both limits alter role 1103 for good, and later tests need that role unchanged in the shared
    // cloud. So each case gets a new one.
    const cloud = testCloud();
    await limit(cloud);
    const olga = await cloud.as('office@example.com');
    // The request is put beside its status on both sides, so that a failure names the change that
    // went through instead of just two numbers.
    for (const change of CHANGES) expect([change, (await olga(...change)).status]).toEqual([change, 403]);
  });
});

test.each([
  ['sales@example.com', `${REPORTS}/dealers(741)/hv.GetDetailedPanelMapData()`],
  ['verify@example.com', 'apiUrl/v2/control_systems/5022/video_verification_info'],
  ['verify@example.com', 'dealerApiUrl/api/v1/vv/741/id/5022'],
  // May not open customers, but may create reports.
  ['kvr.support@example.org', `${REPORTS}/dealers(741)/hv.GetCustomerUsers()`],
])('%s reads what the own pages show: %s', async (email, path) => {
  const who = await as(email);
  expect((await who('GET', path)).status).toBe(200);
});

test('who could not have ordered a job does not end it', async () => {
  const [ada, pia] = [await as('admin@example.com'), await as('print@example.com')];
  const { data } = await ada(
    'GET',
    `jobsApiUrl/api/v1/oSchedulerJobGroups?$filter=SchedulerJobGroupTypeId eq ${UPDATES}`,
  );
  const end = `${JOBS}/${data.value[0].Id}/Abort`;
  // The order matters, as array entries are awaited from left to right. The refused caller tries
  // first, while the job group is still there to be ended. The 200 that follows proves that the
  // group could be ended, so the 403 came from the missing right.
  expect([(await pia('POST', end, {})).status, (await ada('POST', end, {})).status]).toEqual([403, 200]);
});

test('who edits systems changes what they cost only with a right of its own', async () => {
  const [ada, pia] = [await as('admin@example.com'), await as('print@example.com')];
  const allow = (user_auth_permissions: object) =>
    ada('PUT', 'dealerApiUrl/api/v1/dealers/741/roles/1102', { user_auth_permissions });
  const save = async (services_manager_attributes: object, more?: object) => {
    const control_system = { services_manager_attributes, ...more };
    return (await pia('PUT', 'apiUrl/v2/customers/2002/control_systems/5013', { control_system })).status;
  };
  const onDemand = async () =>
    (await pia('PUT', 'jobsApiUrl/api/v1/pod/PanelOD/127001', { CanPOD: false, CustomerEmail: 'a@example.com' }))
      .status;
  await allow({ systems_edit: true });
  // favorite_edit_enabled is in none of the lists of paid services, so changing it needs no more
  // than the right to edit systems.
  expect(await save({ favorite_edit_enabled: false }, { name: 'House' })).toBe(200);
  // Two different rights are lacking here. Turning on traffic_count_enabled needs the one for
  // add-ons. Turning off full_app_enabled needs the one for included features, because ending an
  // app counts as a choice of its own even though it makes nothing dearer.
  expect([await save({ traffic_count_enabled: true }), await save({ full_app_enabled: false })]).toEqual([403, 403]);
  expect(await onDemand()).toBe(403);
  const changeSim = async (change: string, rate_subplan?: string) =>
    (await pia('POST', `simsUrl/sims/${change}`, { iccid: SIM, key: 12, rate_subplan })).status;
  // The same request by the same caller passes with one subplan and is refused with the other, so
  // the check has to look at the plan asked for and not just at the kind of change.
  expect([await changeSim('modify', '313-T0'), await changeSim('modify', '323-T0')]).toEqual([200, 403]);
  expect(await changeSim('deactivate')).toBe(403);
  // With this right the app may be ended, and light control along with it. Light control is an
  // add-on, but mustChangeServices skips a service that goes off while full_app_enabled is off
  // too. Had the app stayed on, turning off light control alone would need canEditAddOnFeatures
  // and give 403.
  await allow({ included_features_edit: true });
  expect(await save({ traffic_count_enabled: true })).toBe(403);
  // Services of the app end together with it.
  expect(await save({ full_app_enabled: false, light_control_enabled: false })).toBe(200);
  await allow({ add_on_features_edit: true });
  expect([await save({ traffic_count_enabled: true }), await onDemand()]).toEqual([200, 200]);
});

test('whoever has a custom role makes no administrator who may do more, but other people as ever', async () => {
  const olga = await as('office@example.com');
  const [OFFICE, EVERYTHING, OMAR, UMA] = [1103, 1106, 41002, 41014];
  const create = async (role: string) => {
    // The address is made from the role, so the two people created below don't collide, and a 422
    // can't come from an address already in use.
    const user = { first_name: 'New', last_name: 'Hand', email: `${role}@new.example.com`, role };
    return (await olga('POST', 'apiUrl/v2/dealers/741/users', { user })).status;
  };
  const changeHolder = async (change: string, id: number) =>
    (await olga('PUT', `${ROLES}/${change}/users`, [{ user: { id } }])).status;
  const promote = async () => (await olga('PUT', `apiUrl/v2/users/${OMAR}`, { user: { role: 'admin' } })).status;
  const widen = async (more: object) =>
    (await olga('PUT', `${ROLES}/${EVERYTHING}`, { user_auth_permissions: more })).status;

  expect([await create('admin'), await create('technician')]).toEqual([422, 201]);
  // The same request is sent again at the end and then succeeds. All that changed in between is
  // that Omar was given the caller's own role, so that step has to come after this one.
  expect(await promote()).toBe(422);
  expect(await changeHolder(`${EVERYTHING}/add`, OMAR)).toBe(422);
  // Taking a role away is checked like giving one, since an administrator without a custom role is
  // no longer held to its limits.
  expect(await changeHolder(`${EVERYTHING}/remove`, UMA)).toBe(422);
  // The first change narrows the role and is accepted, which shows that she may edit it. So the
  // 422 for the second comes from what it adds.
  expect([await widen({ tradewell: false }), await widen({ tradewell: true, fieldkit: true })]).toEqual([200, 422]);
  // With the same role as hers, somebody may become an administrator.
  expect([await changeHolder(`${OFFICE}/add`, OMAR), await promote()]).toEqual([200, 200]);
});

test('people set their own password, whatever logins they have', async () => {
  const tom = await as('two@example.com');
  expect((await tom('PUT', 'apiUrl/v2/users/41013', { user: { password: 'my-own-pass-2' } })).status).toBe(200);
  // Signing in again proves that the new password was stored, and the id that it belongs to this
  // login. The shared cloud keeps it, so later sign-ins of this person must pass it too.
  expect((await as('two@example.com', 'my-own-pass-2')).user.id).toBe(41013);
});

test('nobody becomes more by saving themselves', async () => {
  const kim = await as('kvr.support@example.org');
  // The save is answered with the record, but the role in it is unchanged: a field that people may
  // not set for themselves is ignored here, not refused.
  expect((await kim('PUT', 'apiUrl/v2/users/41033', { user: { role: 'admin' } })).data.user.role).toBe('support');
  const una = await as('una@home.example.com');
  const { data } = await una('GET', 'apiUrl/v2/users/41201');
  const [{ id, remote_panic_fire_enabled }] = data.user.user_permissions;
  // The value is flipped instead of set to true, so that a stored change would differ from the
  // first answer whatever the permission was before.
  const user_permissions_attributes = [{ id, remote_panic_fire_enabled: !remote_panic_fire_enabled }];
  expect((await una('PUT', 'apiUrl/v2/users/41201', { user: { user_permissions_attributes } })).data).toEqual(data);
});

test('what opens the cameras in an alarm goes to those alone who may edit all systems', async () => {
  const tokens = async (email: string, path: string) => {
    const who = await as(email);
    // Searches the whole answer as text, so a token is found at any depth. That suits the three
    // paths, which wrap the dealer differently. It looks for the name of the field, as toDealer
    // leaves out the key itself.
    return JSON.stringify((await who('GET', path)).data).includes('authentication_token');
  };
  for (const path of ['apiUrl/v2/dealers/741', 'apiUrl/v2/dealers', 'apiUrl/v2/customers/2002/dealer']) {
    expect(await tokens('books@example.com', path)).toBe(false);
    expect(await tokens('van+3@example.com', path)).toBe(false);
    // Without this line the test would also pass if the dealer had no tokens at all.
    expect(await tokens('tech@example.com', path)).toBe(true);
  }
});

test('a claim opens a system for eight hours, and a new system is its maker’s', async () => {
  const milo = await as('van+3@example.com');
  const status = async (id: number) => (await milo('GET', `apiUrl/v2/control_systems/${id}`)).status;
  const panelsIn = async (list: string) => {
    const { data } = await milo('GET', list);
    // The two services spell the field differently, hence the fallback. The set reduces many rows
    // of one system to a single entry.
    return new Set(data.value.map((row: Record<string, number>) => row.panel_id ?? row.PanelId));
  };
  const events = () => panelsIn(`${REPORTS}/dealers(741)/hv.GetEvents()`);
  const keys = async () => {
    const { data } = await milo('GET', 'apiUrl/v2/customers/2001/control_systems');
    const panels = data.map(({ control_system }: { control_system: ControlSystem }) => control_system.panels[0]);
    // flatMap drops the empty lists, so systems whose key is withheld leave no trace, and the
    // result holds just the keys that the caller can read.
    return panels.flatMap(({ remote_key }: PanelEntry) => remote_key || []);
  };
  expect([await events(), await keys()]).toEqual([new Set(), []]);
  expect(await panelsIn('jobsApiUrl/api/v1/oSchedulerJobs')).toEqual(new Set());
  // The first table expects 403 for this same system and login, so it has to run before this claim
  // is made.
  await milo('PUT', 'dealerApiUrl/api/v1/dealers/741/roles/customers/2001/panels/5006/claim', {});
  expect(await status(5006)).toBe(200);
  expect([await events(), await keys()]).toEqual([new Set([5006]), ['K5006']]);
  const panels_attributes = [{ hardware_model: 'Video Only', account_prefix: 1, account_number: 7, remote_key: '' }];
  const control_system = { name: 'Shed', panels_attributes };
  const { data } = await milo('POST', 'apiUrl/v2/customers/2010/control_systems', { control_system });
  expect(await status(data.control_system.id)).toBe(200);
  // The claim was made at 12:00 and lasts eight hours, so it ends at 20:00. At 20:30 the system is
  // closed again.
  await turn('clock', { now: '2027-01-06T20:30:00' });
  expect(await status(5006)).toBe(403);
  await turn('clock', { now: '2027-01-06T12:00:00' });
});

/**
 * Builds an expansion that returns to where it began. circle(1) gives
 * control_systems($expand=customer($expand=control_systems)), and circle(3) goes round three
 * times, which the cloud has to refuse with 400.
 */
const circle = (deep: number): string =>
  deep ? `control_systems($expand=customer($expand=${circle(deep - 1)}))` : 'control_systems';

test.each<[what: string, method: string, path: string, body: unknown, status: number]>([
  ['an e-mail without end', 'POST', 'apiUrl/users/sign_in', { user: { email: 'x'.repeat(1e6), password: 'x' } }, 413],
  ['a long e-mail', 'POST', 'apiUrl/users/sign_in', { user: { email: 'x'.repeat(9000), password: 'x' } }, 401],
  ['credentials that are none', 'POST', 'apiUrl/v2/authenticate', { user: [1] }, 422],
  ['a record that is none', 'PUT', 'apiUrl/v2/users/41003', { user: null }, 422],
  ['a list that is none', 'POST', 'apiUrl/v2/persons/31003/merge', { merge_ids: 7 }, 422],
  ['half a list', 'PUT', 'apiUrl/v2/dealers/741', { dealer: { master_identifiers_attributes: [null] } }, 422],
  ['a text for a number', 'PUT', 'apiUrl/v2/dealers/741', { dealer: { video_verification_duration: 'long' } }, 422],
  ['a page without end', 'GET', 'apiUrl/v2/dealers/741/customers?page_size=1e9', undefined, 400],
  ['no page', 'GET', 'apiUrl/v2/dealers/741/customers?page=-1', undefined, 400],
  ['a circle', 'GET', `${REPORTS}/customers?$expand=${circle(3)}`, undefined, 400],
  ['brackets', 'GET', `${REPORTS}/customers?$filter=${'('.repeat(9000)}`, undefined, 400],
  [
    'a filter in a circle',
    'GET',
    `${REPORTS}/customers?$filter=panels/any(p:p/control_system/panels/any(q:q/id eq 1))`,
    undefined,
    400,
  ],
  ['an address that is none', 'GET', `${REPORTS}/%E0%A4%A`, undefined, 400],
])('%s is refused in the cloud’s form', async (_, method, path, body, status) => {
  const ada = await as('admin@example.com');
  // The sign-in paths are called without a login, as they are in use. The other rows go through an
  // administrator, so that a refusal is due to the input and not to a lack of rights.
  const who = path.includes('sign_in') || path.includes('authenticate') ? call : ada;
  const answer = await who(method, path, body);
  expect(answer.status).toBe(status);
  // Some services answer with error and others with errors. Either will do, but an answer without
  // both fails, even if its status is right.
  expect(answer.data).toSatisfy(({ error, errors }) => Boolean(error ?? errors));
});

test('a filter asks for fields of the record, not for what every object inherits', async () => {
  const ada = await as('admin@example.com');
  // Both names exist on every plain JavaScript object through its prototype. The filter has to
  // treat them as absent fields, which match no row, so the answer is an empty list and not a
  // failure.
  const answer = await ada('GET', `${REPORTS}/customers?$filter=__proto__/__defineGetter__ eq 1`);
  expect(answer).toMatchObject({ status: 200, data: { value: [] } });
});

describe('who guesses at passwords', () => {
  // The counts of wrong passwords live in the world of a cloud. With a new cloud for each test,
  // guesses from one can't lock the logins of another.
  function guesser() {
    const cloud = testCloud();
    const signIn = async (email: string, password = 'demo-pass-1') =>
      (await cloud.call('POST', 'apiUrl/users/sign_in', { user: { email, password } })).data.error;
    const guess = async (emails: readonly string[]) => {
      for (const email of emails) await signIn(email, 'a guess');
    };
    return { ...cloud, signIn, guess };
  }

  test.each(['tech@example.com', 'nobody@example.com'])('finds %s locked after ten', async (email) => {
    const { signIn, guess } = guesser();
    // Nine guesses here and a tenth in the next line, which still gets the usual answer. Now the
    // count has reached MOST_IN_A_ROW, and even the right password is turned away. The address
    // without a login must behave the same, or the difference would tell which logins exist.
    await guess(Array(9).fill(email));
    expect(await signIn(email, 'a guess')).toBe('Invalid email or password.');
    expect(await signIn(email)).toMatch(/^Your account is locked\./);
  });

  test('does not learn that a login is locked', async () => {
    const { signIn } = guesser();
    // A wrong password gets the usual answer even though the login is locked. The lock is
    // mentioned only to those who know the right password.
    expect(await signIn('locked@example.com', 'a guess')).toBe('Invalid email or password.');
    expect(await signIn('locked@example.com')).toMatch(/^Your account is locked\./);
  });

  test.each<[what: string, who: string, method: string, path: string, body: object]>([
    ['a new password', 'tech@example.com', 'PUT', 'apiUrl/v2/users/41003', { user: { password: 'demo-pass-1' } }],
    ['a colleague', 'admin@example.com', 'POST', 'apiUrl/v2/users/41003/reset_access', {}],
  ])('throws nobody out, and %s opens the login again', async (_, email, method, path, body) => {
    const { as: enter, signIn, guess } = guesser();
    // The sign-in comes before the guesses, so the request after them shows that an open session
    // outlives the lock. The new password equals the default of signIn, which is why the last
    // check fits both rows.
    const who = await enter(email);
    await guess(Array(10).fill('tech@example.com'));
    expect((await who(method, path, body)).status).toBe(200);
    expect(await signIn('tech@example.com')).toBeUndefined();
  });

  test('waits for a minute after twenty, whosever they were', async () => {
    const { signIn, guess, turn: turnHere } = guesser();
    // One guess for each of twenty addresses, so no login comes near ten in a row. What stops the
    // next sign-in, despite its right password, is the count per network address.
    await guess(Array.from({ length: 20 }, (_, place) => `staff${place + 10}@example.net`));
    expect(await signIn('admin@example.com')).toMatch(/in a minute/);
    // limitGuesses keeps the times later than now minus a minute. After 61 seconds all twenty have
    // dropped out, and the sign-in succeeds.
    await turnHere('clock', { now: String(Date.now() + 61_000) });
    expect(await signIn('admin@example.com')).toBeUndefined();
  });
});

test('a body of 10,000 rows arrives', async () => {
  const ada = await as('admin@example.com');
  // Over five million characters, yet the expected status is not 413, while a sign-in with an
  // e-mail of one million is refused with it. So the limit on the size of a body can't be the same
  // for both paths.
  const SchedulerJobs = Array.from({ length: 10_000 }, () => ({ JobData: 'x'.repeat(500) }));
  const { status } = await ada('POST', 'jobsApiUrl/api/v1/SchedulerJobGroups', { SchedulerJobs });
  expect(status).toBe(422); // the body was read, and refused because fields are missing
});
