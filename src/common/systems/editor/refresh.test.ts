/*
 * Drives the zone and door refresh of an editor that is put together from the field rules, the SIM
 * work and the refresh alone. The tests change something at the panel or in the form, refresh, and
 * compare the form with the stored record, the alerts and the calls that reached the cloud. A zone
 * refresh saves first and reads afterwards, so it matters whether an edit is made before or after
 * the save has taken its values.
 */
import { alerts } from '@/common/ui/alerts';
import { expect, test } from 'vitest';
import { nextTick } from 'vue';
import { fieldRules } from './field-rules';
import { panelRefresh } from './refresh';
import { simWork } from './sim';
import { openEditor } from './testing';

const texts = () => alerts.map(({ text }) => text);
const isJob = (call: string) => call.startsWith('POST');

test('the zones are read from the panel, and what is typed and ticked meanwhile stays', async () => {
  const { cloud, editor, leave } = await openEditor([fieldRules, simWork, panelRefresh], 5013, 2002);
  const { controlSystem } = editor;
  // Zone 2 is renamed at the panel alone, so CELLAR can reach offeredZones[1] only by the refresh.
  await cloud.turn('panel', { id: 5013, memory: { zone_informations: { 2: { name: 'CELLAR' } } } });
  controlSystem.billing_information = 'typed before';
  const refresh = editor.refreshZones();
  await nextTick(); // the save has begun
  expect(editor.zonesIsBusy).toBe(true);
  // The save has taken its values by now. This name therefore stays in the form, while the record
  // below still has the old one.
  controlSystem.name = 'typed meanwhile';
  editor.offeredZones[4].tracked = true;
  await refresh;
  expect(editor.zonesIsBusy).toBe(false);
  expect(editor.offeredZones[1].name).toBe('CELLAR');
  expect([controlSystem.name, editor.offeredZones[4].tracked]).toEqual(['typed meanwhile', true]);
  const stored = (await cloud.me('GET', 'apiUrl/v2/customers/2002/control_systems/5013/edit')).data.control_system;
  expect(stored).toMatchObject({ name: "O'Neil Home", billing_information: 'typed before' });
  leave();
});

test('Advanced Reports read the doors, and nothing is saved', async () => {
  const { cloud, editor, leave } = await openEditor([fieldRules, simWork, panelRefresh], 5001, 2001);
  const { controlSystem } = editor;
  const names = () => editor.panel.device_informations.map(({ name }) => name);
  const [first] = editor.panel.device_informations;
  await cloud.turn('panel', { id: 5001, memory: { device_informations: { [first.number]: { name: 'PORCH' } } } });
  first.tracked = true;
  controlSystem.name = 'typed';
  controlSystem.services_manager.real_time_events_enabled = true;
  editor.setDoorAccessLevelDefault();
  expect(controlSystem.services_manager.door_access_level).toBe('all');
  // The call above returns nothing to wait for, so the names are polled until the doors have been
  // read.
  await expect.poll(names).toContain('PORCH');
  expect(editor.panel.device_informations[0].tracked).toBe(true);
  expect(controlSystem.name).toBe('typed');
  expect(cloud.calls.filter((call) => call.startsWith('PUT'))).toEqual([]);
  leave();
});

test('a form that is wrong starts no job, and says so at the field alone', async () => {
  const { cloud, editor, leave } = await openEditor([fieldRules, simWork, panelRefresh], 5013, 2002);
  cloud.calls.length = 0;
  // The save fails with errors of fields. saveOrShowFailure then shows no alert and returns false,
  // and refresh ends before it orders the job.
  editor.controlSystem.name = null;
  await editor.refreshZones();
  expect(editor.controlSystem.errors).toHaveProperty('name');
  expect([texts(), cloud.calls.filter(isJob)]).toEqual([[], []]);
  leave();
});

test('a panel that does not answer is told, unless the screen was left meanwhile', async () => {
  const { cloud, editor, leave } = await openEditor([fieldRules, simWork, panelRefresh], 5013, 2002);
  const fail = () => cloud.turn('jobs', { id: 5013, result: 'error', message: 'No answer' });
  await fail();
  await editor.refreshZones();
  expect(texts()).toEqual(['Error connecting to system']);
  alerts.length = 0;
  await fail();
  const refresh = editor.refreshDevices();
  // Leaving while the refresh runs makes isLate() true, so the same failure as above is not shown.
  leave();
  await refresh;
  expect(texts()).toEqual([]);
});
