/*
 * Drives SystemSim through look-ups, activations, changes and deactivations against a cloud whose
 * fetch replaces the transport. Tests use turn to set a SIM's status or to disturb a call before
 * the step they check, then compare the SIM's state, the panel and the alerts. Cloud and alerts
 * are shared by the tests, so both are renewed before each one. Two tables at the end check names
 * and modem kinds without a look-up.
 */
import { transport } from '@/common/api/http';
import type { Sim } from '@/common/api/sims';
import { LTE_CARRIER_TYPE } from '@/common/config/validation-patterns';
import { isEdited, noteRead } from '@/common/lib/record-edits';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { createCloud } from '../../../cloud/cloud';
import { SimManagementService } from './sim-management-service';
import { systemSim, type SystemWithSim } from './system-sim';

let cloud: ReturnType<typeof createCloud>;
/**
 * Goes to the cloud directly, not through the transport. It reads the variable at each call, and
 * so reaches the cloud of the running test.
 */
const turn = (name: string, fields: object) =>
  cloud.fetch(new Request(`http://x/cloud/console/${name}`, { method: 'POST', body: JSON.stringify(fields) }));

beforeEach(() => {
  cloud = createCloud();
  transport.send = cloud.fetch;
  alerts.length = 0;
});

/**
 * The first 16 digits of a card number. Four more pick the SIM: 5001 gives 89148000000000005001.
 */
const V = '8914800000000000';
/**
 * Fields in panel are merged into the one panel, while those in more replace whole fields of the
 * system.
 */
const system = (panel: object = {}, more: object = {}): SystemWithSim => ({
  name: 'Home',
  panel_index: 0,
  panels: [{ account_prefix: 1, account_number: 5001, programming_type: 'ZQ580', hardware_model: 'ZQ580', ...panel }],
  ...more,
});
/**
 * The dealer's licence is 12. A SIM under another one becomes "unauthorized".
 */
const open = (...from: Parameters<typeof system>) => systemSim(system(...from), () => '12');

test('the dealer’s own SIM is found by its card, with its plans', async () => {
  const own = open();
  await own.findSim(`${V}5001`);
  const { status_type, isAvailable, selected_rate_plan, selected_text_plan } = own.sim;
  expect({ status_type, isAvailable, selected_rate_plan, selected_text_plan }).toEqual({
    status_type: 'active',
    isAvailable: true,
    selected_rate_plan: '313',
    selected_text_plan: '0',
  });
  // The look-up was by card, but for a VERIZON_V1 modem take prefers the IMEI, and putFound writes
  // that into the panel.
  expect(own.panel).toMatchObject({ sim_carrier: 'Verizon', modem_standard: 'LTE', sim_identifier: '355155080005001' });
});

test('looking a SIM up is no edit of its system', async () => {
  const own = open({ sim_identifier: `${V}5014` });
  // Has to come before the look-up: nameModem puts the carrier and the modem into the panel and
  // into this noted record alike, so they do not differ.
  noteRead(own.system);
  await own.findSim(`${V}5014`);
  expect([own.panel.sim_carrier, isEdited(own.system)]).toEqual(['Verizon', false]);
});

// "unauthorized" comes from take, because of the licence. "invalid / unknown" comes from getPlans,
// when the rate plans or the text plans are empty.
test.each([
  [`${V}0001`, 'new', true],
  [`${V}0004`, 'unauthorized', false],
  [`${V}0007`, 'active', true],
  [`${V}0008`, 'invalid / unknown', false],
])('SIM %s is %s', async (number, status, isAvailable) => {
  const found = open();
  await found.findSim(number);
  expect([found.sim.status_type, found.sim.isAvailable]).toEqual([status, isAvailable]);
});

test('a number that is typed as it stands on the card is that of the dealer’s own SIM', async () => {
  const own = open();
  // findSim sends the number through ungrouped first, so the search gets it without spaces and
  // hyphen.
  await own.findSim('8914 8000-0000 0000 5001');
  expect([own.sim.status_type, own.sim.identifier]).toEqual(['active', `${V}5001`]);
});

