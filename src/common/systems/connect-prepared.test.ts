/*
 * Plays through the first connection of a panel whose programming was prepared in the cloud, and
 * of a board that replaces an old one, up to what the user is told and offered when something is
 * cut off. The tests start an operation without awaiting it, press the buttons of the dialogs that
 * it opens, and only then await its end. Results are compared between two places: what the cloud's
 * API has saved and what the panel itself holds in its memory. Alerts, unsent panels and the
 * browser's storage are shared state.
 */
import { InitialConnectionResource } from '@/common/api/connections';
import { PROPS } from '@/common/config/props';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { ownJobs } from '@/common/connections/own-jobs';
import { transport } from '@/common/api/http';
import { copy } from '@/common/lib/model';
import { resetServices } from '@/common/lib/service';
import { wait } from '@/common/lib/wait';
import { noteChange, useRouter } from '@/common/router/current';
import { panelEntryOf, panelServices } from '@/common/programming/panel-services';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import type { Panel } from '@/common/programming/panel';
import { openPanel, programmingCloud } from '@/common/programming/testing';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { mount } from '@vue/test-utils';
import { Dialog, Quasar } from 'quasar';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { ControlSystemNotesService } from './control-system-notes-service';
import { PanelProgArchiveService } from './panel-prog-archive-service';
import { tellUnsent } from './tell-unsent';
import { openSystem } from './testing';
import { askToDrop } from './send-again';
import { unsentPanels } from './unsent-panels';
// Compiled before a test waits for them.
import '../connections/confirm.phone.vue';
import '../connections/progress.phone.vue';
import { sendKept } from './connect-prepared';

/**
 * Set back to a new, never connected panel before each test.
 */
const PREPARED = 5018;
const CONCEPTS = ['zone_informations', 'user_codes', 'area_informations'];
let cloud: Awaited<ReturnType<typeof programmingCloud>>;
let page: ReturnType<typeof mount>;

beforeEach(async () => {
  // An empty page is enough: it installs Quasar with its Dialog plugin, without which no dialog
  // would appear in the document to be pressed.
  page = mount({ render: () => null }, { global: { plugins: [[Quasar, { plugins: { Dialog } }] as never] } });
  cloud = await programmingCloud();
  // Makes the watcher of a running connection look again at once, so that the tests need not wait
  // for its usual interval.
  Object.assign(PROPS, { initialConnectionWatcherInterval: 1 });
  await cloud.turn('panel', { id: PREPARED, state: 'new' });
  await openSystem(PREPARED, 2006);
});
afterEach(() => {
  page.unmount();
  // What one test leaves in the browser's storage would otherwise be found by the next.
  localStorage.clear();
});

interface Held {
  readonly concept: string;
  readonly fields: { readonly name?: string; readonly code?: string };
}
/**
 * Reads what the panel itself holds, from the test cloud's console. The API could show prepared
 * data that never reached the panel.
 */
async function memory(panel: number): Promise<readonly Held[]> {
  return (await cloud.fetch(new Request(`http://cloud/cloud/console/memory?panel=${panel}`))).json();
}
const countOf = async (concept: string) => (await memory(PREPARED)).filter((item) => item.concept === concept).length;
/**
 * Waits until a dialog shows a button with exactly this label, then clicks it. The operation that
 * opens the dialog must therefore be running already and must not have been awaited, or the test
 * would never get here.
 */
async function press(label: string): Promise<void> {
  const buttons = () => [...document.querySelectorAll<HTMLButtonElement>('.q-dialog button')];
  const find = () => buttons().findLast(({ textContent }) => textContent === label); // earlier ones may be fading out
  await expect.poll(find).toBeDefined();
  find()!.click();
}

/**
 * The counterpart of countOf: the number of items that the API has, whether or not the panel got
 * them.
 */
const saved = async (concept: string) => (await cloud.me('GET', `apiUrl/v2/panels/${PREPARED}/${concept}`)).data.length;

