import { transport } from '@/common/api/http';
import type { Form } from '@/common/forms/form';
import { appProperties } from '@/common/config/app-properties';
import { programmingCloud } from '@/common/programming/testing';
import { useRouter } from '@/common/router/current';
import { openSystem } from '../testing';
import { alerts } from '@/common/ui/alerts';
import { restoreDrafts, mayLeave, collectDrafts } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { afterEach, expect, test, vi } from 'vitest';
import { effectScope, nextTick, reactive } from 'vue';
import { ControlSystemsService } from '../control-systems-service';
import { MoveSystemToCustomerService } from '../move-system-to-customer-service';
import { useControlSystemEditor } from './editor';
import { useSimFields } from './sim-fields';

afterEach(() => void vi.restoreAllMocks());

const CELL_ID = 'competitor_cell_identifier';
const texts = () => alerts.map(({ text, json }) => text ?? JSON.stringify(json));

/** The editor on the site, with a form that has these two fields. */
async function open(id: number | 'new', customerId: number, changes?: object) {
  const cloud = await programmingCloud();
  if (changes)
    await cloud.me('PUT', `apiUrl/v2/customers/${customerId}/control_systems/${id}`, { control_system: changes });
  appProperties.type = 'tradewell';
  const went: unknown[] = [];
  const note = (...[to, params]: unknown[]) => void went.push(params ?? to);
  useRouter({ current: { value: { params: {} } }, closeTo: note, rename: note, refresh: () => {} });
  await openSystem(id, customerId);
  const wrong = reactive<Record<string, unknown>>({ name: false, [CELL_ID]: false });
  const form = reactive({
    dirty: false,
    pristine: () => void (form.dirty = false),
    edits: () => [],
    within: () => [],
    check: () => false,
    set(name: string, _: string, words: unknown) {
      if (name in wrong) wrong[name] = words;
    },
    control: (name: string) => (name in wrong ? { dirty: false, lead() {} } : undefined),
  });
  const screen = effectScope();
  const editor = screen.run(() => useControlSystemEditor(form as never as Form))!;
  const stored = async (system: number) =>
    (await cloud.me('GET', `apiUrl/v2/customers/${customerId}/control_systems/${system}/edit`)).data.control_system;
  return { cloud, editor, form, wrong, went, stored, leave: () => screen.stop() };
}

test('what nobody saved goes with the form, for all who use the system', async () => {
  const { editor, form, leave } = await open(5013, 2002);
  const { controlSystem } = editor;
  expect(await mayLeave()).toBe(true);
  const ask = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  controlSystem.services_manager.geofencing_enabled = !controlSystem.services_manager.geofencing_enabled;
  expect(await mayLeave()).toBe(false);
  controlSystem.name = 'typed';
  form.dirty = true;
  expect([await mayLeave(), ask.mock.calls.length]).toEqual([false, 2]);
  leave();
  expect(ControlSystemsService.currentControlSystem.name).toBe("O'Neil Home");
  expect(await mayLeave()).toBe(true);
});

test('after a session ended, what was edited stands beside what a colleague changed; the key of the panel is kept nowhere', async () => {
  const { editor, form, leave } = await open(5013, 2002);
  await nextTick();
  const { controlSystem } = editor;
  const { geofencing_enabled } = controlSystem.services_manager;
  controlSystem.services_manager.geofencing_enabled = !geofencing_enabled;
  Object.assign(editor.panel, { account_number: 77, remote_key: 'TYPED' });
  editor.panel.sensor_activity_zones[2].tracked = true;
  form.dirty = true;
  const typed = collectDrafts();
  leave();
  restoreDrafts(typed);

  const { editor: next } = await open(5013, 2002, { billing_information: 'by a colleague' });
  await nextTick();
  const { services_manager, billing_information, panel } = next.controlSystem;
  expect([services_manager.geofencing_enabled, billing_information]).toEqual([!geofencing_enabled, 'by a colleague']);
  expect(panel).toMatchObject({ account_number: 77, remote_key: 'K5013' });
  expect(panel!.sensor_activity_zones[2].tracked).toBe(true);
});

test.each(['simsUrl/sims/modify', 'control_systems/5014'])(
  'who leaves during a save, at %s, loses nothing',
  async (path) => {
    const { editor, leave, stored } = await open(5014, 2002);
    const { controlSystem } = editor;
    await editor.getSimStatus();
    controlSystem.name = 'Barn';
    const { send } = transport;
    transport.send = (request) => {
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
    if (request.method === 'PUT') controlSystem.name = 'Barn 2';
    return send(request);
  };
  await editor.checkSettingsForSave();
  expect([went, controlSystem.name, (await stored(5013)).name]).toEqual([[], 'Barn 2', 'Barn']);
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
  expect([went, wrong[CELL_ID]]).toEqual([[{ control_system_id: String(id) }], 'Duplicate Competitor Cell Identifier']);

  competitorUpgradeInfo.CompetitorCellId = '5035550198';
  await editor.checkSettingsForSave();
  expect(went[1]).toMatchObject({ control_system_id: id });
  expect(cloud.calls.filter((call) => call === 'POST customers/2002/control_systems')).toHaveLength(1);
  const rebate = `dealerApiUrl/api/v1/CompetitorUpgrades/Dealer/741/ControlSystem/${id}`;
  expect((await cloud.me('GET', rebate)).data.CompetitorCellId).toBe('5035550198');
});