test.each([
  ['12', 'own'], // the other licence contains it
  ['4123', 'other'],
  [undefined, 'other'],
])('of two records of one SIM the licence %s has its %s', (licence, identifier) => {
  const record = (name: string, key: string, days: number): Sim => ({
    identifier: name,
    status_type: 'active',
    license: { key },
    created_at: new Date(days * 86_400_000).toISOString(),
  });
  // The second record is one day newer. Licence 12 still gets the older one, because the licence
  // is looked at before the age. Without a licence both count as own, and the newer wins.
  const found = SimManagementService.getCorrectSimFromList(
    [record('own', '12', 1), record('other', '4123', 2)],
    licence,
  );
  expect(found?.identifier).toBe(identifier);
});

test('a SIM whose past can not be read keeps its plan', async () => {
  const own = open();
  await turn('calls', { path: '/sims/history', status: 503 });
  await own.findSim(`${V}5001`);
  // If the history fails, findSim ends without waiting for the plans, so they may arrive later.
  // The plan 313 was already read from the SIM's own record by take.
  await expect.poll(() => own.sim.rate_plans?.length).toBeGreaterThan(1);
  expect([own.sim.selected_rate_plan, own.ratePlan, own.holder]).toEqual(['313', '313', '']);
});

test('a new SIM has its phone number at once, and stays pending for a while', async () => {
  const fresh = open();
  await fresh.findSim(`${V}0001`);
  fresh.sim.selected_rate_plan = '315';
  await fresh.activateSIM();
  // activateSIM ends with a look-up that replaces the state, so these values come from the service
  // and not from the choice above.
  expect(fresh.sim).toMatchObject({ status_type: 'active-pending', rate_subplan: '315', msisdn: '5035550201' });
  await turn('sim', { number: `${V}0001` });
  await fresh.deactivateSIM();
  expect(fresh.sim.status_type).toBe('inactive-pending');
});

test('without a plan nothing is activated', async () => {
  const known = open();
  await known.findSim('89148000000000078901');
  await expect(known.activateSIM()).rejects.toThrow('A rate plan is needed');
});

test('what the carrier refuses is told in its words', async () => {
  const blocked = open();
  await blocked.findSim(`${V}0003`);
  blocked.sim.selected_rate_plan = '315';
  // A refusal goes to end, which puts the carrier's words into the status, an alert and the error.
  // No look-up follows, so the status stays visible.
  await expect(blocked.activateSIM()).rejects.toThrow('refused');
  expect(blocked.sim.status_type).toBe('Device blocked by carrier');
  expect(alerts.at(-1)?.text).toBe('Device blocked by carrier');
});

// With "refuse" the change is sent and turned down. With "inactive" sendChange sees the status in
// its own look-up and sends nothing.
test.each([
  ['refuse', 'Refused by the carrier', 'active'],
  ['inactive', 'The SIM is inactive', 'inactive'], // a colleague has deactivated it
])('of a SIM that is set to "%s" the plan stays, and the user hears: %s', async (status, reason, stays) => {
  const own = open();
  await own.findSim(`${V}5001`);
  await turn('sim', { number: `${V}5001`, status });
  own.sim.selected_rate_plan = '323';
  // modifySIM returns the reason instead of rejecting. It looks the SIM up again before that,
  // which brings 313 back in place of 323.
  expect(await own.modifySIM()).toBe(reason);
  expect([own.sim.status_type, own.sim.selected_rate_plan]).toEqual([stays, '313']);
});