test('whoever connects a prepared panel first gives it all that was prepared; what fails is offered again', async () => {
  const counts = await Promise.all(CONCEPTS.map(saved));
  // Lets one sending of user codes fail in the middle, after the connection itself has worked.
  await cloud.turn('calls', { method: 'POST', path: 'user_codes', status: 500 });
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: PREPARED });
  await press('Yes');
  await expect(refreshing).rejects.toBe('STALE_STATE_CALL'); // a message tells why
  await press('Close');
  expect(unsentPanels().all()).toEqual([PREPARED]); // until it has everything
  // The action is started but not awaited, as it first asks and waits for the button below.
  const again = alerts.find(({ action }) => action)!.action!.run();
  await press('Send Again');
  await again;
  expect(unsentPanels().all()).toEqual([]);
  expect(await Promise.all(CONCEPTS.map(countOf))).toEqual(counts);
  // Equal counts would also hold if both sides were empty, so no list may have been 0 from the
  // start.
  expect(counts).not.toContain(0);
  const users = (await memory(PREPARED)).filter(({ concept }) => concept === 'user_codes');
  // Checks the codes in their order too, as a repeated sending could double or mix up users
  // without changing other lists.
  expect(users.map(({ fields }) => fields.code)).toEqual(['1001', '1002', '1003', '1004']);
});

test('what has not reached a panel is offered again as long as it can be neither sent nor discarded', async () => {
  // Looks for the latest offer on each call, so that polling notices when a new alert takes the
  // place of an old one.
  const offer = () => alerts.findLast(({ action }) => action?.label === 'Send Again')!;
  await cloud.turn('calls', { method: 'POST', path: 'user_codes', status: 500 });
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: PREPARED });
  await press('Yes');
  await expect(refreshing).rejects.toBe('STALE_STATE_CALL');
  await press('Close');
  // From here on the user codes can not be refreshed, which blocks both sending them and
  // discarding them.
  await cloud.turn('calls', { path: 'user_codes/refresh', status: 503, times: 9 });
  const first = offer();
  // Calls what the alert does when the user closes it, which leads to the question whether to
  // discard.
  first.closed!();
  await press('Discard');
  // Compares by identity: the new offer may read the same as the first but has to be another
  // alert.
  await expect.poll(offer).not.toBe(first);
  const second = offer();
  // Settled either way, because the user cancels this attempt and only the offer that follows
  // matters.
  const again = Promise.allSettled([second.action!.run()]);
  await press('Cancel');
  await press('Keep It');
  await again;
  await expect.poll(offer).not.toBe(second);
});

test('what a prepared panel still has from another customer is named, and can be kept as a note', async () => {
  const users = { 9: { name: 'FORMER TENANT', code: '4711' } };
  // The panel counts as new for the cloud although its memory still holds user 9 of somebody else.
  await cloud.turn('panel', { id: PREPARED, state: 'new', memory: { user_codes: users } });
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: PREPARED });
  await press('Yes');
  await press('Close');
  await refreshing;
  // The number 9 is shown with four digits, as 0009.
  const told = 'Delete what should not be there: User Code 0009 FORMER TENANT';
  const showing = alerts.find(({ text }) => text?.includes(told))!.action!.run();
  await press('Add to Tech Notes');
  await showing;
  const notes = await ControlSystemNotesService.getNotes(PREPARED);
  expect(notes.map(({ Body }) => Body).join()).toContain(told);
});

test('a new panel also gets what its user has prepared just before, though the cloud did not have it yet', async () => {
  await cloud.turn('panel', { id: PREPARED, state: 'pre-programmed' });
  // Puts a serial number into the record of the pre-programmed panel before it is opened.
  const control_system = { panels_attributes: [{ serial_number: '00A05018' }] };
  await cloud.me('PUT', `apiUrl/v2/customers/2006/control_systems/${PREPARED}`, { control_system });
  const panel = await openPanel(PREPARED, 2006);
  const [zone] = panel.zone_informations!;
  // A user that exists only on this screen so far; saveProgramming below has to take it to the
  // cloud first.
  Object.assign(await panel.newItem('user_codes', false, false), { name: 'OTTO', code: '5577' });
  const { send } = transport;
  transport.send = async (request) => {
    // Holds back each request that changes something by 50 ms, so that both edits are still on
    // their way when the connection begins. Reads are not delayed.
    if (request.method !== 'GET') await wait(50);
    return send(request);
  };
  // Deliberately not awaited: the refresh has to wait for these two by itself.
  const preparing = [panel.saveProgramming(), panel.deleteItem('zone_informations', zone)];
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: PREPARED });
  await press('Yes');
  await press('Close');
  await Promise.all([...preparing, refreshing]);
  const names = (await memory(PREPARED)).map(({ fields: { name } }) => name);
  // Both directions count: the added user arrives, and the zone deleted just before is not sent
  // along.
  expect([names.includes('OTTO'), names.includes(zone.name as string)]).toEqual([true, false]);
});

