/*
 * Runs the connection workflow with its real phone dialogs against a test cloud, which answers
 * whatever goes through `transport.send`. A test starts an operation without awaiting it, clicks
 * through the dialogs with `press`, moves the cloud's clock with `pass`, and only then looks at
 * the result. Cloud, session and the three panel records are set up anew before each test, and
 * services and local storage are emptied after it.
 */
import { wait } from '@/common/lib/wait';
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import type { ControlSystem } from '@/common/api/systems';
import { appProperties } from '@/common/config/app-properties';
import { PROPS } from '@/common/config/props';
import { pressBack } from '@/common/device/back-button';
import { resetServices } from '@/common/lib/service';
import { panelServices, panelEntryOf, providePanelServices } from '@/common/programming/panel-services';
import { inOrder } from '@/common/programming/sending/turns';
import { noteChange } from '@/common/router/current';
import { mount } from '@vue/test-utils';
import { Dialog, Notify, Quasar } from 'quasar';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { reactive } from 'vue';
// Compiled before a test waits for them.
import './confirm.phone.vue';
import './progress.phone.vue';
import { ChangeConnectionInfoService } from './change-connection-info-service';
import { InitialConnectionService } from './initial-connection-service';
import { useProgress } from './use-progress';

const NEW = 5014;
const FAILING = 5019;
const OFFLINE = 5005;
/**
 * A sender must already hold the turn for the whole panel, or `connectFirst` rejects with
 * `wasReplaced`. Reads take their turn themselves, in `connectToRead`.
 */
const ensureConnectionReady: typeof panelServices.ensureConnectionReady = (id, options) => {
  const ask = () => panelServices.ensureConnectionReady(id, options);
  return options?.hasTurn ? inOrder(id, undefined, ask) : ask();
};

/**
 * Method and path of each request through `transport`: one to `/cloud/x` is kept as `GET x`.
 */
let calls: string[] = [];
let page: ReturnType<typeof mount>;
let turn: ReturnType<typeof testCloud>['turn'];
let load: (id: Id) => Promise<void>;
let colleague: Awaited<ReturnType<ReturnType<typeof testCloud>['as']>>;
const systems: Record<Id, ControlSystem> = {};
providePanelServices({
  systemOf: (id) => systems[id],
  // `load` puts a new record in place of the old one, so `online` must be set after it or it would
  // be lost.
  async bringOnline(id) {
    await load(id);
    panelEntryOf(id)!.online = true;
  },
  ensureConnectionReady: InitialConnectionService.ensureConnectionReady,
  // `lookAgain` relies on this to see a serial number that changed while the question was open.
  systemChanged: (id) => load(id),
});

beforeEach(async () => {
  const cloud = testCloud();
  turn = cloud.turn;
  // Starts from the real time again, or the seconds passed in earlier tests would add up. The
  // variable is declared further down, which works because hooks run after the whole module.
  now = Date.now();
  calls = [];
  transport.send = (request) => {
    calls.push(`${request.method} ${new URL(request.url).pathname.replace('/cloud/', '')}`);
    return cloud.fetch(request);
  };
  const tess = await cloud.as('tech@example.com');
  colleague = await cloud.as('admin@example.com');
  transport.auth_token = tess.user.authentication_token;
  load = async (id) => {
    systems[id] = reactive((await tess('GET', `apiUrl/v2/control_systems/${id}`)).data.control_system);
  };
  await Promise.all([NEW, FAILING, OFFLINE].map(load));
  appProperties.type = 'fieldkit';
  // `watchJob` waits this many milliseconds between two reads, so a change in the cloud shows
  // almost at once.
  Object.assign(PROPS, { initialConnectionWatcherInterval: 5 });
  // The component is empty: it only installs Quasar, whose dialogs and messages are then looked up
  // in the whole document.
  page = mount({ render: () => null }, { global: { plugins: [[Quasar, { plugins: { Dialog, Notify } }] as never] } });
});
afterEach(() => {
  page.unmount();
  resetServices();
  localStorage.clear();
});

const dialogs = () => [...document.querySelectorAll<HTMLElement>('.q-dialog')];
const text = () =>
  dialogs()
    .map(({ textContent }) => textContent)
    .join();