test('an activation whose answer is lost counts only when the SIM is active', async () => {
  const fresh = open();
  await fresh.findSim('89148000000000078901');
  fresh.sim.selected_rate_plan = '315';
  await turn('calls', { path: '/sims/activate', status: 500 });
  await expect(fresh.activateSIM()).rejects.toThrow('500');
  // The look-up after the failure finds the SIM inactive and starts a new state. activateSIM puts
  // the chosen plan back into it for the next try.
  expect([fresh.sim.status_type, fresh.sim.selected_rate_plan]).toEqual(['inactive', '315']);
});

test.each([
  ['activateSIM', 'inactive', /^active/],
  ['modifySIM', 'active', /^active/],
  ['deactivateSIM', 'active', /^inactive/],
] as const)('%s is answered with nothing: the look-up tells that it is done', async (way, before, after) => {
  const own = open();
  await turn('sim', { number: `${V}5001`, status: before });
  await own.findSim(`${V}5001`);
  own.sim.selected_rate_plan = '323';
  // The cloud does what it is asked but sends an empty answer, on which said throws. The look-up
  // that follows shows the wanted state, so no failure is shown.
  await turn('calls', { path: `/sims/${way.replace('SIM', '')}`, status: 200, body: '', done: true });
  await own[way]();
  expect(own.sim).toMatchObject({ status_type: expect.stringMatching(after) });
  expect(alerts).toEqual([]);
});

test('a slow look-up does not fill the state of the next one', async () => {
  const both = open();
  await turn('calls', { path: '/v2/sims/search', wait: 0.1 });
  // The slow look-up has to begin first and be awaited last, so that its late answer could still
  // do harm. findSim replaces the state at its start, and a result for an older state is only
  // added to lookUps.
  const slow = both.findSim(`${V}0004`);
  await both.findSim(`${V}5001`);
  await slow;
  expect([both.sim.identifier, both.sim.status_type]).toEqual([`${V}5001`, 'active']);
});

test('a system being made takes name and account from its SIM; one that exists keeps its own', async () => {
  const made = open({ account_number: 1 }, { name: '', isNew: true });
  await made.findSim(`${V}5001`, true);
  expect([made.system.name, made.panel.account_number]).toEqual(['Main Lodge', '5001']);
  // One each for the name, the receiver number and the account number. The comparison is strict,
  // so a number also gives way to the same digits as text.
  expect(alerts.map(({ type }) => type)).toEqual(['warning', 'warning', 'warning']);
  const kept = open({ account_number: 1 });
  // Without isNew no name is taken from the history, and that skips all three replacements
  // although renaming is asked for.
  await kept.findSim(`${V}5001`, true);
  expect(kept.system.name).toBe('Home');
});

// The number is cut off only if the hyphen gives exactly two parts. "5001-Main-Lodge" gives three
// and is kept whole. Without a second bracket the system keeps its name.
test.each([
  ['<1-5001> <5001-Main Lodge>', 'Main Lodge'],
  ['<1-5001> <Main Lodge>', 'Main Lodge'],
  ['<1-5001> <5001-Main-Lodge>', '5001-Main-Lodge'],
  ['<1-5001>', 'Home'],
])('a SIM whose past is "%s" names a new system %s', (description, name) => {
  const made = open({}, { isNew: true });
  made.takeHistory({ success: true, description }, true, true);
  expect(made.system.name).toBe(name);
});

// The second and third case share an IMEI, so the card alone decides between them.
test.each<[Partial<Sim>, keyof typeof LTE_CARRIER_TYPE]>([
  [{ imei: '355155081234567' }, 'VERIZON_V1'],
  [{ imei: '866425031234567', iccid: '89148000000000005001' }, 'VERIZON_V2'],
  [{ imei: '866425031234567', iccid: '89010000000000005001' }, 'ATT_V1'],
  [{ iccid: '89011700000000000006' }, 'ATT_V2'],
  [{ imei: '123456789012345' }, 'NONE'],
])('the modem of %o is %s', (sim, kind) => {
  expect(SimManagementService.getLTEType(sim)).toBe(LTE_CARRIER_TYPE[kind]);
});