test.each([
  ['a read', () => PanelProgrammingService.refresh('zone_informations', { panel_id: PREPARED })],
  ['a change of another list', (panel: Panel) => panel.sendProgramming('zone_informations')],
])('what is changed while %s connects a new panel reaches it after all that was prepared', async (_, connecting) => {
  const panel = await openPanel(PREPARED, 2006);
  // Gives the second case, which sends the zones, a change to send.
  panel.zone_informations![0].name = 'LOBBY';
  const [first, second] = panel.user_codes!;
  // Kept now, as the name is needed after this user has been deleted.
  const { name } = first;
  const ends = [connecting(panel)];
  await press('Yes');
  // Comes after the consent, so these edits fall into the time in which the panel is being
  // connected.
  second.name = 'NINA';
  ends.push(panel.deleteItem('user_codes', first, false), panel.sendProgramming('user_codes'));
  await press('Close');
  await Promise.all(ends);
  const users = (await memory(PREPARED)).filter(({ concept }) => concept === 'user_codes');
  const names = users.map(({ fields }) => fields.name);
  // The deletion and the new name must come after the prepared data; in the other order the
  // prepared user would be back and the old name would stand.
  expect([names.includes(name as string), names.includes('NINA')]).toEqual([false, true]);
});

test('the edit that has led to a first connection goes along, though the session ends before its turn', async () => {
  const panel = await openPanel(PREPARED, 2006);
  Object.assign(panel.user_codes![0], { name: 'NINA', code: '5566' });
  Object.assign(await panel.newItem('user_codes', false, false), { name: 'OTTO', code: '5577' });
  const { send } = transport;
  let isCut = false;
  transport.send = (request) => {
    // Stays true once set: from the first PUT to the system options on, each request other than a
    // GET is answered with 503, as if the session had ended there.
    isCut ||= request.method === 'PUT' && request.url.includes('system_options');
    return isCut && request.method !== 'GET' ? Promise.resolve(new Response('', { status: 503 })) : send(request);
  };
  // Its failure is expected and is swallowed here; what counts is what can be sent afterwards.
  const sending = panel.sendProgramming('user_codes').catch(() => {});
  await press('Yes');
  await press('Close');
  await sending;
  // The network works again before the offer is taken up.
  transport.send = send;
  const again = alerts.find(({ action }) => action?.label === 'Send Again')!.action!.run();
  await press('Send Again');
  await again;
  const codes = (await memory(PREPARED)).filter(({ concept }) => concept === 'user_codes');
  const named = Object.fromEntries(codes.map(({ fields: { name, code } }) => [name, code]));
  // Covers a changed user and an added one, neither of which was saved before the connection was
  // asked for.
  expect(named).toMatchObject({ NINA: '5566', OTTO: '5577' });
});

