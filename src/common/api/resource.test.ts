/*
 * Checks the API clients from the outside: an action is called, and the test looks at the request
 * that reaches the transport or at what the caller gets back. `sent` keeps the latest request and
 * `answer` makes the reply. Both are shared, so before each test the token is cleared and the
 * plain `{}` reply and the recording transport are put back. A test that needs a lost or hanging
 * connection puts in a transport of its own, and then `sent` is no longer updated.
 */
import { forgetUser } from '@/common/lib/service';
import { MINUTE } from '@/common/lib/time-spans';
import { beforeEach, expect, test, vi } from 'vitest';
import { PROPS } from '@/common/config/props';
import { HttpFailure, send, transport } from './http';
import { ClientEventsAPI, InitialConnectionResource } from './connections';
import { CustomerEngagementAPI } from './field-work';
import { JobsAPIV2, SchedulerJobGroup, SchedulerJobGroupAbort } from './jobs';
import { HarbrookBannerApi, PanelsDiscoveryV1API, PanelV2API, ZWaveAPI } from './panels';
import { AboutMeV2API, AuthenticationAPI } from './sign-in';
import { CustomersV2API } from './customers';
import { DealerODataAPI } from './reporting';
import { CustomReportsAPI } from './reporting';
import { OnDemandTierAPI, PanelOD } from './store';
import { PanelProgArchiveJobsApi } from './backups';
import { CustomerControlSystemsV2API } from './systems';
import { VideoDevicesV2API, VideoV2API } from './video';
import { PaymentsAPI } from './billing';
import { ModemScheduledUpgradesAPI } from './modems';
import { PulseApi } from './pulse';

let sent: Request;
/**
 * A function and not a fixed reply, because the body of a Response can be read only once. It also
 * lets a test change something at the moment of the answer.
 */
let answer: () => Promise<Response> | Response;
beforeEach(() => {
  transport.auth_token = undefined;
  answer = () => Response.json({});
  transport.send = async (request) => {
    sent = request;
    return answer();
  };
});
/**
 * Makes the address independent of the configuration by putting the name of the setting in place
 * of its value, as in `GET apiUrl/v2/panels/5`. If no setting fits, the text contains `undefined`
 * and the comparison fails.
 */
const address = () => {
  // The slash behind the base matters: without it, a setting would also match an address in which
  // its value is just the beginning of a longer name.
  const setting = Object.entries(PROPS).find(
    ([name, base]) => /Url$|^thirdPartyVideo$/.test(name) && sent.url.startsWith(`${String(base)}/`),
  );
  return `${sent.method} ${setting?.[0]}${sent.url.slice(String(setting?.[1]).length)}`;
};