const toasts = () => [...document.querySelectorAll('.q-notification')].map(({ textContent }) => textContent);
/**
 * Skips disabled buttons, so `press` waits until a button can really be used, like "Close" at the
 * end of a job.
 */
const button = (label: string) =>
  [...document.querySelectorAll<HTMLButtonElement>('.q-dialog button:not([disabled])')].find(
    ({ textContent }) => textContent === label,
  );
/**
 * The cloud's time in milliseconds. It adds up over a test: `pass(7)`, `pass(3)` and `pass(10)`
 * make 20 seconds.
 */
let now = Date.now();
/** Lets a number of seconds pass in the cloud. */
const pass = (seconds: number) => turn('clock', { now: String((now += seconds * 1000)) });
async function press(label: string): Promise<void> {
  await expect.poll(() => button(label)).toBeDefined();
  button(label)!.click();
}

test('two operations on a new panel ask one question, and a no ends both without an error', async () => {
  // The number and the string mean the same panel. The second read noted the last refusal before
  // it queued, finds a newer one at its turn, and gives up without asking.
  const both = Promise.allSettled([ensureConnectionReady(NEW), ensureConnectionReady(String(NEW))]);
  await expect.poll(text).toContain('Perform Initial Connection?');
  expect(dialogs()).toHaveLength(1);
  await press('Cancel');
  const declined = { status: 'rejected', reason: 'USER_CANCELLED' };
  expect(await both).toEqual([declined, declined]);
});

describe('while a user is asked', () => {
  const begin = () => colleague('POST', `jobsApiUrl/api/v1/InitialConnection/${NEW}`);
  // After 20 seconds the job has succeeded, so the yes comes to a panel that is already connected.
  const connect = () => begin().then(() => pass(20));
  const panels_attributes = [{ id: NEW, serial_number: '00A0CAFE' }];
  const replace = () =>
    colleague('PUT', `apiUrl/v2/customers/2002/control_systems/${NEW}`, { control_system: { panels_attributes } });
  // Makes the reading of events fail, with which `lookAgain` checks whether the panel was
  // connected meanwhile.
  const fail = () => turn('calls', { path: 'client_events', status: 503 });
  async function seeTheirs(): Promise<void> {
    await expect.poll(text).toContain('Preparing...');
    await pass(20);
    await press('Close');
  }

  // Each row: what happens while the question is open, what follows the yes, whether something is
  // to be sent, and the expected end.
  test.each([
    ['a colleague connects the panel: it can be read', connect, undefined, false, 'ready'],
    ['a colleague connects the panel: nothing is sent', connect, undefined, true, /was connected meanwhile/],
    ['a colleague begins to connect it: it can be read after that', begin, seeTheirs, false, 'ready'],
    ['a colleague begins to connect it: nothing is sent', begin, seeTheirs, true, /may still be programming/],
    ['a colleague replaces it: it is not connected', replace, undefined, false, /Its serial number is now 00A0CAFE/],
    ['the cloud falls silent: it is not connected', fail, undefined, false, /503/],
  ])('%s', async (_, happens, goOn, hasTurn, end) => {
    // Turns a rejection into its text, so that one `toMatch` covers both outcomes.
    const asked = ensureConnectionReady(NEW, { hasTurn }).then(() => 'ready', String);
    await expect.poll(text).toContain('Perform Initial Connection?');
    // Forgets what led to the question. The last check then proves that the yes itself created no
    // second job.
    calls = [];
    await happens();
    await press('Yes');
    await goOn?.();
    expect(await asked).toMatch(end);
    expect(calls.filter((call) => call.startsWith('POST'))).toEqual([]);
  });
});

const leave = () => noteChange({ next: 'elsewhere', nextParams: {}, current: '', currentParams: {}, extra: {} });

test('what a screen asked closes with it', async () => {
  const asked = ensureConnectionReady(NEW);
  await expect.poll(text).toContain('Perform Initial Connection?');
  leave();
  await expect(asked).rejects.toBe('USER_CANCELLED');
  await expect.poll(dialogs).toHaveLength(0);
});