test.each([
  ['opens its system', false],
  ['stays on the screen, if that is one of its system', true],
])('what the end of the session has cut off is sent after the next sign-in, which %s', async (_, isThere) => {
  const counts = await Promise.all(CONCEPTS.map(saved));
  // Taken before the logout, which happens inside a request below, so that the same user can sign
  // in again.
  const { email, auth_token, user, dealerInfo } = UserService;
  const { send } = transport;
  transport.send = (request) => {
    // Only the POST that adds user codes is caught; the rest of the traffic goes on as before.
    if (request.method !== 'POST' || !new URL(request.url).pathname.endsWith('/user_codes')) return send(request);
    UserService.logout();
    return Promise.resolve(new Response('', { status: 401 }));
  };
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: PREPARED }).catch(() => {});
  await press('Yes');
  await refreshing;
  transport.send = send;
  // Proves that the cut came before any user code reached the panel, so the later counts come from
  // the second sending.
  expect(await countOf('user_codes')).toBe(0);

  UserService.login(email!, auth_token!);
  UserService.setUser(user!);
  await UserService.setDealerInfo(dealerInfo!);
  // Takes the router's part: going to the system opens it here and reports success, and the calls
  // can be counted.
  const go = vi.fn<() => Promise<boolean>>(() => openSystem(PREPARED, 2006).then(() => true));
  useRouter({ current: { value: { params: {} } }, go });
  if (isThere) await openSystem(PREPARED, 2006);
  // Removes older alerts, so that the list checked below holds only what tellUnsent adds.
  alerts.length = 0;
  await tellUnsent();
  expect(alerts).toMatchObject([{ action: { label: 'Send Again' } }]);
  // Asks whether to drop what is unsent. Keeping it must leave the offer usable.
  const asking = askToDrop(PREPARED, 'Reception');
  await press('Keep It');
  await asking;
  const again = alerts[0].action!.run();
  await press('Send Again');
  await again;
  expect(await Promise.all(CONCEPTS.map(countOf))).toEqual(counts);
  // If the system is open already, nobody is sent elsewhere; otherwise there is exactly one move
  // to it.
  expect(go).toHaveBeenCalledTimes(isThere ? 0 : 1);
});

/** Somebody types the serial number of another panel into the record. */
async function typeSerial(id: number, customer: number, record: object = {}): Promise<void> {
  // The new serial number is what makes the panel count as replaced. Further fields of the record
  // can be changed along with it.
  const control_system = { ...record, panels_attributes: [{ serial_number: '00A0BEEF' }] };
  await cloud.me('PUT', `apiUrl/v2/customers/${customer}/control_systems/${id}`, { control_system });
  await openSystem(id, customer);
}
async function keepOwn(): Promise<void> {
  // Found by its role and label, as the choice is a radio button and not one that press could
  // find.
  const choice = () => document.querySelector<HTMLElement>('[role=radio][aria-label="What the new panel has"]');
  await expect.poll(choice).not.toBeNull();
  choice()!.click();
}
/** Somebody connects the panel by reading its zones. */
async function connect(id: number, choose = async () => {}): Promise<void> {
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: id });
  // Any choice in the dialog has to be made before Yes closes it.
  await choose();
  await press('Yes');
  await press('Close');
  await refreshing;
}
async function replace(id: number, customer: number, record: object = {}): Promise<void> {
  await typeSerial(id, customer, record);
  await connect(id);
}
/**
 * One field of each item in the panel's own memory, in the order in which the memory lists them.
 */
const held = async (id: number, concept: string, field: 'name' | 'code') =>
  (await memory(id)).filter((item) => item.concept === concept).map(({ fields }) => fields[field]);
/**
 * The codes 1001 to 1008, for users 1 to 8 of panel 5013.
 */
const OLD_CODES = [1, 2, 3, 4, 5, 6, 7, 8].map((user) => `100${user}`);

test.each([true, false])('a new panel gets all that the old one had (with backups: %s)', async (hasBackups) => {
  const zone_information = { name: 'WINE CELLAR' };
  // Changed through the API before the swap, so its arrival shows that later changes are carried
  // over too.
  await cloud.me('PUT', 'apiUrl/v2/panels/5013/zone_informations/009', { zone_information });
  if (!hasBackups) await PanelProgArchiveService.deleteBackups(5013);
  await replace(5013, 2002);
  expect(await held(5013, 'user_codes', 'code')).toEqual(OLD_CODES);
  expect(await held(5013, 'zone_informations', 'name')).toContain('WINE CELLAR');
});

test.each([
  ['in its backups', 5013, 2002, 'in the backups of this system on Tradewell, as it was on'],
  ['lost, where no backups are made any more', 5003, 2001, 'What the new one lacks has to be programmed again'],
])('a new panel can keep its own programming: that of the old one is %s', async (_, id, customer, text) => {
  await typeSerial(id, customer);
  await connect(id, keepOwn);
  // The names that the new board came with, and not those of the old one, must still be in its
  // memory.
  expect((await held(id, 'zone_informations', 'name'))[0]).toBe('ZONE 1');
  expect((await held(id, 'user_codes', 'name'))[0]).toBe('NEW USER 1');
  // The cloud has to follow the panel: after this choice it lists the new board's users as well.
  const { data } = await cloud.me('GET', `apiUrl/v2/panels/${id}/user_codes`);
  expect(data[0].user_code.name).toBe('NEW USER 1');
  expect(alerts.map((alert) => alert.text).join()).toContain(text);
});