// Each row compares the whole address, so a parameter too many fails as well. An empty part
// vanishes together with its slash: `item_id: ''` ends at `/zones`, and a banner without a keypad
// goes to `keypads/banner`. The query is sorted by name: `page_size` is passed before `$filter`
// but comes after it.
test.each<[string, () => Promise<unknown>]>([
  [
    'GET apiUrl/v2/panels/5/zones?page=1&page_size=100',
    () => PanelV2API.index({ panel_id: 5, concept: 'zones', page: 1, page_size: 100 }),
  ],
  ['POST apiUrl/v2/panels/5/zones/refresh', () => PanelV2API.refresh({ panel_id: 5, concept: 'zones' })],
  ['PUT apiUrl/v2/panels/5/zones', () => PanelV2API.update({}, { panel_id: 5, concept: 'zones', item_id: '' })],
  ['POST apiUrl/v2/panels/5/app_features/push', () => PanelV2API.sendAppFeatures({ panel_id: 5 })],
  ['POST apiUrl/v2/panels/5/keypads/banner', () => HarbrookBannerApi.bannerSend({ panel_id: 5, banner: 'Hi' })],
  ['POST apiUrl/v2/panels/5/keypads/2/banner', () => HarbrookBannerApi.bannerSend({ panel_id: 5, keypad: 2 })],
  ['GET apiUrl/1/panels/discover?page_size=100&safe=true', () => PanelsDiscoveryV1API.get()],
  ['DELETE apiUrl/v2/panels/5/zwave_setups/9', () => ZWaveAPI.delete({ panel_id: 5, device_id: 9 })],
  ['GET apiUrl/v2/customers/12/control_systems/new', () => CustomerControlSystemsV2API.new({ customer_id: 12 })],
  [
    'DELETE apiUrl/v2/video_devices/7?force=true',
    () => VideoDevicesV2API.forceDelete({ video_device_id: 7, force: true }),
  ],
  [
    'POST apiUrl/v2/video_devices/7/add_remote_channel?name=Gate&username=gate',
    () => {
      // The name and the user name are expected in the query. A password there would make the
      // address differ and the row fail.
      const camera = { name: 'Gate', username: 'gate', password: 'in the body alone' };
      return VideoDevicesV2API.add_remote_channel({ video_device_id: 7, ...camera });
    },
  ],
  ['POST apiUrl/v2/cameras/7/test_connection', () => VideoV2API.test({}, { camera_id: 7 })],
  ['GET jobStatusUrl/v2/jobs/abc', () => JobsAPIV2.show({ job_number: 'abc' })],
  [
    'GET jobsApiUrl/api/v1/SchedulerJobGroups?$filter=Id+eq+3&page_size=100',
    () => SchedulerJobGroup.get({ page_size: 100, $filter: 'Id eq 3' }),
  ],
  ['POST jobsApiUrl/api/v1/SchedulerJobGroups/12/Abort', () => SchedulerJobGroupAbort.save({}, { id: 12 })],
  [
    'POST jobsApiUrl/api/v1/InitialConnection/5?DesiredAccountNumber=12',
    () => InitialConnectionResource.create({ panel_id: 5, acct_num: '12', remote_key: null }),
  ],
  [
    'GET jobsApiUrl/api/v1/SchedulerJobReports/Dealers/3/users/9',
    () => CustomReportsAPI.getAllReportsForUser({ dealer_id: 3, user_id: 9 }),
  ],
  [
    'PUT jobsApiUrl/api/v1/pod/DealerCharges/17',
    () =>
      OnDemandTierAPI.updateOnDemandPricingTier({ Id: 17, DealerId: 3, Tier: 1, Rate: 2, Enabled: true }, { id: 17 }),
  ],
  ['GET jobsApiUrl/api/v1/pod/PanelOD/panel/5', () => PanelOD.get({ id: 5 })],
  [
    'POST jobsApiUrl/api/v1/PanelProgArchive/Panels/8/Backups/44/SetProtection?protect=false',
    () => PanelProgArchiveJobsApi.setProtection({}, { panelId: 8, conceptId: 44, protect: false }),
  ],
  [
    'GET dealerApiUrl/api/v1/client_events/panels/5/initial_connection',
    () => ClientEventsAPI.getInitialConnectionSucceeded({ dataId: 5 }),
  ],
  [
    'POST dealerApiUrl/api/v1/dealers/7/CustomerEngagementEmails%2Fcount',
    () => CustomerEngagementAPI.requestCount({ EmailCampaignType: 2 }, { dealer_id: 7 }),
  ],
  [
    'GET reportsApiUrl/api/v1/dealers()/customers?$expand=a($select%3Db;$top%3D1)',
    () => DealerODataAPI.getCustomers({ $expand: 'a($select=b;$top=1)' }),
  ],
  ['GET dealerInvUrl/api/v1/autopay/dealer_codes/70741', () => PaymentsAPI.getAutoPayment({ dealerCode: 70741 })],
])('%s', async (expected, call) => {
  // A reply without a body is accepted by actions for records and for lists alike, so one reply
  // serves the whole table.
  answer = () => new Response(null, { status: 204 });
  await call();
  expect(address()).toBe(expected);
});

