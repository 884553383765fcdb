/*
 * Runs useArming against a simulated cloud, from the first reading of the armed status to arming,
 * refusal, answer and disarming. An effect scope takes the place of the page, and stopping it is
 * how a test leaves. Faults are set with cloud.turn before the call that they should hit. The list
 * of alerts is shared, so tests empty it with splice before they judge the next step.
 */
import { programmingCloud } from '@/common/programming/testing';
import '@/common/systems/start-panels';
import { ArmingService } from '@/common/systems/arming-service';
import { openSystem } from '@/common/systems/testing';
import { alerts } from '@/common/ui/alerts';
import { flushPromises } from '@vue/test-utils';
import { afterEach, expect, test } from 'vitest';
import { type EffectScope, effectScope, nextTick } from 'vue';
import { useArming } from './arming';

let page: EffectScope;
afterEach(() => page.stop());

/**
 * Starting is left to begin, so that a test can set up a fault before the first reading of the
 * status.
 */
async function open(id: number, customer: number) {
  const cloud = await programmingCloud();
  const system = await openSystem(id, customer, 'showControlSystem');
  page = effectScope();
  const begin = () => page.run(() => useArming(system))!;
  return { cloud, begin };
}
async function arm(id: number, customer: number) {
  const { begin } = await open(id, customer);
  const arming = begin();
  await expect.poll(() => arming.hasGottenInitialArmedStatus).toBe(true);
  return arming;
}
const labels = ({ buttons }: ReturnType<typeof useArming>) => buttons?.map(({ label }) => label);

test.each([
  [5013, 2002, ['All', 'Perimeter'], 'Armed Perimeter'],
  [5006, 2001, ['Home', 'Sleep', 'Away'], 'Armed Sleep'],
  [5009, 2001, ['Stay', 'Away'], 'Armed Stay'],
])('panel %i of customer %i has the buttons %j, and when armed one to disarm it', async (id, customer, ways, armed) => {
  const arming = await arm(id, customer);
  // Whether the first button is called Home or Stay is found out apart from the status, so the
  // labels may change once more after the status has arrived.
  await expect.poll(() => labels(arming)).toEqual(ways);
  await arming.buttons!.find(({ label }) => armed.endsWith(label))!.run();
  expect(labels(arming)).toEqual([armed]);
  await arming.buttons![0].run();
  expect(labels(arming)).toEqual(ways);
});

test("the user's answer arms the areas that were refused, whatever else was armed meanwhile", async () => {
  const arming = await arm(5001, 2001);
  // Area 3 has an open zone and is refused, while area 1 is armed. The refusal keeps its own
  // areas, so the answer sends only 3 again, and both end up armed.
  await Promise.all([arming.armSystem('3'), arming.armSystem('1')]);
  expect(arming.refusal?.zones).toMatchObject([{ name: 'ZONE 3' }]);
  await arming.answer('bypass');
  const armed = arming.areaStatuses.filter(({ isArmed }) => isArmed).map(({ number }) => number);
  expect([armed, arming.refusal]).toEqual([[1, 3], undefined]);

  await arming.armAll();
  expect([arming.disableArmAll, arming.disableDisarmAll]).toEqual([true, false]);
});

test('an area that a colleague has replaced is neither armed nor disarmed unasked, and "all" means all of them', async () => {
  const { cloud, begin } = await open(5001, 2001);
  const arming = begin();
  await expect.poll(() => arming.hasGottenInitialArmedStatus).toBe(true);
  const areas = 'apiUrl/v2/panels/5001/area_informations';
  await cloud.me('DELETE', `${areas}/2`);
  // The same number as the deleted area, but another area. The page still shows AREA 2 until it
  // reads the status again.
  await cloud.me('POST', areas, { area_information: { number: '02', name: 'VAULT' } });
  await cloud.me('POST', areas, { area_information: { number: '09', name: 'POOL' } });
  const toggle = (number: number) =>
    arming.toggleArmedStateArea(arming.areaStatuses.find((area) => area.number === number)!);
  const armed = () => arming.areaStatuses.filter(({ isArmed }) => isArmed).map(({ name }) => name);

  await toggle(2);
  expect(alerts.splice(0)).toMatchObject([{ text: 'Area 2 AREA 2 is now VAULT. Nothing was armed or disarmed.' }]);
  expect(armed()).toEqual([]);
  // The failed attempt has read the status again, so the user now sees VAULT, and the same click
  // is meant for it.
  await toggle(2);
  expect(armed()).toEqual(['VAULT']);

  await cloud.me('POST', areas, { area_information: { number: '10', name: 'SAUNA' } });
  // The numbers behind "all" are looked up just before sending, so area 10 is included though the
  // page has not shown it yet. The answer to the refusal looks them up anew.
  await arming.armAll();
  await arming.answer('force');
  expect([armed().at(-1), alerts]).toEqual(['SAUNA', []]);
});

