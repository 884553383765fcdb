/*
 * Runs complete saves of the editor in a mounted form and checks what is stored, what the user is
 * told or asked, and which page opens. open() supplies the editor, the form and the means to read
 * the record and to leave. Changes made straight at the cloud play the part of a colleague, and a
 * replaced transport.send steps in at a chosen request. Alerts are shared by the whole module, so
 * tests empty them before the step they look at. The SIM tests further down are built from small
 * steps that act on an opened page.
 */
import { transport } from '@/common/api/http';
import { type Form, useForm } from '@/common/forms/form';
import TextField from '@/common/forms/text-field.vue';
import { appProperties } from '@/common/config/app-properties';
import { programmingCloud } from '@/common/programming/testing';
import { useRouter } from '@/common/router/current';
import { openSystem } from '../testing';
import { putFound } from '@/common/sims/system-sim';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { collectDrafts, mayLeave, type NotedPlace, restoreDrafts } from '@/common/ui/leaving';
import { fromText, toText } from '@/common/lib/as-text';
import { Popups } from '@/common/ui/popups';
import { flushPromises, mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { type Component, defineComponent, h, nextTick } from 'vue';
import { ControlSystemsService } from '../control-systems-service';
import { MoveSystemToCustomerService } from '../move-system-to-customer-service';
import { type ControlSystemEditor, useControlSystemEditor } from './editor';
import { choosePlans } from './plans';
import { useSimFields } from './sim-fields';

/**
 * open() puts the unmounting of its screen here, so that afterEach can leave a screen that the
 * test itself has not left.
 */
let leaveScreen = () => {};
afterEach(() => {
  leaveScreen();
  vi.restoreAllMocks();
});

type ProgrammingCloud = Awaited<ReturnType<typeof programmingCloud>>;
const CELL_ID = 'competitor_cell_identifier';
/**
 * An alert without a text has the answer of the server as json. It becomes a string here, so that
 * one list can hold both kinds.
 */
const texts = () => alerts.map(({ text, json }) => text ?? JSON.stringify(json));

/** The editor on the site, with a form that has these two fields. */
async function open(id: number | 'new', customerId: number, changes?: object, known?: ProgrammingCloud) {
  // A known cloud keeps its records, which lets a second page open on what the first one and a
  // colleague have stored.
  const cloud = known ?? (await programmingCloud());
  if (changes)
    await cloud.me('PUT', `apiUrl/v2/customers/${customerId}/control_systems/${id}`, { control_system: changes });
  appProperties.type = 'tradewell';
  const went: unknown[] = [];
  // Opening a page and renaming the current one are noted in the same list: the parameters if
  // there are any, otherwise the target. An empty list means that the user stayed where they were.
  const note = (...[to, params]: unknown[]) => void went.push(params ?? to);
  useRouter({ current: { value: { params: {} } }, closeTo: note, rename: note });
  await openSystem(id, customerId);
  let form!: Form;
  let editor!: ControlSystemEditor;
  // The form and the editor are made in the setup of a component, so that unmounting it ends them
  // as leaving the real screen does.
  const screen = defineComponent(() => {
    form = useForm();
    editor = useControlSystemEditor(form);
    // The form knows only these two fields. An error of any other field has no place to stand,
    // which the last test relies on.
    return () => ['name', CELL_ID].map((name) => h(TextField as Component, { name, modelValue: '' }));
  });
  const page = mount(screen, { global: { plugins: [[Quasar, {}] as never] } });
  leaveScreen = () => {
    // Is put back before the unmounting, so that a second call by afterEach does nothing.
    leaveScreen = () => {};
    page.unmount();
  };
  await nextTick();
  const wrong = (name: string) => form.control(name)!.errors.panelerrors;
  // Reads under the customer that the page was opened with. A system that was moved has to be read
  // in another way.
  const stored = async (system: number) =>
    (await cloud.me('GET', `apiUrl/v2/customers/${customerId}/control_systems/${system}/edit`)).data.control_system;
  return { cloud, editor, form, wrong, went, stored, leave: leaveScreen };
}

test('what nobody saved goes with the form, for all who use the system', async () => {
  const { editor, leave } = await open(5013, 2002);
  const { controlSystem } = editor;
  expect(await mayLeave()).toBe(true);
  const ask = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  controlSystem.services_manager.geofencing_enabled = !controlSystem.services_manager.geofencing_enabled;
  expect(await mayLeave()).toBe(false);
  controlSystem.name = 'typed';
  // Two questions in all: one for the switched service and one now. The first mayLeave() ran
  // without edits and before the spy was set.
  expect([await mayLeave(), ask.mock.calls.length]).toEqual([false, 2]);
  leave();
  // The editor works on the system that the whole app shares, so leaving has to take the typed
  // name out of it again.
  expect(ControlSystemsService.currentControlSystem.name).toBe("O'Neil Home");
  expect(await mayLeave()).toBe(true);
});

/** The form after the session has ended, with what was edited before. */
async function openAgain(page: Awaited<ReturnType<typeof open>>, id: number | 'new', changes?: object) {
  await nextTick();
  // Is collected before the page is left, because leaving discards the edits. The way through text
  // and back shows that they survive being stored as a string.
  const typed = toText([...collectDrafts()]);
  page.leave();
  restoreDrafts(fromText(typed) as NotedPlace['typed']);
  const next = await open(id, 2002, changes, page.cloud);
  return { ...next, typed };
}

test('after a session ended, what was edited stands beside what a colleague changed; the key of the panel is kept nowhere', async () => {
  const page = await open(5013, 2002);
  const { controlSystem, panel, cellular } = page.editor;
  const { geofencing_enabled } = controlSystem.services_manager;
  const outputs = panel.tracked_outputs.length;
  controlSystem.services_manager.geofencing_enabled = !geofencing_enabled;
  // The account number has to come back, the key must not: below, the text does not contain TYPED
  // and the panel has its stored K5013 again.
  Object.assign(panel, { account_number: 77, remote_key: 'TYPED' });
  panel.sensor_activity_zones[2].tracked = true;
  controlSystem.addOutput();
  Object.assign(panel.tracked_outputs.at(-1)!, { number: '9', name: 'Gate' });
  controlSystem.deleteOutput(panel.tracked_outputs[0].number);
  choosePlans(cellular, { selected_rate_plan: '315' });

  const { editor, form, typed } = await openAgain(page, 5013, { billing_information: 'by a colleague' });
  const { services_manager, billing_information, panel: now } = editor.controlSystem;
  expect(typed).not.toContain('TYPED');
  expect([services_manager.geofencing_enabled, billing_information]).toEqual([!geofencing_enabled, 'by a colleague']);
  expect(now).toMatchObject({ account_number: 77, remote_key: 'K5013' });
  expect(now!.sensor_activity_zones[2].tracked).toBe(true);
  // The deleted output stays in the list, marked with _destroy, and the added one follows at the
  // end. That makes one more than before, not the same number.
  expect(now!.tracked_outputs).toHaveLength(outputs + 1);
  expect([now!.tracked_outputs[0]._destroy, now!.tracked_outputs.at(-1)!.name]).toEqual([true, 'Gate']);
  expect([editor.cellular.sim.selected_rate_plan, form.dirty]).toEqual(['315', true]);
});

test('the plan that was chosen for another SIM comes back with the status of that SIM', async () => {
  const page = await open(5014, 2002);
  const sim_identifier = '89148000000000000001';
  Object.assign(page.editor.panel, { sim_identifier });
  await page.editor.getSimStatus();
  choosePlans(page.editor.cellular, { selected_rate_plan: '315' });

  const { editor } = await openAgain(page, 5014);
  // The plan belongs to a SIM that the record does not have, so it is there only once the editor
  // has caught up with that SIM. Checking at once would be too early.
  await vi.waitUntil(() => editor.cellular.sim.selected_rate_plan === '315');
  expect([editor.panel.sim_identifier, editor.cellular.status]).toEqual([sim_identifier, 'new']);
});

test('a new system begins without edits, and comes back with what was chosen against its defaults', async () => {
  const page = await open('new', 2002);
  // The defaults and the receivers arrive after the form has opened. Only when both are there does
  // a clean form show that filling them in does not count as an edit.
  await vi.waitUntil(() => page.editor.hasServicesDefaults && page.editor.receivers.length);
  await nextTick();
  expect(page.form.dirty).toBe(false);
  const services = page.editor.controlSystem.services_manager;
  const { user_code_edit_enabled } = services;
  // The opposite of the default is chosen, so that the value found later can't come from the
  // defaults being loaded again.
  services.user_code_edit_enabled = !user_code_edit_enabled;
  page.editor.controlSystem.name = 'Barn';

  const { editor, form } = await openAgain(page, 'new');
  await vi.waitUntil(() => editor.hasServicesDefaults);
  const { name, services_manager } = editor.controlSystem;
  expect([name, services_manager]).toEqual(['Barn', services]);
  expect(form.dirty).toBe(true);
});

// The SIM is changed before the system is saved. The two paths let the user leave at either of
// these requests.
test.each(['simsUrl/sims/modify', 'control_systems/5014'])(
  'who leaves during a save, at %s, loses nothing',
  async (path) => {
    const { editor, leave, stored } = await open(5014, 2002);
    const { controlSystem } = editor;
    await editor.getSimStatus();
    controlSystem.name = 'Barn';
    const { send } = transport;
    transport.send = (request) => {
      // A microtask runs after the current code, so the screen is left when the request has
      // already been handed to send().
      if (request.url.includes(path)) queueMicrotask(leave);
      return send(request);
    };
    await editor.checkSettingsForSave();
    await nextTick();
    expect([controlSystem.name, (await stored(5014)).name]).toEqual(['Barn', 'Barn']);
  },
);

test('the page takes the place of the form, unless something was typed during the save', async () => {
  const { editor, went, stored } = await open(5013, 2002);
  const { controlSystem } = editor;
  controlSystem.name = 'Barn';
  const { send } = transport;
  transport.send = (request) => {
    // Types during the request, after its values were taken. The first save therefore stores Barn,
    // while the form says Barn 2.
    if (request.method === 'PUT') controlSystem.name = 'Barn 2';
    return send(request);
  };
  await editor.checkSettingsForSave();
  expect([went, controlSystem.name, (await stored(5013)).name]).toEqual([[], 'Barn 2', 'Barn']);
  // The replaced send() is still there, but now it sets the name that the form already has.
  // Nothing new is typed, so this save opens the page.
  await editor.checkSettingsForSave();
  expect(went).toEqual([{ dealer_id: 741, customer_id: 2002, control_system_id: 5013 }]);
  expect((await stored(5013)).name).toBe('Barn 2');
});

test('a system whose rebate is refused is there once, and the next save goes to it', async () => {
  const { cloud, editor, wrong, went } = await open('new', 2002);
  const { controlSystem, panel, competitorUpgradeInfo } = editor;
  controlSystem.name = 'Barn';
  Object.assign(panel, { hardware_model: 'SkyvaneV', programming_type: 'SkyvaneV', comm_type: 'cell' });
  Object.assign(panel, { account_number: 77, comm_address: '5035550123' });
  controlSystem.services_manager.competitor_upgrade_program = true;
  Object.assign(competitorUpgradeInfo, { CompetitorName: 'bosch', CompetitorCellId: '5035550199' });
  editor.competitorInfo.img = new File(['x'], 'old.jpg', { type: 'image/jpeg' });
  await editor.checkSettingsForSave();
  await nextTick();
  const id = controlSystem.id!;
  // The system exists although its rebate was refused. The page is renamed to its id, and the
  // refusal stands at the field of the cell identifier.
  expect([went, wrong(CELL_ID)]).toEqual([[{ control_system_id: String(id) }], 'Duplicate Competitor Cell Identifier']);

  competitorUpgradeInfo.CompetitorCellId = '5035550198';
  await editor.checkSettingsForSave();
  expect(went[1]).toMatchObject({ control_system_id: id });
  // The second save finds the id and does not create the system again.
  expect(cloud.calls.filter((call) => call === 'POST customers/2002/control_systems')).toHaveLength(1);
  const rebate = `dealerApiUrl/api/v1/CompetitorUpgrades/Dealer/741/ControlSystem/${id}`;
  expect((await cloud.me('GET', rebate)).data.CompetitorCellId).toBe('5035550198');
});

test("a new system gets another one's account number only if its user agrees, however quickly that was saved", async () => {
  const { cloud, editor } = await open('new', 2002);
  const { panel } = editor;
  editor.controlSystem.name = 'Barn';
  Object.assign(panel, { hardware_model: 'ZN40', programming_type: 'ZN40', comm_type: 'network' });
  // Account 1-5014 is in use by system 5014. The save follows at once, so it has to wait for the
  // answer about the number before it writes.
  Object.assign(panel, { account_prefix: '1', account_number: 5014 });
  const ask = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  await editor.checkSettingsForSave();
  expect([ask.mock.calls.length, cloud.writes()]).toEqual([1, []]);
});

test('doors that are new in Advanced Reports tell when they are opened, once the system is saved', async () => {
  const { cloud, editor } = await open(5001, 2001);
  // Asks the panel's programming and not the record, as that is where a door is told to report
  // when it is opened.
  const reporting = async () => {
    const { device_informations } = await cloud.loadPanel(5001, ['device_informations']);
    return device_informations!.filter(({ door_rts }) => door_rts === 'Y').map(({ name }) => name);
  };
  expect(await reporting()).toEqual([]);
  editor.panel.device_informations.find(({ name }) => name === 'WAREHOUSE DOOR')!.tracked = true;
  const { name } = editor.controlSystem;
  // Makes the save fail with an error of a field. The doors must not be changed at the panel for a
  // system that was not saved.
  editor.controlSystem.name = null;
  await expect(editor.saveControlSystem()).rejects.toHaveProperty('name');
  expect(await reporting()).toEqual([]);
  editor.controlSystem.name = name;
  await editor.saveControlSystem();
  // Saving does not wait for the doors to reach the panel, so the result is polled.
  await expect.poll(reporting).toEqual(['WAREHOUSE DOOR']);
});

test.each([
  ['ZN40', '220', { door_edit_enabled: true, door_access_level: null, real_time_events_enabled: false }],
  ['ZN40', '650', { door_edit_enabled: false, door_access_level: null, real_time_events_enabled: false }],
  ['ZQ580', '212', { door_edit_enabled: true, door_access_level: 'all', real_time_events_enabled: true }],
])('of the doors a %s with firmware %s keeps what it can do', async (hardware_model, software_version, kept) => {
  // All three services are switched on, and preparing the save takes away what the model and its
  // firmware can't do. A ZN40 with 220 keeps the editing of doors, with 650 it keeps nothing. The
  // access level becomes null, the others false.
  const { editor } = await open(5013, 2002);
  Object.assign(editor.panel, { hardware_model, software_version });
  const { services_manager } = editor.controlSystem;
  Object.assign(services_manager, {
    door_edit_enabled: true,
    door_access_level: 'all',
    real_time_events_enabled: true,
  });
  await editor.prepareToSave();
  expect(services_manager).toMatchObject(kept);
});

test('what a save would switch off, and a SIM that nobody asked about, are questions first', async () => {
  const { cloud, editor, went } = await open(5001, 2001);
  // Makes the plan known. Without one the editor does not judge which services would have to go,
  // as the next test shows.
  ControlSystemsService.sim.selected_rate_plan = '313';
  editor.controlSystem.services_manager.real_time_events_enabled = true;
  editor.panel.sim_identifier = '89148000000000000001';
  cloud.calls.length = 0;
  // Yes to the first question and no to the second. One no is enough to stop the save before
  // anything is written.
  const ask = vi.spyOn(Popups, 'confirm').mockResolvedValueOnce(true).mockResolvedValueOnce(false);
  await editor.checkSettingsForSave();
  expect(ask.mock.calls.map(([title]) => title)).toEqual([
    'Advanced Reports Will Be Disabled',
    'SIM Status Not Requested',
  ]);
  expect([cloud.writes(), went]).toEqual([[], []]);
  ask.mockResolvedValue(true);
  await editor.checkSettingsForSave();
  // The second save adds one question to the two from before, and the third adds none: what was
  // agreed to is not asked again.
  expect([ask.mock.calls.length, went.length]).toEqual([3, 1]);
  await editor.checkSettingsForSave();
  expect([ask.mock.calls.length, went.length]).toEqual([3, 2]);
});

test('without a known plan nothing is switched off', async () => {
  const { editor, stored } = await open(5001, 2001);
  const ask = vi.spyOn(Popups, 'confirm');
  editor.controlSystem.name = 'Lodge';
  await editor.checkSettingsForSave();
  expect(ask).not.toHaveBeenCalled();
  expect(await stored(5001)).toMatchObject({ name: 'Lodge', services_manager: { real_time_events_enabled: true } });
});

test('a SIM that was moved here is registered for this system from then on', async () => {
  const { cloud, editor } = await open(5014, 2002);
  const number = '89148000000000005001';
  editor.panel.sim_identifier = number;
  await editor.getSimStatus();
  // The first save is declined and writes nothing. The second is agreed to and registers the SIM
  // for this system.
  const ask = vi.spyOn(Popups, 'confirm').mockResolvedValueOnce(false).mockResolvedValue(true);
  cloud.calls.length = 0;
  await editor.checkSettingsForSave();
  expect(cloud.writes()).toEqual([]);
  await editor.checkSettingsForSave();
  await editor.getSimStatus();
  expect(editor.cellular.holder).toBe("account 1-5014, O'Neil Garage");
  await editor.checkSettingsForSave();
  // There were three saves but two questions. The last one did not ask, because the SIM is
  // registered here by then.
  expect(ask).toHaveBeenCalledTimes(2);
});

test.each([
  ['known by its modem', 5007],
  ['known by its card', 5008],
])('a SIM that a colleague has put in stays, and the old one, %s, is not registered again', async (_, id) => {
  const { cloud, editor, stored } = await open(id, 2001);
  // Is stored after the editor has opened, so the form still shows the old SIM.
  const theirs = { sim_identifier: '89148000000000078901', comm_address: '5035550999' };
  const control_system = { panels_attributes: [{ id, ...theirs }] };
  await cloud.me('PUT', `apiUrl/v2/customers/2001/control_systems/${id}`, { control_system });
  editor.controlSystem.name = 'Barn';
  cloud.calls.length = 0;
  await editor.saveControlSystem();
  // The one write is that of the system. Registering the old SIM again would be a second one.
  expect(cloud.writes()).toHaveLength(1);
  // The SIM was not edited here, so saving the name leaves the colleague's number in the record.
  expect(await stored(id)).toMatchObject({ name: 'Barn', panels: [theirs] });
});

test('a system that a colleague has moved to another customer is saved there, and its page opens', async () => {
  const { cloud, editor, went } = await open(5013, 2002);
  // The editor still has the old customer 2002 when it saves.
  await MoveSystemToCustomerService.moveSystem(741, 2002, 2011, 5013);
  editor.controlSystem.name = 'Barn';
  await editor.checkSettingsForSave();
  const moved = await cloud.me('GET', 'apiUrl/v2/customers/2011/control_systems/5013/edit');
  expect(moved.data.control_system.name).toBe('Barn');
  expect(went.at(-1)).toMatchObject({ customer_id: 2011, control_system_id: 5013 });
});

test('the phone number of a SIM that a colleague has activated stays', async () => {
  const { cloud, editor, stored } = await open(5009, 2001);
  const number = editor.panel.sim_identifier;
  await cloud.turn('sim', { number, status: 'inactive' });
  await editor.getSimStatus();
  // The look-up of an inactive SIM puts the number of its card in the place of the phone number.
  expect(editor.panel.comm_address).toBe(number);
  await cloud.turn('sim', { number, status: 'active' });
  editor.controlSystem.name = 'Barn';
  await editor.saveControlSystem();
  // The number that the look-up had put there was not typed by the user, so it must not replace
  // the phone number that the SIM has since got.
  expect(await stored(5009)).toMatchObject({ name: 'Barn', panels: [{ comm_address: '3505550109' }] });
});

test.each([
  ['nothing', {}],
  ['the plan of the SIM', { selected_rate_plan: '315' }],
])('a refresh saves the system; what waits then for the whole form is %s', async (_, plans) => {
  const { editor, form } = await open(5013, 2002);
  editor.controlSystem.name = 'Barn';
  choosePlans(editor.cellular, plans);
  expect(form.dirty).toBe(true);
  await editor.refreshZones();
  // The refresh saves the system's record only. forgetSaved then marks the form as saved, unless
  // something else waits, such as the chosen plan. So the form is clean in the first case and
  // stays dirty in the second.
  expect(form.dirty).toBe('selected_rate_plan' in plans);
});

test('a plan that the carrier refuses does not keep the rest from being saved, and both are told', async () => {
  const { cloud, editor, stored } = await open(5014, 2002);
  await editor.getSimStatus();
  await cloud.turn('sim', { number: editor.panel.sim_identifier!, status: 'refuse' });
  alerts.length = 0;
  editor.controlSystem.name = 'Workshop';
  await editor.checkSettingsForSave();
  // The list has just this one alert: the refusal is told together with the fact that the rest was
  // saved.
  expect(texts()).toEqual(['The SIM was not changed, the rest was saved: Refused by the carrier']);
  expect((await stored(5014)).name).toBe('Workshop');
});

const OVER_NETWORK = { comm_type: 'network', comm_address: '10.0.0.7' } as const;
test.each([
  [{ serial_number: '00A0BEEF' }, ['does not have the programming of the old one']],
  [{ serial_number: '00A0BEEF', ...OVER_NETWORK }, ['does not have the programming of the old one']],
  [OVER_NETWORK, ['may still report as before']],
  [{ serial_number: '00a05013' }, []], // the same
] as const)('a save tells what it has not changed at the panel itself: %s', async (edit, told) => {
  const { editor } = await open(5013, 2002);
  Object.assign(editor.panel, edit);
  editor.controlSystem.name = 'Barn';
  await editor.checkSettingsForSave();
  // With a new serial number and a new way of reporting in one save, only the message about the
  // new panel appears. The last case differs from the record in the case of a letter, which is no
  // change.
  expect(texts()).toEqual(told.map((text) => expect.stringContaining(text)));
});

test.each([
  ['that its SIM has the new plan already, until a save succeeds', { selected_rate_plan: '315' }, true],
  ['nothing of a SIM that only follows the name', {}, false],
])('if the system can not be saved, the user hears %s', async (_, plans, isTold) => {
  const { cloud, editor } = await open(5014, 2002);
  await editor.getSimStatus();
  choosePlans(editor.cellular, plans);
  editor.controlSystem.name = 'Workshop';
  // Lets the saving of the system fail after the SIM has been dealt with.
  await cloud.turn('calls', { method: 'PUT', path: 'control_systems/5014', status: 0, done: true });
  alerts.length = 0;
  await editor.checkSettingsForSave();
  const told = alerts.find(({ text }) => text?.includes('The SIM has been changed all the same'));
  // An alert with until closes when that promise is fulfilled. If there is no such message, told
  // is undefined and the comparison gives false.
  expect(told?.until !== undefined).toBe(isTold);
  await editor.checkSettingsForSave();
  // Ends only if the successful save has closed the message; otherwise the test would run out of
  // time. Without a message there is nothing to wait for.
  await told?.until;
});

test.each([
  ['', '89148000000000005015'],
  [' ', '89148000000000005015'],
  ['5035550199', '5035550199'],
])(
  'with another SIM the phone number "%s" that was typed is saved as %s, and never that of the old SIM',
  async (typed, saved) => {
    const { editor, stored } = await open(5014, 2002);
    vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
    await editor.getSimStatus();
    useSimFields(editor).number = '89148000000000005015';
    // The empty string leaves the phone number untouched, while the blank is really typed. In both
    // cases the number of the new SIM is saved; only a real number such as 5035550199 wins over
    // it.
    if (typed) editor.panel.comm_address = typed;
    await editor.checkSettingsForSave();
    expect((await stored(5014)).panels[0].comm_address).toBe(saved);
  },
);

test.each([undefined, '89148000000000005016'])(
  'another SIM that came back after the session had ended is saved with its own number, not with %s',
  async (found) => {
    const { editor, stored } = await open(5014, 2002);
    vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
    await editor.getSimStatus();
    // Notes a phone number as found by the editor and not typed by the user. The save may replace
    // such a number, so both cases end with that of the new SIM.
    if (found) putFound(editor.panel, 'comm_address', found); // by a save that failed
    editor.panel.sim_identifier = '89148000000000005015'; // kept edits are put on the record, not into the field
    await editor.checkSettingsForSave();
    expect((await stored(5014)).panels[0].comm_address).toBe('89148000000000005015');
  },
);

test.each<[string, (editor: ControlSystemEditor) => unknown]>([
  ['a save that failed', (editor) => editor.checkSettingsForSave()],
  ['its look-up', (editor) => editor.getSimStatus()],
])('a SIM that is put back after another one and %s has its phone number back', async (_, next) => {
  const { editor, stored } = await open(5001, 2001);
  vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  await editor.getSimStatus();
  const { sim_identifier, comm_address } = editor.panel;
  const fields = useSimFields(editor);
  fields.number = '89148000000000005009';
  const { send } = transport;
  // Only the PUT requests fail, as without a network. Looking up the SIM still works.
  transport.send = (request) =>
    request.method === 'PUT' ? Promise.reject(new TypeError('no network')) : send(request);
  await next(editor);
  transport.send = send;
  // Makes sure that the phone number was really replaced in between. Otherwise finding the old one
  // at the end would prove nothing.
  expect(editor.panel.comm_address).not.toBe(comm_address);
  fields.number = sim_identifier;
  await editor.checkSettingsForSave();
  expect((await stored(5001)).panels[0]).toMatchObject({ sim_identifier, comm_address });
});

test.each([
  [5015, 2003, '89148000000000006661', false], // the look-up replaces it by the number of its modem
  [5008, 2001, '89148000000000077774', true],
  [5008, 2001, '89148000000000077774', false],
])(
  'system %s of customer %s gets the numbers of its new SIM %s as the screen shows them',
  async (id, customer, sim, isEmptied) => {
    const { editor, stored } = await open(id, customer);
    // An emptied phone number must not keep the one from the activation out of the record.
    if (isEmptied) editor.panel.comm_address = '';
    useSimFields(editor).number = sim;
    await editor.getSimStatus();
    choosePlans(editor.cellular, { selected_rate_plan: '315', selected_text_plan: '0' });
    await editor.activateSIMwithValidations();
    // Is read after the activation, because the look-up may have replaced the typed SIM number by
    // that of its modem. What the screen shows now is what has to be stored.
    const { sim_identifier, comm_address } = editor.panel;
    // Ten digits are a phone number. The number of a card, which stands there before the
    // activation, is longer.
    expect(comm_address).toMatch(/^\d{10}$/);
    await editor.checkSettingsForSave();
    expect((await stored(id)).panels[0]).toMatchObject({ sim_identifier, comm_address });
  },
);

type Page = Awaited<ReturnType<typeof open>>;
const SPARE = '89148000000000078901';
/**
 * The order matters: the plans are chosen for the SIM whose status was just looked up, and the
 * activation needs both.
 */
async function activate({ editor }: Page, sim = SPARE): Promise<void> {
  useSimFields(editor).number = sim;
  await editor.getSimStatus();
  choosePlans(editor.cellular, { selected_rate_plan: '315', selected_text_plan: '0' });
  await editor.activateSIMwithValidations();
}
async function activateAndTakeBack(page: Page): Promise<void> {
  const { sim_identifier } = page.editor.panel;
  await activate(page);
  // The form has the old number again, while the SIM that was just activated goes on being billed
  // without belonging to any system.
  useSimFields(page.editor).number = sim_identifier;
}
async function save({ editor, went }: Page): Promise<void> {
  await editor.checkSettingsForSave();
  // Makes sure that the save went through to the opening of a page. A save that stopped halfway
  // could leave the list of messages empty for the wrong reason.
  expect(went).not.toEqual([]);
}
const reportOverNetwork = ({ editor }: Page) => void Object.assign(editor.panel, OVER_NETWORK);
function leaveDuringSave({ editor, leave }: Page): Promise<void> {
  const { send } = transport;
  transport.send = (request) => {
    // Leaves before the request is sent, so the rest of the save has to finish without a screen
    // and still tell about the former SIM.
    if (request.method === 'PUT') leave();
    return send(request);
  };
  return editor.checkSettingsForSave();
}
/**
 * Is told of a SIM that was activated here and that no saved system uses. The next text is for a
 * SIM that a system used until a save replaced it or moved the panel to the network.
 */
const LOST = `The SIM ${SPARE} is active and billed, but was not saved.`;
const FORMER = 'The former SIM 89148000000000005009 was not deactivated and is still billed.';

// A row has a description, the system, the steps in their order and the message expected after
// leaving. Rows without a message stand for SIMs that are in use, not billed or not this user's
// concern.
test.each<[what: string, id: number | 'new', steps: ((page: Page) => unknown)[], told?: string]>([
  ['was activated before the old number was typed again', 5009, [activateAndTakeBack], LOST],
  ['was activated before the old number was saved again', 5009, [activateAndTakeBack, save], LOST],
  ['was activated for a new system that is not saved', 'new', [activate], LOST],
  ['was replaced', 5009, [activate, save], FORMER],
  ['belongs to a panel that now reports over the network', 5009, [reportOverNetwork, save], FORMER],
  ['was activated for a panel that is saved with the network', 'new', [activate, reportOverNetwork, save], LOST],
  ['was replaced by a save that is still running', 5009, [activate, leaveDuringSave], FORMER],
  [
    'was deactivated here and replaced',
    5009,
    [({ editor }) => editor.getSimStatus(), ({ editor }) => editor.deactivateSIMwithValidations(), activate, save],
  ],
  [
    'was replaced because it is not active',
    5009,
    [
      ({ cloud, editor }) => cloud.turn('sim', { number: editor.panel.sim_identifier!, status: 'inactive' }),
      ({ editor }) => editor.getSimStatus(),
      activate,
      save,
    ],
  ],
  [
    'was replaced by a colleague',
    5009,
    [
      ({ cloud }) => {
        // The colleague makes this change, and the save here edits only the name. The former SIM
        // was not replaced by this user, who hears nothing of it.
        const control_system = { panels_attributes: [{ id: 5009, sim_identifier: SPARE }] };
        return cloud.me('PUT', 'apiUrl/v2/customers/2001/control_systems/5009', { control_system });
      },
      ({ editor }) => void (editor.controlSystem.name = 'Boat House 2'),
      save,
    ],
  ],
  ['is saved by its modem and not by its card', 5001, [({ editor }) => editor.getSimStatus(), save]],
  ['was activated by its card and saved by its modem', 'new', [(page) => activate(page, '89148000000000000001'), save]],
  ['was activated and deactivated', 'new', [activate, ({ editor }) => editor.deactivateSIMwithValidations()]],
  [
    'was activated by the save of a MicroSkyvane',
    'new',
    [
      ({ editor }) => {
        // For this model the SIM is only looked up here, without an activation. The save orders
        // that itself, and as the same save stores the number, nothing is left over.
        Object.assign(editor.panel, { hardware_model: 'MicroSkyvane', programming_type: 'MicroSkyvane' });
        useSimFields(editor).number = SPARE;
        return editor.getSimStatus();
      },
      save,
    ],
  ],
  [
    'was activated in a session that has ended',
    5009,
    [
      activate,
      () => {
        // Another token stands for another session. Whoever is signed in now is not told of a SIM
        // that was activated in the one before.
        UserService.auth_token = 'of another user';
      },
    ],
  ],
])('who leaves is told of a SIM that is billed without being used, if it %s', async (_, id, steps, told) => {
  const page = await open(id, id === 'new' ? 2002 : 2001);
  const { controlSystem, panel } = page.editor;
  controlSystem.name = 'Barn';
  if (id === 'new') {
    // A new system has neither a model nor an account yet, and could not be saved without them.
    const model = { hardware_model: 'ZN40', programming_type: 'ZN40' };
    Object.assign(panel, { ...model, comm_type: 'cell', account_prefix: 1, account_number: 4711 });
  }
  vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  alerts.length = 0;
  for (const step of steps) await step(page);
  page.leave();
  // The messages are written after the screen is gone, so the pending promises have to finish
  // first.
  await flushPromises();
  // A save may tell other things too, such as that the panel may still report as before. Only
  // messages about billing count here.
  expect(texts().filter((text) => text.includes('billed'))).toEqual(told ? [told] : []);
});

test('the message about a former SIM can deactivate it, and comes back if that does not happen', async () => {
  const page = await open(5009, 2001);
  const { cellular } = page.editor;
  reportOverNetwork(page);
  await save(page);
  page.leave();
  await flushPromises();
  const confirm = vi.spyOn(Popups, 'confirm');
  for (const [isSure, status] of [
    [false, 'active'],
    [true, 'inactive'],
  ] as const) {
    // Takes all alerts out of the list. The second round finds the message only if it was told
    // again after the user had said no in the first.
    const { action } = alerts.splice(0).find(({ text }) => text === FORMER)!;
    confirm.mockResolvedValueOnce(isSure);
    await action!.run();
    expect(cellular.status).toBe(status);
  }
  expect(texts()).toEqual(['The SIM 89148000000000005009 is deactivated']);
});

test('messages about open points close when their reason is gone', async () => {
  const { editor, leave } = await open(5015, 2003);
  const { comm_type, comm_address, serial_number } = editor.panel;
  async function saveWith(edit: object): Promise<void> {
    Object.assign(editor.panel, edit);
    await editor.saveAndStay();
    await flushPromises();
  }
  /** Checks the only new message, and returns whether it has closed since. */
  function told(text: string): () => boolean {
    let isOver = false;
    const [alert, ...others] = alerts.splice(0);
    expect([alert.text, others]).toEqual([expect.stringContaining(text), []]);
    // Notes when the message closes, so that the test can ask for it later without waiting.
    void alert.until!.then(() => (isOver = true));
    return () => isOver;
  }
  alerts.length = 0;
  for (const [edit, back, text] of [
    [OVER_NETWORK, { comm_type, comm_address }, 'may still report as before'],
    [{ serial_number: '00A0BEEF' }, { serial_number }, 'does not have the programming'],
  ] as const) {
    // Three saves for each kind of message: the change causes it, a save without edits neither
    // repeats nor closes it, and putting the old values back closes it.
    await saveWith(edit);
    const isOver = told(text);
    await saveWith({}); // says nothing again
    expect([alerts.length, isOver()]).toEqual([0, false]);
    await saveWith(back);
    expect([alerts.length, isOver()]).toEqual([0, true]);
  }
  await saveWith(OVER_NETWORK);
  // Drops the message that this save gives about reporting, as told() accepts only one. The one
  // about the SIM comes on leaving.
  alerts.length = 0;
  leave();
  await flushPromises();
  const isOver = told('still billed');
  // The panel uses its SIM again. The message closes although the screen is gone, so its end does
  // not depend on the mounted form.
  await saveWith({ comm_type, comm_address });
  expect(isOver()).toBe(true);
});

test('once a colleague has sent its programming to a new panel, no message and no button asks for that', async () => {
  // Only setTimeout is replaced, so that the minutes between two looks at the panel pass at once
  // while promises go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { cloud, editor } = await open(5013, 2002);
  editor.panel.serial_number = '00A0BEEF';
  alerts.length = 0;
  await editor.saveAndStay();
  let isOver = false;
  void alerts[0].until!.then(() => (isOver = true));
  await ControlSystemsService.getControlSystem(5013, 2002); // as its page does
  await vi.advanceTimersByTimeAsync(61_000);
  // After a minute without any change at the panel, the message is still open and the panel counts
  // as not connected.
  expect([isOver, UserService.panelConnected]).toEqual([false, false]);
  await cloud.turn('speed', { factor: 0 });
  // Goes straight to the cloud, as from a colleague's browser. The editor can learn of it only by
  // looking again, which the next minute brings about.
  await cloud.me('POST', 'jobsApiUrl/api/v1/InitialConnection/5013');
  await vi.advanceTimersByTimeAsync(60_000);
  await vi.waitUntil(() => isOver && UserService.panelConnected);
});

test('a plan that could not be sent is told: of a SIM that a colleague replaced, or of one that is not active', async () => {
  const { cloud, editor, went } = await open(5014, 2002);
  await editor.getSimStatus();
  choosePlans(editor.cellular, { selected_rate_plan: '315' });
  const control_system = { panels_attributes: [{ id: 5014, sim_identifier: '89148000000000078901' }] };
  // The SIM is replaced after the plan was chosen for the old one. The save must neither send that
  // plan to the new SIM nor drop it silently.
  await cloud.me('PUT', 'apiUrl/v2/customers/2002/control_systems/5014', { control_system });
  alerts.length = 0;
  await editor.checkSettingsForSave();
  expect(texts()).toEqual([expect.stringContaining('A colleague has given this system another SIM')]);

  // Now the look-up concerns the colleague's SIM, which is not active. Its plan can go out only
  // with an activation, and the message says so.
  await editor.getSimStatus();
  choosePlans(editor.cellular, { selected_rate_plan: '315' });
  alerts.length = 0;
  await editor.checkSettingsForSave();
  expect(texts()).toEqual([expect.stringContaining('sent with "Activate Cellular Device"')]);
  // Both saves opened the page, so a plan that was not sent does not hold up the rest.
  expect(went).toHaveLength(2);
});

test('a MicroSkyvane is saved while the plans can not be read, unless its SIM has to be activated', async () => {
  const { cloud, editor, stored } = await open(5024, 2011);
  const fail = () => cloud.turn('calls', { path: 'rate_plans', status: 503, times: 5 });
  await fail();
  editor.controlSystem.name = 'Barn';
  await editor.checkSettingsForSave();
  expect((await stored(5024)).name).toBe('Barn');

  // With an inactive SIM the save would have to activate it, and that needs the plans. It stops
  // before the system is written, so the record keeps Barn and not Shed.
  await cloud.turn('sim', { number: editor.panel.sim_identifier!, status: 'inactive' });
  editor.controlSystem.name = 'Shed';
  await editor.checkSettingsForSave();
  expect([texts().at(-1), (await stored(5024)).name]).toEqual(['Error getting SIM status', 'Barn']);
});

test('a MicroSkyvane whose SIM can not be looked up is not saved', async () => {
  const { cloud, editor, went } = await open(5013, 2002);
  // The hardware model stays as it was; it is the programming type that makes the save treat this
  // panel as a MicroSkyvane.
  Object.assign(editor.panel, { programming_type: 'MicroSkyvane', comm_type: 'cell', comm_address: '5035550123' });
  await cloud.turn('calls', { path: 'simsUrl', status: 503 });
  cloud.calls.length = 0;
  alerts.length = 0;
  await editor.checkSettingsForSave();
  expect(texts().at(-1)).toBe('Error getting SIM status');
  // Without the status nobody knows whether the SIM needs an activation, so nothing is written and
  // no page opens.
  expect([cloud.writes(), went]).toEqual([[], []]);
});

test.each([
  ['that nobody has looked up', undefined],
  ['that was taken out', ''],
])('a MicroSkyvane with a SIM %s is saved, and no activation is ordered', async (_, number) => {
  const { cloud, editor, went } = await open(5024, 2011);
  // An empty string is typed into the field, while undefined leaves the field and its SIM as they
  // are.
  if (number !== undefined) useSimFields(editor).number = number;
  vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  cloud.calls.length = 0;
  alerts.length = 0;
  await editor.checkSettingsForSave();
  // The save neither tells anything nor orders an activation, and it opens the page once.
  expect([texts(), cloud.calls.filter((call) => call.includes('activate')), went.length]).toEqual([[], [], 1]);
});

test('what is wrong stands at its field; what has none is told', async () => {
  const { editor, wrong } = await open(5013, 2002);
  const { controlSystem } = editor;
  alerts.length = 0;
  // In turn: the name has a field, so the error of the panels beside it is not told; panels_base
  // gives its first text; panels alone gives the general message; city has no field in this form,
  // so the whole answer is shown.
  const refusals: Record<string, string[]>[] = [
    { name: ['is taken'], panels: ['is invalid'] },
    { panels_base: ['No more panels', 'Second'], panels: ['is invalid'] },
    { panels: ['is invalid'] },
    { city: ['is missing'] },
  ];
  for (const errors of refusals) {
    controlSystem.errors = errors;
    // The errors reach the fields with the next update, not at the assignment.
    await nextTick();
    // The error is gone from the field as soon as the next refusal does not name it, and it is
    // shown with capitals.
    expect(wrong('name')).toBe('name' in errors ? 'Is Taken' : undefined);
  }
  // Four refusals give three alerts, as the first one stands at its field.
  expect(texts()).toEqual([
    'No more panels',
    'Unknown Error editing Control System.',
    JSON.stringify({ data: { errors: { city: ['is missing'] } } }),
  ]);
});