test('doors that are new in Advanced Reports tell when they are opened, once the system is saved', async () => {
  const { cloud, editor } = await open(5001, 2001);
  const reporting = async () => {
    const { device_informations } = await cloud.loadPanel(5001, ['device_informations']);
    return device_informations!.filter(({ door_rts }) => door_rts === 'Y').map(({ name }) => name);
  };
  expect(await reporting()).toEqual([]);
  editor.panel.device_informations.find(({ name }) => name === 'WAREHOUSE DOOR')!.tracked = true;
  const { name } = editor.controlSystem;
  editor.controlSystem.name = null;
  await expect(editor.saveControlSystem()).rejects.toHaveProperty('name');
  expect(await reporting()).toEqual([]);
  editor.controlSystem.name = name;
  await editor.saveControlSystem();
  await expect.poll(reporting).toEqual(['WAREHOUSE DOOR']);
});

test.each([
  ['ZN40', '220', { door_edit_enabled: true, door_access_level: null, real_time_events_enabled: false }],
  ['ZN40', '650', { door_edit_enabled: false, door_access_level: null, real_time_events_enabled: false }],
  ['ZQ580', '212', { door_edit_enabled: true, door_access_level: 'all', real_time_events_enabled: true }],
])('of the doors a %s with firmware %s keeps what it can do', async (hardware_model, software_version, kept) => {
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
  ControlSystemsService.sim.selected_rate_plan = '313';
  editor.controlSystem.services_manager.real_time_events_enabled = true;
  editor.panel.sim_identifier = '89148000000000000001';
  cloud.calls.length = 0;
  const ask = vi.spyOn(Popups, 'confirm').mockResolvedValueOnce(true).mockResolvedValueOnce(false);
  await editor.checkSettingsForSave();
  expect(ask.mock.calls.map(([title]) => title)).toEqual([
    'Advanced Reports Will Be Disabled',
    'SIM Status Not Requested',
  ]);
  expect([cloud.writes(), went]).toEqual([[], []]);
  ask.mockResolvedValue(true);
  await editor.checkSettingsForSave();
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
  const ask = vi.spyOn(Popups, 'confirm').mockResolvedValueOnce(false).mockResolvedValue(true);
  cloud.calls.length = 0;
  await editor.checkSettingsForSave();
  expect(cloud.writes()).toEqual([]);
  await editor.checkSettingsForSave();
  await editor.getSimStatus();
  expect(editor.cellular.holder).toBe("account 1-5014, O'Neil Garage");
  await editor.checkSettingsForSave();
  expect(ask).toHaveBeenCalledTimes(2);
});

test.each([
  ['known by its modem', 5007],
  ['known by its card', 5008],
])('a SIM that a colleague has put in stays, and the old one, %s, is not registered again', async (_, id) => {
  const { cloud, editor, stored } = await open(id, 2001);
  const theirs = { sim_identifier: '89148000000000078901', comm_address: '5035550999' };
  const control_system = { panels_attributes: [{ id, ...theirs }] };
  await cloud.me('PUT', `apiUrl/v2/customers/2001/control_systems/${id}`, { control_system });
  editor.controlSystem.name = 'Barn';
  cloud.calls.length = 0;
  await editor.saveControlSystem();
  expect(cloud.writes()).toHaveLength(1);
  expect(await stored(id)).toMatchObject({ name: 'Barn', panels: [theirs] });
});

test('a system that a colleague has moved to another customer is saved there, and its page opens', async () => {
  const { cloud, editor, went } = await open(5013, 2002);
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
  expect(editor.panel.comm_address).toBe(number);
  await cloud.turn('sim', { number, status: 'active' });
  editor.controlSystem.name = 'Barn';
  await editor.saveControlSystem();
  expect(await stored(5009)).toMatchObject({ name: 'Barn', panels: [{ comm_address: '3505550109' }] });
});

test.each([
  ['', false],
  ['rate_plan', true],
])('a refresh saves the system; what waits then for the whole form is "%s"', async (waiting, isDirty) => {
  const { editor, form } = await open(5013, 2002);
  editor.controlSystem.name = 'Barn';
  Object.assign(form, { dirty: true, edits: () => (waiting ? [['313', waiting]] : []) });
  await editor.refreshZones();
  expect(form.dirty).toBe(isDirty);
});

