/*
 * Tests the work on a panel's SIM through an opened editor: lookup, activation, deactivation, the
 * question before a save, and the polling of FirstNet SIMs. A test usually opens a system, writes
 * a SIM into its panel, looks it up with `getSimStatus` and then checks the record, the popups or
 * the requests. `cloud` plays the server: `calls` lists what was sent, and `turn` changes a SIM or
 * the answer to a path beforehand. The looked-up SIM is shared through
 * `ControlSystemsService.sim`, where tests also choose plans. `leave` ends the screen, and with it
 * the polling.
 */
import { noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { Popups } from '@/common/ui/popups';
import { afterEach, expect, test, vi } from 'vitest';
import { nextTick } from 'vue';
import { ControlSystemsService } from '../control-systems-service';
import { fieldRules } from './field-rules';
import { saving } from './saving';
import { simWork } from './sim';
import { useSimFields } from './sim-fields';
import { openEditor } from './testing';

// Also runs after a failed test, so that neither fake timers nor a replaced popup reach the next
// one.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const MODULES = [fieldRules, simWork, saving];

/** A new system of O'Neil's with that SIM. */
async function withSim(sim_identifier: string, model = 'ZN40') {
  // The SIM is only written into the record here. Nothing is known about it until a test looks it
  // up.
  const opened = await openEditor(MODULES, 'new', 2002);
  const { panel, controlSystem } = opened.editor;
  controlSystem.name = 'Barn';
  Object.assign(panel, { programming_type: model, hardware_model: model, comm_type: 'cell', sim_identifier });
  return opened;
}

// The serial number is the last eight characters in capitals. The account is the last five digits,
// less 40000 if above 65535: 78901 gives 38901, while 12345 stays. For a modem number that begins
// with "a1", the last four characters are read as hexadecimal: bcde is 48350. The last text has
// seven characters, one too few, so nothing is set.
test.each([
  ['89148000000000078901', { serial_number: '00078901', account_number: 38901 }],
  ['89148000000000012345', { serial_number: '00012345', account_number: 12345 }],
  ['a100000fffffbcde', { serial_number: 'FFFFBCDE', account_number: 48350 }],
  ['1234567', { serial_number: null, account_number: null }],
])('the SIM %s gives a MicroSkyvane its numbers', async (number, numbers) => {
  const { editor } = await withSim(number, 'MicroSkyvane');
  editor.simChanged(number);
  expect(editor.panel).toMatchObject(numbers);
  // The account is emptied first, as a filled one would be kept anyway. With this feature only the
  // serial number follows the SIM, otherwise the account would become 11111.
  Object.assign(editor.panel, { account_number: null });
  UserService.dealerInfo!.allow_loftvane = true;
  editor.simChanged('89148000000000011111');
  expect(editor.panel).toMatchObject({ serial_number: '00011111', account_number: null });
});

test('the serial number of a stored MicroSkyvane follows only an edit of its SIM', async () => {
  const { editor } = await openEditor(MODULES, 5024, 2011);
  const { controlSystem, panel } = editor;
  const { sim_identifier } = panel;
  // Has to be set before `noteRead`, as the serial number of the stored system is what must
  // survive the lookup and come back later.
  panel.serial_number = '00A05024';
  noteRead(controlSystem);
  await editor.getSimStatus();
  expect(panel.serial_number).toBe('00A05024');
  // The order matters: the first SIM replaces the serial number, so the second row shows that
  // typing the stored SIM again brings the stored number back.
  for (const [sim, serial] of [
    ['89148000000000078901', '00078901'],
    [sim_identifier, '00A05024'],
  ]) {
    panel.sim_identifier = sim!;
    await editor.getSimStatus();
    expect(panel.serial_number).toBe(serial);
  }
});

test('a SIM that nobody knows is activated, and the panel has its phone number', async () => {
  const { editor, cloud } = await withSim('');
  // Without a number, `getSimStatus` returns before it notes the request.
  await editor.getSimStatus();
  expect(editor.simStatusRequested).toBe(false);
  editor.panel.sim_identifier = '89148000000000000001';
  await editor.getSimStatus();
  expect(editor.simStatusRequested).toBe(true);
  expect(ControlSystemsService.sim).toMatchObject({ status_type: 'new', isAvailable: true });

  // Emptied so that the next check proves that a form with errors sends nothing.
  cloud.calls.length = 0;
  Object.assign(ControlSystemsService.sim, { selected_rate_plan: '313', selected_text_plan: '0' });
  expect(await editor.activateSIMwithValidations()).toBe(false);
  expect([cloud.calls, editor.controlSystem.errors]).toEqual([[], { panels_account_number: [expect.any(String)] }]);
  editor.panel.account_number = 4711;
  // True only means that the form had no errors. A failed activation would also give true, so the
  // status is checked separately.
  expect(await editor.activateSIMwithValidations()).toBe(true);
  expect(ControlSystemsService.sim.status_type).toBe('active');
  expect(editor.panel.comm_address).toMatch(/^\d{10}$/);

  editor.cellular.registered.length = 0; // as if it was entered again
  const ask = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  // The name is still the one that the SIM was registered with, so nobody is asked. After the
  // change to "Stable" the registration for "Barn" counts as another system's, and the answer No
  // forbids the save.
  expect([await editor.maySaveSim(), ask.mock.calls]).toEqual([true, []]);
  editor.controlSystem.name = 'Stable';
  expect([await editor.maySaveSim(), ask.mock.calls]).toEqual([
    false,
    [[expect.any(String), expect.stringContaining('Barn'), 'Save']],
  ]);
});

test('a panel in the network keeps its address when a template asks for its SIM', async () => {
  const { editor } = await withSim('89148000000000000001');
  // With this connection, `comm_address` holds a network address, which the phone number of the
  // activated SIM must not replace.
  Object.assign(editor.panel, { comm_type: 'network', comm_address: '192.168.1.50', account_number: 4711 });
  await editor.getSimStatus();
  Object.assign(ControlSystemsService.sim, { selected_rate_plan: '313', selected_text_plan: '0' });
  await editor.activateSIMwithValidations();
  expect(ControlSystemsService.sim.status_type).toBe('active');
  expect(editor.panel.comm_address).toBe('192.168.1.50');
});

test('a number that nobody has looked up has no status, and its SIM is not deactivated', async () => {
  const { editor } = await withSim('');
  const fields = useSimFields(editor);
  const shown = () => [fields.status, fields.hasPlans, fields.canDeactivate];
  fields.number = '866425030005014';
  await editor.getSimStatus();
  const number = fields.number;
  expect(shown()).toEqual(['Active', true, true]);
  fields.number = '89148000000000000001';
  expect(shown()).toEqual(['', false, false]);
  // No second lookup is needed: the number is again the one that was looked up, so its status and
  // plans count once more.
  fields.number = number;
  expect(shown()).toEqual(['Active', true, true]);
});

test('of a SIM under another licence the user is told', async () => {
  const tell = vi.spyOn(Popups, 'tell').mockResolvedValue(undefined);
  const { editor } = await withSim('89148000000000000004');
  await editor.getSimStatus();
  expect(tell).toHaveBeenCalledWith(expect.stringContaining('Another License Key'), expect.anything(), 'OK');
});

test('what is found after the screen was left does not reach the record', async () => {
  const { editor, leave } = await withSim('866425030005014');
  // Not awaited yet, so that the screen is left while the answer is still on its way.
  const look = editor.findSIM('866425030005014');
  leave();
  await look;
  expect(editor.panel).toMatchObject({ sim_identifier: '866425030005014', comm_address: null });
});

test('a deactivated SIM is saved with its system, one that is refused is not', async () => {
  const { editor, cloud, leave } = await openEditor(MODULES, 5014, 2002);
  const saves = () => cloud.calls.filter((call) => call.startsWith('PUT'));
  await editor.getSimStatus();
  editor.controlSystem.name = 'Empty Garage';
  await editor.deactivateSIMwithValidations();
  expect(ControlSystemsService.sim.status_type).toBe('inactive');
  // Counted over the whole test: the deactivation adds one save, and the refused one below must
  // leave it at one.
  expect(saves()).toHaveLength(1);
  await cloud.turn('sim', { number: editor.panel.sim_identifier, status: 'refuse' });
  await editor.deactivateSIMwithValidations();
  expect(saves()).toHaveLength(1);
  leave();
});

// 422 is a refusal, which ends the polling. With 503 or no answer at all (0), the change may have
// been made all the same, so polling continues and the buttons stay locked.
test.each([
  ['activate', 'inactive', 422, false],
  ['activate', 'inactive', 503, true],
  ['deactivate', 'active', 422, false],
  ['deactivate', 'active', 0, true],
] as const)(
  'to %s a FirstNet SIM that is %s, answered with %i, leaves it pending: %s',
  async (way, is, status, stays) => {
    const number = '89011000000000000006';
    const { editor, cloud, leave } = await withSim(number);
    // Set before the lookup, which has to find this status.
    await cloud.turn('sim', { number, status: is });
    editor.panel.account_number = 4711;
    await editor.getSimStatus();
    ControlSystemsService.sim.selected_rate_plan = 'FIRSTNET BACKUP';
    await cloud.turn('calls', { path: `/sims/${way}`, status });
    await (way === 'activate' ? editor.activateSIMwithValidations() : editor.deactivateSIMwithValidations());
    // The status returns to what it was before the attempt. That alone doesn't stop the polling,
    // so the next check depends on the kind of failure.
    await expect.poll(() => ControlSystemsService.sim.status_type).toBe(is);
    expect(editor.disableButtonFirstNet).toBe(stays);
    leave();
  },
);

/**
 * Active and registered for account 1-5001, Main Lodge, unless a test turns it.
 */
const LODGE = '89148000000000005001';
type Opened = Awaited<ReturnType<typeof openEditor>>;
/** A cellular system with that SIM, or with its own. */
async function openWith(id: number | 'new', sim?: string): Promise<Opened> {
  // The SIM is replaced only after opening, so `maySaveSim` sees it as typed. A stored system
  // keeps its own name and account, and only missing ones are filled in.
  const opened = await openEditor(MODULES, id, 2002);
  const { controlSystem, panel } = opened.editor;
  controlSystem.name ??= 'Barn';
  Object.assign(panel, { comm_type: 'cell', account_number: panel.account_number ?? 4711 });
  if (sim) panel.sim_identifier = sim;
  return opened;
}

test.each([
  ['new', true],
  ['new', false],
  [5014, false],
] as const)(
  'before a live SIM of another system is saved with system %s the user is asked once, looked up or not: %s',
  async (id, isLookedUp) => {
    const { editor, leave } = await openWith(id, LODGE);
    if (isLookedUp) await editor.getSimStatus();
    const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValueOnce(false).mockResolvedValue(true);
    // The calls run one after another. No is not remembered, so the second call asks again. Yes is
    // remembered for this number, so the third doesn't ask.
    expect([await editor.maySaveSim(), await editor.maySaveSim(), await editor.maySaveSim()]).toEqual([
      false,
      true,
      true,
    ]);
    const question = [expect.any(String), expect.stringContaining('account 1-5001, Main Lodge'), 'Save'];
    expect(confirm.mock.calls).toEqual([question, question]);
    leave();
  },
);

test('whoever is about to deactivate the SIM of another system is told so', async () => {
  const { editor, leave } = await openWith('new', LODGE);
  await editor.getSimStatus();
  // The answer No ends it after the question, so nothing is deactivated.
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  await editor.openDeactivateModal();
  expect(confirm.mock.calls[0][1]).toContain('registered for account 1-5001, Main Lodge');
  leave();
});

test.each([
  [LODGE, ['System Name (Main Lodge)', 'Account Number (5001)']],
  ['89148000000000000007', ['System Name', 'Account Number']], // registered for nobody
])('to deactivate the SIM %s in a new system it needs %j', async (number, needs) => {
  const { editor, leave } = await withSim(number);
  editor.controlSystem.name = '';
  await editor.getSimStatus();
  const fields = useSimFields(editor);
  // The receiver isn't listed, as the new panel already has one.
  expect(fields.missingToDeactivate).toEqual(needs);
  editor.controlSystem.name = 'Main Lodge';
  editor.panel.account_number = 5001;
  expect(fields.missingToDeactivate).toEqual([]);
  leave();
});

// Each `way` brings about its situation after the system was opened and before the save is asked
// for.
test.each<[what: string, id: number | 'new', sim: string | undefined, way: (at: Opened) => unknown]>([
  [
    'a SIM that is not active any more',
    'new',
    LODGE,
    ({ cloud }) => cloud.turn('sim', { number: LODGE, status: 'inactive' }),
  ],
  [
    'a SIM whose past can not be read',
    'new',
    LODGE,
    ({ cloud }) => cloud.turn('calls', { path: '/sims/history', status: 0 }),
  ],
  [
    'its own SIM, and another name and account',
    5014,
    undefined,
    async ({ editor }) => {
      // The SIM is the one the system was opened with, so its own registration doesn't count as
      // another system's, even though name and account now differ.
      await editor.getSimStatus();
      editor.controlSystem.name = 'Shed';
      editor.panel.account_number = 777;
    },
  ],
  [
    'its own SIM, whose registration has the account from before a change',
    5014,
    undefined,
    async ({ editor }) => {
      // Saved before the lookup, as a save only changes the registration of a SIM that was looked
      // up. The old account therefore stays registered.
      editor.panel.account_number = 777;
      await editor.controlSystem.save();
      await editor.getSimStatus();
    },
  ],
  [
    'an account that was changed after its SIM was activated',
    'new',
    '89148000000000000001',
    async ({ editor }) => {
      // The SIM is registered from this screen with the first account, so the later one raises no
      // question.
      await editor.getSimStatus();
      ControlSystemsService.sim.selected_rate_plan = '313';
      await editor.activateSIMwithValidations();
      editor.panel.account_number = 4712;
    },
  ],
])('with %s nobody is asked before system %s is saved', async (_, id, sim, way) => {
  // If a question came up after all, this No would also make `maySaveSim` false.
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  const opened = await openWith(id, sim);
  await way(opened);
  expect([await opened.editor.maySaveSim(), confirm.mock.calls]).toEqual([true, []]);
  opened.leave();
});

test('a FirstNet SIM is asked for every three minutes, until it has changed', async () => {
  const { editor, leave } = await withSim('89011000000000000006');
  await editor.getSimStatus();
  // After the lookup, which needs real time, but before the polling starts, as its interval must
  // run on the fake clock.
  vi.useFakeTimers();
  const ask = vi.fn<() => Promise<void>>(async () => {});
  const { sim } = ControlSystemsService;
  // Waits a tick because the status is watched, and the watcher that ends the polling runs only
  // then.
  const isLockedAt = async (status: string) => {
    sim.status_type = status;
    await nextTick();
    return editor.disableButtonFirstNet;
  };
  editor.pollFirstNetStatus(ask);
  // Neither status ends the polling: "Activating" is a passing text, and "inactive" is what the
  // SIM had when the polling began.
  expect([await isLockedAt('Activating'), await isLockedAt('inactive')]).toEqual([true, true]);
  // Two pauses of 180000 ms, so two requests.
  await vi.advanceTimersByTimeAsync(360_000);
  expect(ask).toHaveBeenCalledTimes(2);
  expect(await isLockedAt('active-pending')).toBe(false);

  // Starts again from "active-pending". Leaving the screen has to stop the interval, so the count
  // stays at two.
  editor.pollFirstNetStatus(ask);
  leave();
  await vi.advanceTimersByTimeAsync(360_000);
  expect(ask).toHaveBeenCalledTimes(2);
});
