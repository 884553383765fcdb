/*
 * Runs the control system record, the service that reads it and the dialog that brings a panel
 * online against a cloud held in memory, not against mocks of single functions. Before each test
 * the app's transport is replaced by one that logs the request and hands it to that cloud, and a
 * dealer is set. A test then opens a system, edits or saves the record, and compares three things:
 * the record, what the cloud has stored, and which requests went out. Failures are staged with
 * cloud.turn, which makes chosen calls fail or lose their answer.
 */
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { appProperties } from '@/common/config/app-properties';
import { DealerService } from '@/common/customers/dealer-service';
import { resetServices } from '@/common/lib/service';
import { noteChange } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { mount } from '@vue/test-utils';
import { Dialog, Quasar } from 'quasar';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { controlSystemModel } from './control-system-model';
import { ControlSystemsService } from './control-systems-service';
import { OnlinePanelService } from './online-panel-service';
import './start-panels';
import { openSystem } from './testing';
import './bring-online.phone.vue'; // compiled before a test waits for it

/**
 * The cloud, the admin's own access to it and the log are made anew for each test. Tests empty
 * calls again just before the step they measure, so that the requests for opening a system don't
 * count.
 */
let cloud: ReturnType<typeof testCloud>;
let ada: Awaited<ReturnType<ReturnType<typeof testCloud>['as']>>;
let calls: string[];

beforeEach(async () => {
  cloud = testCloud();
  await cloud.turn('speed', { factor: 0 });
  resetServices();
  appProperties.type = 'fieldkit';
  calls = [];
  ada = await cloud.as('admin@example.com');
  transport.auth_token = ada.user.authentication_token;
  // Notes a request as method and path, for example "PUT apiUrl/v2/...", before it is passed on. A
  // request that the cloud is told to fail is therefore in the log too. The query is not part of
  // the path.
  transport.send = (request) => {
    calls.push(`${request.method} ${new URL(request.url).pathname.replace('/cloud/', '')}`);
    return cloud.fetch(request);
  };
  // Comes last, because whatever this requests must already go to the test cloud with the admin's
  // token.
  await UserService.setDealerInfo(new DealerService({ dealer_id: 741 }));
});
// Dialogs are attached to the body, not to the mounted component. One that is left over would be
// found by the ".q-dialog" queries of the next test.
afterEach(() => document.body.replaceChildren());

/**
 * A system is opened by its own number and that of its customer. This takes the second from the
 * cloud, so that tests need to name only the first.
 */
const customerOf = async (id: number) =>
  (await ada('GET', `apiUrl/v2/control_systems/${id}`)).data.control_system.customer_id as number;
const load = async (id: number) => openSystem(id, await customerOf(id));
/**
 * What the cloud holds, as opposed to the record in memory. Here the panel is the first entry of
 * panels, while the record has it as panel.
 */
const stored = async (id: number) => (await ada('GET', `apiUrl/v2/control_systems/${id}`)).data.control_system;

// panelConnected needs two things at once: the panel's own online flag, and a first connection
// among the events that are read together with the record.
test('a system comes into context with its panel, its customer, its dealer and what it can do', async () => {
  const system = await load(5001);
  expect(ControlSystemsService.currentControlSystem.id).toBe(5001);
  expect(UserService).toMatchObject({ panel_id: 5001, panelConnected: true, canProgramFull: true, isBusy: false });
  expect([UserService.customerInfo?.name, ControlSystemsService.dealer?.id]).toEqual(['Pine Lake Resort', 741]);
  expect(system).toMatchObject({ qualifiesForProgArchive: true, panel: { programming_type: 'ZQ580' } });
});

test('a system opens though nobody knows whether it can be backed up', async () => {
  // canBeBackedUp catches this failure and answers true, so the value expected below is the
  // fallback and not something the cloud said.
  await cloud.turn('calls', { path: '/Qualifies', status: 503 });
  expect(await load(5001)).toMatchObject({ id: 5001, qualifiesForProgArchive: true });
});