test('a deletion that connects a new board deletes nobody else who has the number there', async () => {
  await typeSerial(5008, 2001);
  const panel = await openPanel(5008, 2001, ['user_codes']);
  // The third user on the screen belongs to the old board; the new one has somebody else under
  // that number.
  const deleting = panel.deleteItem('user_codes', panel.user_codes![2], false);
  // Without this handler the rejection could be reported as unhandled while the dialogs are still
  // being pressed. The expectation below still sees it, as it looks at the original promise.
  deleting.catch(() => {});
  await press('Yes');
  await press('Close');
  await expect(deleting).rejects.toThrow('Nothing was deleted');
  expect(await held(5008, 'user_codes', 'name')).toContain('NEW USER 3');
});

test('who still has the screens of a panel that was replaced learns it by the first refusal', async () => {
  const panel = await openPanel(5013, 2002, ['zone_informations']);
  const control_system = { panels_attributes: [{ serial_number: '00A0BEEF' }] };
  // Goes straight to the API, so the panel opened above knows nothing of the swap until its own
  // request is refused.
  await cloud.me('PUT', 'apiUrl/v2/customers/2002/control_systems/5013', { control_system });
  panel.zone_informations![0].name = 'CELLAR';
  await expect(panel.sendProgramming('zone_informations')).rejects.toThrow('first connection');
  await expect.poll(() => panelServices.hasBeenEstablished(5013)).toBe(false); // so the next send asks for it
});

test.each([
  ['is known', 5013, 2002, 'Enter them again: User Code 0001 UNA'],
  ['can not be known', 5007, 2001, 'Enter them again: User Code 0001 USER 1, '],
])(
  'users without a code of their own are named, if it %s that the panel was replaced',
  async (_, id, customer, text) => {
    await PanelProgArchiveService.deleteBackups(id);
    // With storing of user codes switched off and the backups deleted, the codes have no source
    // left, so the users can only be named.
    await replace(id, customer, { services_manager_attributes: { store_user_codes: false } });
    expect(alerts.map((alert) => alert.text).join()).toContain(text);
  },
);

test('key fobs are named whose users are not on the new panel, as they count as those of others there', async () => {
  await replace(5007, 2001);
  // Accepts the fob's number with or without a leading zero.
  expect(alerts.map((alert) => alert.text).join()).toMatch(/Choose whose they are: Key Fob 0?31 \(USER 1\)/);
});

test('what only the old panel itself could add is named, and not sent', async () => {
  await PanelProgArchiveService.deleteBackups(5011);
  await replace(5011, 2001);
  expect(alerts.map(({ type, text }) => `${type}: ${text}`)).toContainEqual(
    expect.stringMatching(/^warning: .*These can only be added at the panel: Zone 005 ZONE 5/),
  );
  // A zone that can not be sent is a warning; trying to send it anyway would show up as an error
  // here.
  expect(alerts.filter(({ type }) => type === 'error')).toEqual([]);
});

/** A connection that is still at its first step when a busy machine comes to look at it. */
const SLOWLY = { factor: 0.1 };

/** Begins something while a connection from before the last start goes on, and lets that end. */
async function connectMeanwhile(id: number, begin: () => Promise<unknown>, keepsOwn = false): Promise<void> {
  const { account_number, remote_key } = panelEntryOf(id)!;
  await cloud.turn('speed', SLOWLY);
  // Creates the connection directly, without the program's dialogs, so that it looks like one
  // begun before a restart.
  const { Id } = await InitialConnectionResource.create({ panel_id: id, acct_num: account_number, remote_key });
  // Notes the job as this user's own, together with the choice whether the panel keeps its
  // programming.
  ownJobs('initial connection').add(id, Id, keepsOwn);
  const begun = begin();
  // The operation must have found the job while it was still running; ending it sooner would test
  // another path.
  await expect.poll(() => document.body.textContent).toContain('Preparing...');
  await cloud.turn('speed', { factor: 0 });
  // Moves the cloud's clock ahead by 600,000 ms, ten minutes, so that the slowed job is over.
  await cloud.turn('clock', { now: String(Date.now() + 600_000) });
  await begun;
}