// At 10 seconds the job still runs and can only be left; the later `pass(10)` brings it to its end
// at 20.
test.each([
  ['Leave', 10],
  ['Close', 20],
])(
  'who sends something to a new panel is asked on the next screens, and it goes on after "%s"',
  async (answer, after) => {
    const read = ensureConnectionReady(NEW);
    const sent = ensureConnectionReady(NEW, { hasTurn: true });
    // Both operations have only just begun. From here on, their wish lives only because `sentTo`
    // names the panel, which overrides the change of screen.
    leave();
    await expect.poll(text).toContain('Perform Initial Connection?');
    leave();
    await press('Yes');
    await expect.poll(text).toContain('Preparing...');
    await pass(after);
    await press(answer);
    await pass(10);
    expect(await Promise.all([read, sent])).toEqual(['was connected', 'was connected']);
  },
);

test.each([
  ['before the question', 'client_events', async () => {}],
  ['after a yes', `InitialConnection/${NEW}`, () => press('Yes')],
])('nothing opens after the end of the session: %s', async (_, path, answer) => {
  const { send } = transport;
  transport.send = async (request) => {
    const response = await send(request);
    // `client_events` must match a request that is no POST, and `InitialConnection/5014` only the
    // POST that creates the job.
    if (request.url.includes(path) && (request.method === 'POST') === path.startsWith('Initial')) {
      // The session ends after the cloud has answered but before the workflow sees it. In the
      // second case the job exists, yet `follow` stops before it notes it.
      transport.auth_token = undefined;
      leave();
    }
    return response;
  };
  const asked = ensureConnectionReady(NEW, { hasTurn: true }).catch(() => 'ended');
  await answer();
  expect(await asked).toBe('ended');
  await expect.poll(dialogs).toHaveLength(0);
  expect(InitialConnectionService.jobOf(NEW)).toBeUndefined();
});

test('a connection that was cancelled counts as cancelled, even if the answer to that got lost', async () => {
  const asked = ensureConnectionReady(NEW);
  // The rejection may come before the last line awaits it, and would then count as unhandled.
  asked.catch(() => {});
  await press('Yes');
  await expect.poll(text).toContain('Preparing...');
  // The cloud carries out the cancellation, but its answer gets lost, so `cancel` has to read the
  // end from the job's status.
  await turn('calls', { path: 'Cancel', status: 0, done: true });
  const { kind, jobOf } = InitialConnectionService;
  // Works on the same job object as the open dialog, which therefore shows the new status too.
  await useProgress({ kind, job: jobOf(NEW)! }).cancel();
  await expect.poll(text).toContain('Connection Attempt was Cancelled');
  await press('Close');
  await expect(asked).rejects.toBe('USER_CANCELLED');
});

test('after a yes the second strategy connects, both go on, and the next one asks nothing', async () => {
  const both = Promise.all([ensureConnectionReady(NEW), ensureConnectionReady(NEW)]);
  await press('Yes');
  await expect.poll(text).toContain('Preparing...');
  await pass(7);
  await expect.poll(text).toContain('Failed to connect via Snapwire');
  await pass(3);
  await expect.poll(text).toContain('Sending Desired Values');
  await pass(10);
  await expect.poll(text).toContain('Connection Succeeded');
  await press('Close');
  expect(await both).toEqual(['was connected', 'was connected']);
  calls = [];
  // The panel is known as connected and online by now, so not even a read goes to the cloud.
  expect(await ensureConnectionReady(NEW)).toBe('was ready');
  expect(calls).toEqual([]);
});

test('who leaves a connection can come back to it, and hears once that it has succeeded', async () => {
  const left = ensureConnectionReady(NEW);
  await press('Yes');
  await expect.poll(text).toContain('Preparing...');
  pressBack();
  await expect(left).rejects.toBe('USER_CANCELLED');

  // Finds the running job, so no question comes. It notes a new job object for the panel, which
  // silences the first watcher: that is why only one message appears.
  const followed = ensureConnectionReady(NEW);
  await pass(10);
  await press('Leave');
  await expect(followed).rejects.toBe('USER_CANCELLED');
  expect(toasts()).toEqual([]);

  await pass(10);
  await expect.poll(toasts).toEqual([expect.stringContaining("O'Neil Garage: The panel is connected")]);
  // Enough for several more rounds of 5 ms, in which a second message would show up.
  await wait(50);
  expect(toasts()).toHaveLength(1);
  expect(await ensureConnectionReady(NEW)).toBe('was ready');
});