test('a plan that the carrier refuses does not keep the rest from being saved, and both are told', async () => {
  const { cloud, editor, stored } = await open(5014, 2002);
  await editor.getSimStatus();
  await cloud.turn('sim', { number: editor.panel.sim_identifier!, status: 'refuse' });
  alerts.length = 0;
  editor.controlSystem.name = 'Workshop';
  await editor.checkSettingsForSave();
  expect(texts()).toEqual(['The plan of the SIM was not changed, the rest was saved: Refused by the carrier']);
  expect((await stored(5014)).name).toBe('Workshop');
});

test.each([
  ['', '89148000000000005015'],
  ['5035550199', '5035550199'],
])(
  'with another SIM the phone number "%s" that was typed is saved as %s, and never that of the old SIM',
  async (typed, saved) => {
    const { editor, stored } = await open(5014, 2002);
    vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
    await editor.getSimStatus();
    useSimFields(editor).number = '89148000000000005015';
    if (typed) editor.panel.comm_address = typed;
    await editor.checkSettingsForSave();
    expect((await stored(5014)).panels[0].comm_address).toBe(saved);
  },
);

test('a plan that could not be sent is told: of a SIM that a colleague replaced, or of one that is not active', async () => {
  const { cloud, editor, form, went } = await open(5014, 2002);
  const chosen = { rate_plan: { dirty: true, lead() {} } };
  form.control = (name: string) => chosen[name as keyof typeof chosen];
  await editor.getSimStatus();
  const control_system = { panels_attributes: [{ id: 5014, sim_identifier: '89148000000000078901' }] };
  await cloud.me('PUT', 'apiUrl/v2/customers/2002/control_systems/5014', { control_system });
  alerts.length = 0;
  await editor.checkSettingsForSave();
  expect(texts()).toEqual([expect.stringContaining('A colleague has given this system another SIM')]);

  await editor.getSimStatus();
  alerts.length = 0;
  await editor.checkSettingsForSave();
  expect(texts()).toEqual([expect.stringContaining('sent with "Activate Cellular Device"')]);
  expect(went).toHaveLength(2);
});

test('a MicroSkyvane is saved while the plans can not be read, unless its SIM has to be activated', async () => {
  const { cloud, editor, stored } = await open(5024, 2011);
  const fail = () => cloud.turn('calls', { path: 'rate_plans', status: 503, times: 5 });
  await fail();
  editor.controlSystem.name = 'Barn';
  await editor.checkSettingsForSave();
  expect((await stored(5024)).name).toBe('Barn');

  await cloud.turn('sim', { number: editor.panel.sim_identifier!, status: 'inactive' });
  editor.controlSystem.name = 'Shed';
  await editor.checkSettingsForSave();
  expect([texts().at(-1), (await stored(5024)).name]).toEqual(['Error getting SIM status', 'Barn']);
});

test('a MicroSkyvane whose SIM can not be looked up is not saved', async () => {
  const { cloud, editor, went } = await open(5013, 2002);
  Object.assign(editor.panel, { programming_type: 'MicroSkyvane', comm_type: 'cell', comm_address: '5035550123' });
  await cloud.turn('calls', { path: 'simsUrl', status: 503 });
  cloud.calls.length = 0;
  alerts.length = 0;
  await editor.checkSettingsForSave();
  expect(texts().at(-1)).toBe('Error getting SIM status');
  expect([cloud.writes(), went]).toEqual([[], []]);
});

test.each([
  ['that nobody has looked up', undefined],
  ['that was taken out', ''],
])('a MicroSkyvane with a SIM %s is saved, and no activation is ordered', async (_, number) => {
  const { cloud, editor, went } = await open(5024, 2011);
  if (number !== undefined) useSimFields(editor).number = number;
  vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  cloud.calls.length = 0;
  alerts.length = 0;
  await editor.checkSettingsForSave();
  expect([texts(), cloud.calls.filter((call) => call.includes('activate')), went.length]).toEqual([[], [], 1]);
});

test('what is wrong stands at its field; what has none is told', async () => {
  const { editor, wrong } = await open(5013, 2002);
  const { controlSystem } = editor;
  alerts.length = 0;
  const refusals: Record<string, string[]>[] = [
    { name: ['is taken'], panels: ['is invalid'] },
    { panels_base: ['No more panels', 'Second'], panels: ['is invalid'] },
    { panels: ['is invalid'] },
    { city: ['is missing'] },
  ];
  for (const errors of refusals) {
    controlSystem.errors = errors;
    await nextTick();
    expect(wrong.name).toBe('name' in errors && 'Is Taken');
  }
  expect(texts()).toEqual([
    'No more panels',
    'Unknown Error editing Control System.',
    JSON.stringify({ data: { errors: { city: ['is missing'] } } }),
  ]);
});