describe('whoever sends one zone to a new panel gives it all that the old one had', () => {
  const zones = async () => (await memory(5013)).filter(({ concept }) => concept === 'zone_informations').length;
  async function rename(): Promise<void> {
    const panel = await openPanel(5013, 2002, ['zone_informations']);
    panel.zone_informations![0].name = 'PORCH';
    // Sends the one zone by its number, so anything else that arrives on the panel comes from the
    // first connection.
    return panel.sendProgramming('zone_informations', false, false, panel.zone_informations![0].number);
  }

  test.each([
    ['has backups and stored codes', true, true],
    ['has backups, but no stored codes', true, false],
    ['has no backups', false, true],
  ])('if that %s', async (_, hasBackups, store_user_codes) => {
    // Counted before the serial number changes, while the old board's zones are still what the
    // memory shows.
    const before = await zones();
    if (!hasBackups) await PanelProgArchiveService.deleteBackups(5013);
    await typeSerial(5013, 2002, { services_manager_attributes: { store_user_codes } });
    const sending = rename();
    await press('Yes');
    await press('Close');
    await sending;
    expect(await zones()).toBe(before);
    // The edited zone keeps its new name and is not overwritten by the old programming that is
    // sent with it; its neighbour comes from the old board.
    expect((await held(5013, 'zone_informations', 'name')).slice(0, 2)).toEqual(['PORCH', 'KITCHEN DOOR']);
    const told = alerts.map(({ text }) => text).join();
    // Arrays are joined into text to compare them by value. The codes must match exactly when the
    // cloud was allowed to store them, and must not match otherwise.
    expect(String(await held(5013, 'user_codes', 'code')) === String(OLD_CODES)).toBe(store_user_codes);
    expect(told.includes('Enter them again: User Code 0001 UNA')).toBe(!store_user_codes);
    expect(told).toContain('can only be added at the panel');
    // With backups the message gives the time since when keypad changes are missing; without them
    // it must not claim any.
    expect(told).toMatch(hasBackups ? /changed at its keypad since \d/ : /changed at its keypad(?! since)/);
    expect(unsentPanels().all()).toEqual([]);
  });

  test('also if the program has started again while the panel was being connected', async () => {
    const before = await zones();
    await typeSerial(5013, 2002);
    // Leaves the mark that an earlier run of the program would have left, so that tellUnsent takes
    // up this panel.
    unsentPanels().add(5013);
    const telling = connectMeanwhile(5013, tellUnsent);
    await press('Close');
    await telling;
    expect(await zones()).toBe(before);
  });

  test('and if the user does not want to connect it, the old programming stays in the cloud', async () => {
    const before = await zones();
    await typeSerial(5013, 2002);
    const sending = rename();
    await press('Cancel');
    await expect(sending).rejects.toBe('USER_CANCELLED');
    // A refusal must not cost anything: the cloud still lists as many zones as the old board had.
    expect((await cloud.me('GET', 'apiUrl/v2/panels/5013/zone_informations')).data).toHaveLength(before);
  });
});

test('a reload during the first connection loses nothing of what was prepared', async () => {
  const counts = await Promise.all(CONCEPTS.map(saved));
  // Checking for a running job is what takes up the connection again here; no dialog asks for
  // consent a second time.
  const following = connectMeanwhile(PREPARED, () => InitialConnectionService.checkForRunningJob(PREPARED));
  await press('Close');
  await following;
  expect(await Promise.all(CONCEPTS.map(countOf))).toEqual(counts);
});

test.each([
  ['reloads the page', () => InitialConnectionService.checkForRunningJob(5013)],
  ['comes back to it', () => PanelProgrammingService.refresh('zone_informations', { panel_id: 5013 })],
])('a panel that is being connected with its own programming keeps that, even if the user %s', async (_, goOn) => {
  await typeSerial(5013, 2002);
  // The last argument records the choice to keep the panel's own programming. It has to outlast
  // the restart, or the old zones would be sent over it.
  const going = connectMeanwhile(5013, goOn, true);
  await press('Close');
  await going;
  expect((await held(5013, 'zone_informations', 'name'))[0]).toBe('ZONE 1');
});