test('reading a system changes nothing about which one is in context; the one that is open is read in place', async () => {
  const open = await load(5001);
  const { dealerInfo, customerInfo } = UserService;
  calls = [];
  // No owner is passed and 5008 was never opened, so a new record is read and prepareToEdit is
  // skipped. The pattern below matches "v2/customers/2001" but not
  // "v2/customers/2001/control_systems", because only reading the customer itself would hint at a
  // change of context.
  await ControlSystemsService.getControlSystem(5008, await customerOf(5008));
  expect(calls.filter((call) => /v2\/(dealer|customers\/\d+$)/.test(call))).toEqual([]);

  open.name = 'typed';
  // A second record of the same system plays another user who saves while the first one has an
  // unsaved name.
  const theirs = new controlSystemModel({ control_system_id: 5001, customer_id: 2001 });
  await theirs.get();
  theirs.panel!.remote_key = 'THEIRS';
  await theirs.save();
  // Must be the same object and not just an equal one, because screens hold on to it. The typed
  // name survives the reading, and the key the other user saved arrives beside it.
  expect(await ControlSystemsService.getControlSystem(5001, 2001)).toBe(open);
  expect(open).toMatchObject({ name: 'typed', panel: { remote_key: 'THEIRS' } });
  expect(UserService).toMatchObject({ controlSystem: open, panel_id: 5001, canProgramFast: false });
  expect([UserService.dealerInfo, UserService.customerInfo]).toEqual([dealerInfo, customerInfo]);
});

/**
 * Sets the screen that findSimOf compares with EDIT_STATES when the system is read, so it has to
 * be called before load.
 */
const enter = (next: string) => noteChange({ next, nextParams: {}, current: '', currentParams: {}, extra: {} });
// The first four are the entries of EDIT_STATES. At the last one findSimOf returns before any
// look-up, and the status stays empty as in a SIM state nobody has filled.
test.each([
  ['app.control_system_edit', 'active'],
  ['app.control_system_edit2', 'active'],
  ['app.control_system_edit_temp', 'active'],
  ['dealer.customer.controlsystem.controlSystemEdit', 'active'],
  ['app.control_system', ''],
])('a system that is opened at %s has its SIM "%s"', async (next, status) => {
  enter(next);
  await load(5014);
  expect(ControlSystemsService.sim.status_type).toBe(status);
});

test('a phone number that was typed stays when the system is opened to change something else', async () => {
  enter('app.control_system_edit');
  const system = await load(5014);
  const found = system.panel!.comm_address;
  // In the first round the address is none of the SIM's own numbers, so it counts as typed and
  // stays. In the second it is the SIM's identifier, which only stands in for a phone number, so
  // opening the system puts the found number back.
  for (const [typed, shown] of [
    ['5035550199', '5035550199'],
    [system.panel!.sim_identifier, found],
  ]) {
    system.panel!.comm_address = typed!;
    await system.save();
    expect((await load(5014)).panel!.comm_address).toBe(shown);
  }
  // Goes back to a screen outside EDIT_STATES, where opening a system looks up no SIM.
  enter('app.control_system');
});

test('without the standard app exactly what belongs to it is off', async () => {
  const system = await load(5001);
  const flags = system.services_manager;
  // Turns on whatever is off, so that a service missing after the save was switched off by it and
  // not off from the start. Values other than false, such as null or a text, are left alone.
  for (const [name, value] of Object.entries(flags)) if (value === false) Object.assign(flags, { [name]: true });
  flags.full_app_enabled = false;
  await system.save();
  const after = (await stored(5001)).services_manager as Record<string, unknown>;
  // The list names what survives without the standard app. A new service that doesn't depend on
  // that app has to be added to it, or this test fails.
  const on = Object.keys(after).filter((name) => after[name] === true && name !== 'premium_video_enabled');
  expect(on.sort()).toEqual(['arming_app_enabled', 'competitor_upgrade_program', 'store_user_codes']);
});

test('what is wrong is said under the field, by the record itself and by the cloud', async () => {
  const system = await load(5001);
  // Both values are one past their limit: 65536 against 65535, and 17 characters against 16. The
  // record rejects them itself, which the empty list of calls proves.
  Object.assign(system.panel!, { account_number: 65536, remote_key: 'x'.repeat(17) });
  calls = [];
  await expect(system.save()).rejects.toEqual({
    panels_account_number: ['Must be between 1-65535'],
    panels_remote_key: ['This field is a max of 16 characters'],
  });
  expect(calls).toEqual([]);

  // The serial number of another system's panel passes the record's own checks, and only the cloud
  // can refuse it. Its answer has to end up under the same kind of key, with the prefix "panels_",
  // as the errors above.
  const { serial_number } = (await stored(5013)).panels[0];
  Object.assign(system.panel!, { account_number: 5001, remote_key: '', serial_number });
  await expect(system.save()).rejects.toMatchObject({ status: 422 });
  expect(Object.keys(system.errors!)).toEqual(['panels_serial_number']);
});