test.each(['arm', 'disarm'] as const)(
  'if only the answer to "%s" was lost, it counts as done, and no failure is reported',
  async (way) => {
    const { cloud, begin } = await open(5001, 2001);
    const arming = begin();
    await expect.poll(() => arming.hasGottenInitialArmedStatus).toBe(true);
    if (way === 'disarm') await arming.armSystem('1');
    // Status 0 stands for a missing answer. With done false the order was not carried out either;
    // with done true only its answer was lost.
    const lose = (fault: object) => cloud.turn('calls', { path: `5001/${way}$`, status: 0, ...fault });
    const send = () => (way === 'arm' ? arming.armSystem('1') : arming.disarmSystem());
    await lose({ done: false });
    await send();
    // Nothing was carried out, so the system is as before: armed only in the "disarm" case.
    expect([arming.systemArmed, alerts.splice(0).length]).toEqual([way === 'disarm', 1]);
    await lose({ done: true });
    await send();
    expect([arming.systemArmed, alerts]).toEqual([way === 'arm', []]);
  },
);

test('who has left the page is told of an arming that failed, by the name of the system, and not of a lost answer', async () => {
  const { cloud, begin } = await open(5001, 2001);
  const arming = begin();
  await expect.poll(() => arming.hasGottenInitialArmedStatus).toBe(true);
  const leaveWhile = async (areas: string) => {
    const arms = arming.armSystem(areas);
    page.stop();
    // dispatchEvent returns false if a listener called preventDefault, which is how a page asks
    // not to be closed.
    const canClose = dispatchEvent(new Event('beforeunload', { cancelable: true }));
    expect(canClose).toBe(false); // the order is sent only after the areas were read
    await arms;
  };
  await leaveWhile('3'); // zone 3 is open
  expect(alerts.splice(0)).toMatchObject([{ title: 'Main Lodge', text: 'Could Not Arm The System', stays: true }]);
  await cloud.turn('calls', { path: '5001/arm$', method: 'POST', status: 0, done: true });
  await leaveWhile('1');
  expect(alerts).toEqual([]);
});

test('a status that the cloud does not know is read from the panel, and stays unknown if that fails', async () => {
  expect((await arm(5008, 2001)).armedState).toBe('disarmed');
  // afterEach stops only the page opened last, so this one has to be stopped before open replaces
  // it.
  page.stop();

  const { cloud, begin } = await open(5008, 2001);
  await cloud.turn('jobs', { id: 5008, result: 'error' });
  const arming = begin();
  await expect.poll(() => arming.unknownStatus).toBe(true);
  expect(alerts.splice(0)).toMatchObject([{ type: 'error', text: 'Could Not Get Armed Status' }]);
});

test('the status is read again when one returns to the window, and stays as it is without an answer', async () => {
  const { cloud, begin } = await open(5001, 2001);
  const arming = begin();
  await expect.poll(() => arming.hasGottenInitialArmedStatus).toBe(true);
  const comeBack = async () => {
    for (const value of ['hidden', 'visible']) {
      Object.defineProperty(document, 'visibilityState', { value, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
      await nextTick();
    }
    await flushPromises();
  };
  await ArmingService.armSystem({ system_id: 5001, areas: '1', bad_zones: 'refuse' }); // by somebody else
  // One reading is lost: the first return keeps the disarmed status, and the second finds the
  // system armed.
  await cloud.turn('calls', { path: 'armed_status', status: 0 });
  await comeBack();
  expect([arming.systemArmed, arming.unknownStatus]).toEqual([false, false]);
  await comeBack();
  await expect.poll(() => arming.systemArmed).toBe(true);
});