test('nothing is connected while it is unknown whether the panel was prepared', async () => {
  await cloud.turn('panel', { id: 5007, state: 'new' });
  await openSystem(5007, 2001);
  // Reading the panel fails six times in a row, so it stays open whether there is anything
  // prepared.
  await cloud.turn('calls', { method: 'GET', path: 'v2/panels/5007', status: 503, times: 6 });
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: 5007 });
  // The failure is passed on, and no button is pressed: the connection must not even be offered.
  await expect(refreshing).rejects.toMatchObject({ status: 503 });
});

test('after an end of the program during a first connection, its user is told once, and nobody else', async () => {
  const LODGE = 5001; // is connected by now
  unsentPanels().add(LODGE);
  const { user } = UserService;
  // Changes only who is signed in; the mark of the unsent panel was left under the first user.
  UserService.setUser((await cloud.as('tech@example.com')).user);
  await tellUnsent();
  expect(alerts).toEqual([]);
  UserService.setUser(user!);
  await tellUnsent();
  // The second call must not add another alert, as the expectation allows just one.
  await tellUnsent();
  expect(alerts).toMatchObject([{ title: 'Main Lodge', stays: true, action: { label: 'Show' } }]);
});

test.each([
  ['was never connected', async () => {}],
  ['was deleted', () => cloud.me('DELETE', `apiUrl/v2/control_systems/${PREPARED}`)],
])('nothing is told of a panel that %s', async (_, happens) => {
  // The mark alone is not enough for a message: the panel must still exist and have been
  // connected.
  unsentPanels().add(PREPARED);
  await happens();
  await tellUnsent();
  // The mark is removed as well, so the panel is not looked at again.
  expect([alerts.length, unsentPanels().all()]).toEqual([0, []]);
});

test('a first connection that the user does not want is forgotten', async () => {
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: PREPARED });
  await press('Cancel');
  await expect(refreshing).rejects.toBe('USER_CANCELLED');
  expect(unsentPanels().all()).toEqual([]);
});

test('who leaves the page on which a prepared panel was to be read is not asked any more', async () => {
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: PREPARED });
  // Waits until the question is really on the screen, since leaving earlier would not test that it
  // is withdrawn.
  await expect.poll(() => document.body.textContent).toContain('Perform Initial Connection?');
  // Reports a change of page to the router's listeners; the open question then ends as if it had
  // been cancelled.
  noteChange({ next: 'elsewhere', nextParams: {}, current: '', currentParams: {}, extra: {} });
  await expect(refreshing).rejects.toBe('USER_CANCELLED');
});

test('after a reload, a prepared panel does not count as connected before what was prepared is read', async () => {
  await cloud.turn('speed', SLOWLY);
  // Its outcome does not matter, since the reset below cuts it off.
  PanelProgrammingService.refresh('zone_informations', { panel_id: PREPARED }).catch(() => {});
  await press('Yes');
  await expect.poll(() => document.body.textContent).toContain('Preparing...');
  // Drops the services' state as a reload would, while the job goes on in the cloud.
  resetServices();
  InitialConnectionService.takeUp(PREPARED);
  // Asked right after takeUp, without waiting, so what was prepared can not have been read yet.
  expect(InitialConnectionService.isAtWork(PREPARED)).toBe(false);
});

test('if the program ended after the connection of a swapped panel, its users get their codes, also without any backup', async () => {
  await typeSerial(5013, 2002);
  const panel = await openPanel(5013, 2002);
  // Copies list by list, before the connection and the reopening below can change them; this is
  // the only remaining source of the old programming.
  const content = Object.fromEntries(Object.entries(panel.pristine).map(([name, value]) => [name, copy(value)]));
  // Started without the program, so nothing of the old board is sent along by it.
  await cloud.me('POST', 'jobsApiUrl/api/v1/InitialConnection/5013');
  await openSystem(5013, 2002);
  // Hands over the kept content as it would be found after a restart, and the users' codes have to
  // come from it.
  const sending = sendKept({ panelId: 5013, isOfReplaced: false, content });
  await press('Send Again');
  await sending;
  expect(await held(5013, 'user_codes', 'code')).toEqual(OLD_CODES);
});