/**
 * Opens a blank system and fills it in, but leaves it unsaved, so that each test can decide how
 * the cloud answers the creation. The account number 4711 serves later to find the system among
 * those of the customer.
 */
async function newSystem() {
  const system = await openSystem('new', 2001);
  expect(system).toMatchObject({ isNew: true, panel: { programming_type: '', comm_type: '', account_prefix: '1' } });
  system.name = 'Boat House';
  Object.assign(system.panel!, {
    programming_type: 'SkyvaneV',
    hardware_model: 'SkyvaneV',
    comm_type: 'network',
    comm_address: '192.0.2.9',
    account_number: 4711,
    software_version: '110',
    online: false,
  });
  return system;
}

test('a new system is created, and from then on changed', async () => {
  const system = await newSystem();
  await system.save();
  // The version was entered as 110 and reads 116 after the save, so the record does not simply
  // keep what was typed.
  expect(system).toMatchObject({ isNew: false, panel: { software_version: '116', programming_type: 'SkyvaneV' } });
  expect(ControlSystemsService.systemOf(system.id!)?.name).toBe('Boat House');
  system.name = 'Boathouse';
  await system.save();
  expect((await stored(system.id!)).name).toBe('Boathouse');
});

test('a system whose creation was answered with nothing is found at once', async () => {
  const system = await newSystem();
  // With done the cloud still creates the system, but its answer is empty. The record has to learn
  // its number in another way, within the same save.
  await cloud.turn('calls', { path: '2001/control_systems', method: 'POST', status: 200, body: '', done: true });
  await system.save();
  expect(system).toMatchObject({ isNew: false, control_system_id: system.id, name: 'Boat House' });
  expect((await stored(system.id!)).name).toBe('Boat House');
});

test('a system whose creation got no answer is there once, with what was typed since', async () => {
  const system = await newSystem();
  system.addOutput();
  Object.assign(system.panel!.tracked_outputs[0], { number: 1, name: 'Gate' });
  // Here the creation succeeds as well, but the save rejects, so the record can't know that the
  // system exists. The next save has to find it and change it, where a second creation would leave
  // two systems.
  await cloud.turn('calls', { path: '2001/control_systems', method: 'POST', status: 0, done: true });
  await expect(system.save()).rejects.toMatchObject({ status: -1 });
  Object.assign(system, { name: 'Boathouse' });
  system.panel!.comm_address = '192.0.2.10';
  await system.save();
  const { data } = await ada('GET', 'apiUrl/v2/customers/2001/control_systems');
  const made = data.filter(({ control_system }: typeof data) => control_system.panels[0].account_number === 4711);
  const panels = [{ comm_address: '192.0.2.10', tracked_outputs: [{ name: 'Gate' }] }];
  // Matching against a list of one also checks the length, so a duplicate with the same account
  // number would fail here.
  expect(made).toMatchObject([{ control_system: { id: system.id, name: 'Boathouse', panels } }]);
  expect(system).toMatchObject({ isNew: false, control_system_id: system.id });
  // One more save shows that the output got its identity from the cloud. If it were still taken
  // for a new one, there would be two.
  await system.save();
  expect((await stored(system.id!)).panels[0].tracked_outputs).toHaveLength(1);
});

test('a system whose deletion got no answer, twice, can be deleted again', async () => {
  // The cloud deletes the system although the caller hears nothing. The second destroy therefore
  // meets a system that is already gone, and must count that as success.
  await cloud.turn('calls', { path: 'control_systems/5014', method: 'DELETE', status: 0, done: true, times: 2 });
  const system = new controlSystemModel({ id: 5014 });
  await expect(system.destroy()).rejects.toMatchObject({ status: -1 });
  await system.destroy();
});

// In all three cases the deletion has to stop while it is still only reading. Anything but a GET
// in the log would mean that something was changed or removed before the rights were known.
test.each([
  ['the role of the user has changed', 'tech@example.com', undefined],
  ['nobody tells what they may do', 'admin@example.com', { path: 'about_me', status: 0 }],
  ['the system is closed to them', 'admin@example.com', { path: 'control_systems/5014', status: 403 }],
])('where %s, a system keeps its photos and backups', async (_, email, failing) => {
  transport.auth_token = (await cloud.as(email)).user.authentication_token;
  if (failing) await cloud.turn('calls', failing);
  calls = [];
  await expect(new controlSystemModel({ id: 5014 }).destroy()).rejects.toBeInstanceOf(Error);
  expect(calls.filter((call) => !call.startsWith('GET'))).toEqual([]);
});