test('a record travels without the marks of the screen; "nothing" is an empty text', async () => {
  // The two leading dollar signs mark what belongs to the screen: `$$open` must be missing from
  // the JSON while `name` stays.
  const customer = { name: 'A', $$open: true };
  await CustomersV2API.update({ customer }, { customer_id: 1 });
  expect(await sent.text()).toBe('{"customer":{"name":"A"}}');
  await PanelV2API.sendAppFeatures({ panel_id: 5 });
  expect(await sent.text()).toBe('');
});

// The caller gets a record in each case: an array is wrapped in `array_data`, and blank text
// becomes an empty record where parsing it as JSON would throw.
test.each([
  ['[{"zone":1}]', { array_data: [{ zone: 1 }] }],
  ['{"zone":1}', { zone: 1 }],
  [' ', {}],
])('programming that arrives as %s', async (text, items) => {
  answer = () => new Response(text);
  expect(await PanelV2API.index({ panel_id: 5, concept: 'zones' })).toEqual(items);
});

test.each<[string, boolean, () => Promise<unknown>]>([
  ['a call that reads', false, () => CustomersV2API.show({ customer_id: 2001 })],
  ['one that only asks', false, () => PanelV2API.refresh({ panel_id: 5001, concept: 'zones' })],
  ['one that changes something', true, () => PanelV2API.disconnect({ panel_id: 5001 })],
])('closing the page asks whether to cut off a call: %s', async (_, isAsked, call) => {
  // Not awaited yet, since the question is only asked while the call is under way. `dispatchEvent`
  // returns false if a listener prevented the default, which is how a page has the browser ask.
  // Once the call has ended, even the one that changes something must no longer hold up the
  // closing.
  const calling = call();
  expect(dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(!isAsked);
  await calling;
  expect(dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true);
});

test('a deletion that lost its id is not sent: it would mean the whole list', async () => {
  // If a request did leave, it would fail with the message "sent", which does not match the
  // expected one. So the refusal is proved to come before the network.
  transport.send = () => Promise.reject(new Error('sent'));
  await expect(CustomersV2API.destroy({ customer_id: undefined })).rejects.toThrow('without its customer_id');
  await expect(PanelV2API.destroy({ panel_id: 5, concept: 'zones', item_id: '' })).rejects.toThrow(
    'without its item_id',
  );
  // @ts-expect-error A misspelt parameter does not compile.
  const misspelt = ModemScheduledUpgradesAPI.deleteScheduledUpgradeForDealer({ dealer_id: 741, upgrade: 3 });
  // The compiler's objection is suppressed above, which shows that the check at run time works by
  // itself: `upgrade` does not fill `id`.
  await expect(misspelt).rejects.toThrow('without its id');
});

test('what is gone is deleted, also for a colleague; only who needs the job hears that there is none', async () => {
  answer = () => Response.json({ error: 'This was not found.' }, { status: 404 });
  // The result is spread into a plain object before it is compared, because it throws when a field
  // that it lacks is read, as `job` does below.
  expect({ ...(await CustomersV2API.destroy({ customer_id: 1 })) }).toEqual({});
  const deleting = ZWaveAPI.delete({ panel_id: 5, device_id: 9 });
  // The deletion itself succeeds. The 404 is kept and only comes out when the caller reaches for
  // the job.
  await expect(deleting.then(({ job }) => job)).rejects.toMatchObject({ status: 404 });
  await expect(CustomersV2API.show({ customer_id: 1 })).rejects.toMatchObject({ status: 404 });
  const reading = PanelV2API.index({ panel_id: 5, concept: 'zone_informations' }); // reads its answers as text
  await expect(reading).rejects.toMatchObject({ data: { error: 'This was not found.' } });
});

// The number counts all attempts: 2 is the first one and a single repeat. After a lost answer it
// is unknown whether the cloud has acted, so only an order that may run twice is repeated.
test.each<[string, number, () => Promise<unknown>]>([
  ['a deletion is sent once more', 2, () => CustomersV2API.destroy({ customer_id: 1 })],
  ['the removal of a Z-Wave device is not: it would remove another one', 1, () => ZWaveAPI.delete({ panel_id: 5 })],
  ['an order to restore the user codes is, too', 2, () => PanelV2API.restore({ panel_id: 5, concept: 'user_codes' })],
  ['a save is not', 1, () => CustomersV2API.update({ customer: {} }, { customer_id: 1 })],
])('after a lost answer %s', async (_, calls, write) => {
  // `fetch` rejects with a TypeError if the connection fails. There is no HTTP status then, so the
  // failure carries -1.
  const lost = vi.fn<typeof transport.send>(() => Promise.reject(new TypeError('Failed to fetch')));
  transport.send = lost;
  await expect(write()).rejects.toMatchObject({ status: -1 });
  expect(lost).toHaveBeenCalledTimes(calls);
});

test('a web page is no answer; an empty one is none only for who needs something of it', async () => {
  // The status is 200, so only the content gives the page away. The save must not count as done.
  answer = () => new Response('<!DOCTYPE html><h1>We will be back soon</h1>');
  await expect(CustomersV2API.update({ customer: {} }, { customer_id: 1 })).rejects.toMatchObject({ status: -1 });
  answer = () => new Response('');
  const done = await CustomersV2API.update({ customer: {} }, { customer_id: 1 });
  expect({ ...done }).toEqual({});
  // Reading the field throws, not the call. A caller who ignores what a save returns notices
  // nothing of the empty answer.
  expect(() => done.customer).toThrow(HttpFailure);
});

test('a list where a record belongs is an error of its own, and logged; no answer is status -1', async () => {
  // Mutes the expected message and counts it, and is restored before the second half.
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  answer = () => Response.json([]);
  await expect(CustomersV2API.show({ customer_id: 1 })).rejects.toThrow('expected a record');
  expect(logged).toHaveBeenCalledOnce();
  logged.mockRestore();
  answer = () => new Promise(() => {});
  // Never answers and ends only when the signal is aborted, as `fetch` would. The clock is real
  // here; the call's own limit of 250 ms keeps the test short.
  transport.send = (request) =>
    new Promise((_, fail) => request.signal.addEventListener('abort', () => fail(request.signal.reason)));
  await expect(PulseApi.getServerStatus()).rejects.toMatchObject({ status: -1 });
});

test('a failure holds what the cloud said, and nothing of the request', async () => {
  transport.auth_token = 'T0P';
  answer = () => Response.json({ errors: { name: ['is missing'] } }, { status: 422, statusText: 'Unprocessable' });
  // Turns the failure into a value that can be examined. A save that is accepted becomes a
  // rejection, so the test cannot pass by accident.
  const failure: HttpFailure = await CustomersV2API.update({ customer: {} }, { customer_id: 1 }).then(
    () => Promise.reject(new Error('accepted')),
    (e: HttpFailure) => e,
  );
  expect(failure).toMatchObject({ status: 422, data: { errors: { name: ['is missing'] } } });
  // The token travels in the address, so a failure that kept the request would carry it into logs.
  // The JSON, the message and the stack are searched together.
  expect(JSON.stringify(failure) + failure.message + failure.stack).not.toContain('T0P');
});

// Among the rows without the token, one address brings its own and must keep it. The last two only
// resemble a known service: one has its address in the query, the other begins with it but goes on
// to another host. Looking for the base anywhere in the address, or without its closing slash,
// would send the token to strangers.
test.each<[boolean, () => Promise<unknown>]>([
  [true, () => CustomersV2API.show({ customer_id: 1 })],
  [true, () => DealerODataAPI.getCustomers({ dealer_id: 7, $skip: 10 })],
  [true, () => send({ url: `${PROPS.dealerApiUrl}/api/v1/x` })],
  [false, () => send({ url: `${PROPS.reportsApiUrl}/api/v1/dealers(7)/customers?auth_token=OWN&$skip=10` })],
  [false, () => JobsAPIV2.show({ job_number: 1 })],
  [false, () => AboutMeV2API.get()],
  [false, () => send({ url: `https://elsewhere.example/?next=${PROPS.dealerApiUrl}/x` })],
  [false, () => send({ url: `${PROPS.dealerApiUrl}.elsewhere.example/x` })],
])('the session token goes where it is expected and nowhere else (%s)', async (expected, call) => {
  transport.auth_token = 'T0P';
  await call();
  expect(sent.url.includes('auth_token=T0P')).toBe(expected);
});

test.each([
  ['the same person', () => {}, expect.objectContaining({ status: 500 })],
  ['another person', forgetUser, 'STALE_STATE_CALL'],
])('who hears of a save that fails after a new sign-in: %s', async (_, signIn, end) => {
  transport.auth_token = 'OLD';
  // The session changes after the request has left and before its failure arrives. For the same
  // person the 500 still reaches the caller; after `forgetUser` the call rejects with a bare
  // string in place of an HttpFailure, so code that handles failures has to expect both.
  answer = () => {
    transport.auth_token = 'NEW';
    signIn();
    return Response.json({}, { status: 500 });
  };
  await expect(CustomersV2API.update({ customer: {} }, { customer_id: 1 })).rejects.toEqual(end);
});

test('signing in sends the kind of access in its header', async () => {
  answer = () => Response.json([]);
  await AuthenticationAPI.authenticate({ user: { email: 'a@b.c', password: 'x' } });
  // The value comes from the configuration; the caller passes only the email and the password.
  expect(sent.headers.get('Accessible-Type')).toBe(PROPS.authAccessTypeKey);
});

const picture = new Blob(['...']);
// The limit depends on the kind of call: half a minute for a read, one for a write, two for a
// report, although that is a GET too, and five for files in both directions. A `timeout` in the
// call itself takes precedence over these.
test.each<[string, number, Parameters<typeof send>[0]]>([
  ['a read', MINUTE / 2, { url: `${PROPS.apiUrl}/v2/panels/5` }],
  ['a write', MINUTE, { method: 'PUT', url: `${PROPS.apiUrl}/v2/panels/5`, body: {} }],
  ['a report', 2 * MINUTE, { url: `${PROPS.reportsApiUrl}/api/v1/dealers(1)/customers` }],
  ['an upload', 5 * MINUTE, { method: 'POST', url: `${PROPS.imageApiUrl}/api/v1/ControlSystems/5`, body: picture }],
  ['a download', 5 * MINUTE, { url: `${PROPS.dealerApiUrl}/api/v1/files/5`, as: 'blob' }],
  ['a call with a limit of its own', 250, { url: PROPS.pulseApiUrl, timeout: 250 }],
])('%s ends after %i ms without an answer', async (_, limit, call) => {
  vi.useFakeTimers();
  // The fake clock does not move the platform's own `AbortSignal.timeout`, so it is rebuilt on
  // `setTimeout`, which the fake clock controls.
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((after) => {
    const timer = new AbortController();
    setTimeout(() => timer.abort(), after);
    return timer.signal;
  });
  transport.send = ({ signal }) => new Promise((_done, fail) => signal.addEventListener('abort', fail));
  try {
    const ended = vi.fn<(failure: unknown) => void>();
    // Not awaited, as it only ends once the clock is moved below. The handler is attached at once,
    // so that the rejection never counts as unhandled.
    void send(call).catch(ended);
    // Both sides of the limit are checked: with 250 ms, nothing may have happened at 249, and the
    // failure must be there at 250.
    await vi.advanceTimersByTimeAsync(limit - 1);
    expect(ended).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(ended).toHaveBeenCalledWith(expect.objectContaining({ status: -1 }));
  } finally {
    // Done even if an expectation fails; otherwise the fake clock and the replaced timeout would
    // leak into the next row.
    vi.useRealTimers();
    vi.restoreAllMocks();
  }
});
