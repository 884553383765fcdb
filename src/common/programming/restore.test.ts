/*
 * Runs whole restores against the simulated cloud from `programmingCloud`, which is made anew
 * before each test. The tests take a panel's programming from its oldest backup or from the loaded
 * old panel, pass it to `sendWhole`, and then compare what the panel holds with what it held
 * before or should hold now. They also check the returned remainder, as that is what the user is
 * told.
 */
import { PROPS } from '@/common/config/props';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { Panel } from './panel';
import { sendWhole } from './restore';
import { programmingCloud } from './testing';
import type { Item } from './types';

let cloud: Awaited<ReturnType<typeof programmingCloud>>;
beforeEach(async () => {
  cloud = await programmingCloud();
  Object.assign(PROPS, { initialConnectionWatcherInterval: 1 });
});

/** The items that the panel itself has stored. */
async function held(id: number, concept: string): Promise<Item[]> {
  // Asks the simulated console for the panel's memory, not the `Panel` object, so that a restore
  // can't pass merely because the local model looks right.
  const { data } = await cloud.call('GET', `console/memory?panel=${id}`);
  return data.filter((one: Item) => one.concept === concept).map(({ fields }: Item) => fields);
}

/** The oldest backup of a panel, ready to be sent to it. */
async function openBackup(id: number, { panel_model, panel_version, PDS }: Panel) {
  // The lowest `Id` counts as the oldest. `toSorted` leaves the list from the service in its
  // order.
  const [oldest] = (await PanelProgArchiveService.getBackupsForPanel(id)).toSorted((a, b) => a.Id - b.Id);
  const backup = await PanelProgArchiveService.read(oldest.Id);
  const panel = new Panel(id, panel_model, panel_version, undefined, PDS);
  return { backup, panel };
}
const OWN = { isNewPanel: false, hasKeptCodes: false };

test('a backup goes back to its panel whole; user codes and lists that it does not hold stay on the panel', async () => {
  // Read before anything is changed, as these are the lists that the restore must leave alone.
  const [codes, schedules] = [await held(5001, 'user_codes'), await held(5001, 'time_schedules')];
  const changed = await cloud.loadPanel(5001);
  changed.zone_informations![3].name = 'CHANGED SINCE';
  changed.device_informations![1].name = 'CHANGED SINCE';
  await changed.sendProgramming(['zone_informations', 'device_informations']);
  // With the profile gone, the panel holds no linked one under 006 when the backup is sent. The
  // restore then brings it back by name, but must report it as unlinked.
  await cloud.me('DELETE', 'apiUrl/v2/panels/5001/profiles/006');

  const { backup, panel } = await openBackup(5001, changed);
  // A list that is absent from the data differs from an empty one: it isn't among what `sendWhole`
  // clears and writes, so the schedules must survive.
  const { time_schedules: _, ...data } = backup.Data;
  await panel.loadProgBackup(data);
  const remainder = await sendWhole(panel, OWN);
  expect(await held(5001, 'user_codes')).toEqual(codes);
  expect(await held(5001, 'time_schedules')).toEqual(schedules);
  const names = [...(await held(5001, 'zone_informations')), ...(await held(5001, 'device_informations'))];
  // Guards the next check, which would also pass if the restore had left both lists empty.
  expect(names).toHaveLength(109);
  expect(names.filter(({ name }) => name === 'CHANGED SINCE')).toEqual([]);
  expect(await held(5001, 'profiles')).toContainEqual(expect.objectContaining({ name: 'SPA MEMBERS' }));
  expect(remainder).toMatchObject({
    unlinked: ['Profile 006 SPA MEMBERS'],
    users: { areUnchanged: true },
    onlyAtPanel: [],
  });
  expect(alerts.filter(({ text }) => text?.includes('codes'))).toEqual([]);
});

// Clearing skips items that can't be deleted or added again from here. If it removed them, they
// would be missing afterwards and turn up in `onlyAtPanel`.
test.each([5009, 5011])('panel %i keeps the zones that nobody could add again', async (id) => {
  const zones = async () => (await held(id, 'zone_informations')).map(({ name }) => name);
  const before = await zones();
  const { backup, panel } = await openBackup(id, await cloud.loadPanel(id));
  await panel.loadProgBackup(backup.Data);
  expect(await sendWhole(panel, OWN)).toMatchObject({ onlyAtPanel: [], tooMuch: [] });
  expect(await zones()).toEqual(before);
});

test('a new panel without the feature keys of the old one gets the doors that it has room for, and both are told', async () => {
  // Loaded before the serial number changes, since `sendWhole` takes the doors and feature keys to
  // send from this object.
  const old = await cloud.loadPanel(5002, ['device_informations', 'feature_keys']);
  const { customer_id } = (await cloud.me('GET', 'apiUrl/v2/control_systems/5002')).data.control_system;
  const record = { panels_attributes: [{ serial_number: '00A0BEEF' }] };
  await cloud.me('PUT', `apiUrl/v2/customers/${customer_id}/control_systems/5002`, { control_system: record });
  await InitialConnectionService.connectBehind(5002);
  const remainder = await sendWhole(old, { isNewPanel: true, hasKeptCodes: false });
  expect(remainder.featureKeys).toEqual(['door_add_on_a', 'door_add_on_b']);
  // Without either key, the doors on the bus beyond the panel's room are dropped before sending.
  // Here 8 are named as left out, and 32 devices are held in the end.
  expect(remainder.withoutKey).toHaveLength(8);
  expect(await held(5002, 'device_informations')).toHaveLength(32);
});