test('what is typed while a save runs stays, and goes with the next one; without edits nothing is sent', async () => {
  const system = await load(5001);
  // Counts over the whole test. Of the four saves the first and the last have no edits, so the
  // count goes 0, 1, 2 and stays at 2.
  const writes = () => calls.filter((call) => call.startsWith('PUT')).length;
  await system.save();
  expect(writes()).toBe(0);
  system.name = 'Lodge';
  const saving = system.save();
  // Typed after save was called but before it has ended. The answer to the running save must
  // neither overwrite these values nor mark them as saved.
  system.billing_information = 'typed meanwhile';
  system.panel!.remote_key = 'TYPED';
  await saving;
  expect(system).toMatchObject({
    name: 'Lodge',
    billing_information: 'typed meanwhile',
    panel: { remote_key: 'TYPED' },
  });
  await system.save();
  await system.save();
  expect(writes()).toBe(2);
  expect(await stored(5001)).toMatchObject({ name: 'Lodge', panels: [{ remote_key: 'TYPED' }] });
});

/**
 * Finds a button by its exact text and passes over disabled ones, so press also waits for a button
 * that can't be used yet.
 */
const button = (label: string) =>
  [...document.querySelectorAll<HTMLButtonElement>('.q-dialog button:not([disabled])')].find(
    ({ textContent }) => textContent === label,
  );
async function press(label: string): Promise<void> {
  await expect.poll(() => button(label)).toBeDefined();
  button(label)!.click();
}

test('a panel comes online once its serial number is right; a refusal keeps the question open, a no changes nothing', async () => {
  // The component renders nothing. It is mounted only to install Quasar with its Dialog plugin,
  // which the dialog needs.
  const page = mount({ render: () => null }, { global: { plugins: [[Quasar, { plugins: { Dialog } }] as never] } });
  const system = await load(5005);
  const taken = (await stored(5001)).panels[0].serial_number as string;
  Object.assign(system.panel!, { comm_type: 'persistent', serial_number: null });
  await system.save();
  // A copy of the stored panel from before the question, to prove after Cancel that neither the
  // refused number nor the online flag was kept.
  const before = structuredClone((await stored(5005)).panels[0]);

  const declined = OnlinePanelService.bringOnline(5005);
  const field = () => document.querySelector<HTMLInputElement>('.q-dialog input')!;
  await expect.poll(field).not.toBeNull();
  field().value = taken;
  // Setting the value from code fires no event, so without this the dialog would not notice the
  // new text.
  field().dispatchEvent(new Event('input'));
  await press('Save');
  await expect.poll(() => document.querySelector('.q-dialog')?.textContent).toMatch(/taken/i);
  expect(field().value).toBe(taken);
  await press('Cancel');
  await expect(declined).rejects.toBe('USER_CANCELLED');
  expect(system.panel).toMatchObject({ online: false, serial_number: null });
  expect(system.errors).toBeUndefined();
  expect((await stored(5005)).panels[0]).toEqual(before);

  const agreed = OnlinePanelService.bringOnline(5005);
  await expect.poll(() => button('Cancel')).toBeDefined();
  // Entered in small letters and stored in capitals, as the last check of this test shows.
  field().value = '00ab12cd';
  field().dispatchEvent(new Event('input'));
  await press('Save');
  await agreed;
  expect((await stored(5005)).panels[0]).toMatchObject({ online: true, serial_number: '00AB12CD' });
  page.unmount();
});

test('a name that is saved while the panel comes online stays', async () => {
  const system = await load(5005);
  // The serial number is there from the start, so no dialog has to be answered while the name is
  // saved.
  Object.assign(system.panel!, { comm_type: 'persistent', serial_number: '00AB12CD' });
  await system.save();
  const connecting = OnlinePanelService.bringOnline(5005);
  system.name = 'Boat House North';
  // Both change the same system at the same time. Neither may write back an older state of the
  // other's part, so the name and the online flag must both be stored in the end.
  await Promise.all([connecting, system.save()]);
  expect(await stored(5005)).toMatchObject({ name: 'Boat House North', panels: [{ online: true }] });
  expect(OnlinePanelService.isOnline(system)).toBe(true);
});