test('who connects and sends on one device is never told of others, even if the connection ends just then', async () => {
  const left = ensureConnectionReady(NEW);
  await press('Yes');
  await expect.poll(text).toContain('Preparing...');
  pressBack();
  await expect(left).rejects.toBe('USER_CANCELLED');

  const { send } = transport;
  transport.send = async (request) => {
    const answer = await send(request);
    // Holds back the news of a running job until the first watcher has read its success and
    // dropped the mark of an own job. `note` must then learn from the last job with the same
    // number that it is ours, or the sending would reject as connected by others.
    if (request.url.includes('Incomplete')) {
      await pass(20);
      while (!InitialConnectionService.didJobSucceed(NEW)) await wait(5);
    }
    return answer;
  };
  const sending = ensureConnectionReady(NEW, { hasTurn: true });
  await press('Close');
  expect(await sending).toBe('was connected');
});

test('who leaves a connection hears that it has failed, and finds back', async () => {
  const left = ensureConnectionReady(FAILING);
  await press('Yes');
  await expect.poll(text).toContain('Preparing...');
  pressBack();
  await expect(left).rejects.toBe('USER_CANCELLED');
  await pass(20);
  await expect.poll(toasts).toContainEqual(expect.stringMatching(/could not be connected.*Show/));
});

test('a connection whose order got no answer is followed all the same', async () => {
  // The job is created although the answer is a 502. `begin` then finds its number by asking for
  // the running job.
  await turn('calls', { path: `InitialConnection/${NEW}`, method: 'POST', status: 502, done: true });
  const connecting = ensureConnectionReady(NEW);
  await press('Yes');
  await expect.poll(text).toContain('Preparing...');
  await pass(20);
  await press('Close');
  expect(await connecting).toBe('was connected');
});

test('a panel that can not be reached ends with a failure and a way out', async () => {
  // With this factor the job reaches its end without any `pass`.
  await turn('speed', { factor: 0 });
  const failing = ensureConnectionReady(FAILING);
  await press('Yes');
  await expect.poll(text).toContain('Connection Error. Please Try Again');
  await press('Close');
  await expect(failing).rejects.toThrow('could not be connected');
});

test('a new account number reaches an offline panel, though its record is loaded anew on the way', async () => {
  await turn('speed', { factor: 0 });
  // A copy, so the wanted number is not lost when `load` replaces the record.
  const wanted = { ...panelEntryOf(OFFLINE)!, account_number: 777 };
  const changing = ChangeConnectionInfoService.changeConnectionInfo(OFFLINE, wanted);
  await expect.poll(text).toContain('Change Connection Info?');
  await press('Yes');
  await press('Close');
  await changing;
  // Reads the record from the cloud once more, so the check does not rest on a value that was only
  // set locally.
  await load(OFFLINE);
  expect(String(panelEntryOf(OFFLINE)!.account_number)).toBe('777');
});

test('a change of account that a reload of the page has cut off is followed to its end', async () => {
  const wanted = { ...panelEntryOf(OFFLINE)!, account_number: 777 };
  ChangeConnectionInfoService.changeConnectionInfo(OFFLINE, wanted).catch(() => {});
  await press('Yes');
  await expect.poll(text).toContain('Preparing...');
  // Acts as the reload: the noted jobs are gone, but the running one was also written to the tab's
  // store, from which `takeUp` gets its number and account.
  resetServices();
  expect(ChangeConnectionInfoService.isAtWork(OFFLINE)).toBe(false);

  ChangeConnectionInfoService.takeUp(OFFLINE);
  expect(ChangeConnectionInfoService.isAtWork(OFFLINE)).toBe(true);
  await pass(20);
  // `takeUp` opens no dialog, so the end is told by a message.
  await expect.poll(toasts).toContainEqual(expect.stringMatching(/Kitchen: The account number is now \d+-777/));
});
