/*
 * Sends whole programmings to panels in a test cloud and checks both what the panel has stored
 * afterwards and what the user is told about the remainder. The programming comes either from a
 * backup, loaded into an empty `Panel`, or from the old panel, which has to be loaded before its
 * serial number is replaced. A new panel must also have gone through its first connection before
 * `sendWhole`. Some tests let a colleague change the panel in the middle of the restore by hooking
 * into `transport`.
 */
import { transport } from '@/common/api/http';
import { PROPS } from '@/common/config/props';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, describe, expect, test } from 'vitest';
import { itemKeyOf } from '../item-keys';
import type { Newcomers } from './newcomers';
import { Panel } from '../panel';
import { sendWhole } from './restore';
import { programmingCloud } from '../testing';
import type { ConceptValues, Item } from '../types';

let cloud: Awaited<ReturnType<typeof programmingCloud>>;
// Tests delete, replace and add items, so they start from a cloud of their own. Its list of calls
// then also holds nothing from earlier tests.
beforeEach(async () => {
  cloud = await programmingCloud();
  Object.assign(PROPS, { initialConnectionWatcherInterval: 1 });
});

/** The items that the panel itself has stored. */
async function held(id: number, concept: string): Promise<Item[]> {
  // Reads the memory of the panel by the console, so a change that the cloud lists but the panel
  // did not get would be noticed.
  const { data } = await cloud.call('GET', `console/memory?panel=${id}`);
  return data.filter((one: Item) => one.concept === concept).map(({ fields }: Item) => fields);
}

/** The oldest backup of a panel, ready to be sent to it. */
async function openBackup(id: number, { panel_model, panel_version, PDS }: Panel) {
  // The lowest Id counts as the oldest.
  const [oldest] = (await PanelProgArchiveService.getBackupsForPanel(id)).toSorted((a, b) => a.Id - b.Id);
  const backup = await PanelProgArchiveService.read(oldest.Id);
  // Takes over only the model, version and `PDS` of the loaded panel. Its lists stay out, so what
  // is sent comes from the backup.
  const panel = new Panel(id, panel_model, panel_version, undefined, PDS);
  return { backup, panel };
}
/** Gives the system the serial number of a new panel. */
async function replace(id: number): Promise<void> {
  const { customer_id } = (await cloud.me('GET', `apiUrl/v2/control_systems/${id}`)).data.control_system;
  const record = { panels_attributes: [{ serial_number: '00A0BEEF' }] };
  await cloud.me('PUT', `apiUrl/v2/customers/${customer_id}/control_systems/${id}`, { control_system: record });
}
/**
 * Without `sendStoredUsers`, users of a panel that is not new are left alone and reported as
 * `areUnchanged`.
 */
const OWN = { isNewPanel: false, hasKeptCodes: false };

test('a backup goes back to its panel whole; user codes and lists that it does not hold stay on the panel', async () => {
  const [codes, schedules] = [await held(5001, 'user_codes'), await held(5001, 'time_schedules')];
  const changed = await cloud.loadPanel(5001);
  changed.zone_informations![3].name = 'CHANGED SINCE';
  changed.device_informations![1].name = 'CHANGED SINCE';
  await changed.sendProgramming(['zone_informations', 'device_informations']);
  await cloud.me('DELETE', 'apiUrl/v2/panels/5001/profiles/006');

  const { backup, panel } = await openBackup(5001, changed);
  // Taking this list out of the backup shows that a missing list leaves the panel's own in place,
  // rather than emptying it.
  const { time_schedules: _, ...data } = backup.Data;
  await panel.loadProgBackup(data);
  const remainder = await sendWhole(panel, OWN);
  expect(await held(5001, 'user_codes')).toEqual(codes);
  expect(await held(5001, 'time_schedules')).toEqual(schedules);
  const names = [...(await held(5001, 'zone_informations')), ...(await held(5001, 'device_informations'))];
  // The number matters for the next check, which an empty panel would pass as well.
  expect(names).toHaveLength(109);
  expect(names.filter(({ name }) => name === 'CHANGED SINCE')).toEqual([]);
  expect(await held(5001, 'profiles')).toContainEqual(expect.objectContaining({ name: 'SPA MEMBERS' }));
  expect(remainder).toMatchObject({
    unlinked: ['Profile 006 SPA MEMBERS'],
    users: { areUnchanged: true },
    onlyAtPanel: [],
  });
  // No codes are sent here, so the message that stored user codes are on their way would be wrong.
  expect(alerts.filter(({ text }) => text?.includes('codes'))).toEqual([]);
});

test.each([5009, 5011])('panel %i keeps the zones that nobody could add again', async (id) => {
  const zones = async () => (await held(id, 'zone_informations')).map(({ name }) => name);
  const before = await zones();
  const { backup, panel } = await openBackup(id, await cloud.loadPanel(id));
  await panel.loadProgBackup(backup.Data);
  expect(await sendWhole(panel, OWN)).toMatchObject({ onlyAtPanel: [], tooMuch: [] });
  expect(await zones()).toEqual(before);
});

test('a new panel without the feature keys of the old one gets the doors that it has room for, and both are told', async () => {
  // Must come before `replace`: this object is what keeps the old programming and its feature keys
  // for `sendWhole`.
  const old = await cloud.loadPanel(5002, ['device_informations', 'feature_keys']);
  await replace(5002);
  await InitialConnectionService.connectBehind(5002);
  const remainder = await sendWhole(old, { isNewPanel: true, hasKeptCodes: false });
  expect(remainder.featureKeys).toEqual(['door_add_on_a', 'door_add_on_b']);
  // The two numbers belong together: 32 devices end up on the panel, and the 8 that need a missing
  // key are reported.
  expect(remainder.withoutKey).toHaveLength(8);
  expect(await held(5002, 'device_informations')).toHaveLength(32);
});

/** Lets a colleague do something when this is posted for the given time, before the cloud gets it. */
function beforeCall(path: string, time: number, work: () => Promise<unknown>): void {
  // Only a POST to this path lowers `left`, and the work is finished before the request goes on.
  // At time 2, the first such call passes and the second waits for the colleague. Later calls
  // count below zero, so the work runs once, even if it posts to the same path itself.
  const { send } = transport;
  let left = time;
  transport.send = async (request) => {
    if (request.method === 'POST' && new URL(request.url).pathname.endsWith(path) && --left === 0) await work();
    return send(request);
  };
}
const SENSOR = { wireless: 'Y', serial_no: '02017777', tipe: 'NT', area_list: '01' };

// The fourth value is the number under which BAR is found on the panel at the end, '' if it is not
// there. A sensor whose number is needed moves, as from 003 to 013. One that shares its terminal
// or serial number with a zone of the backup has no other place, and is told as displaced.
test.each<[string, string, Item, string, Partial<Newcomers>]>([
  [
    'has a free number',
    'zone_informations',
    { number: '021', name: 'BAR', ...SENSOR },
    '021',
    { kept: ['Zone 021 BAR'] },
  ],
  [
    'has the number of another sensor',
    'zone_informations',
    { number: '003', name: 'BAR', ...SENSOR },
    '013',
    { moved: [{ concept: 'zone_informations', name: 'Zone 003 BAR', from: '003', to: '013' }] },
  ],
  [
    'takes that number in the last moment',
    'zone_informations',
    { number: '003', name: 'BAR', ...SENSOR },
    '013',
    { moved: [{ concept: 'zone_informations', name: 'Zone 003 BAR', from: '003', to: '013' }] },
  ],
  [
    'is on the terminal of another zone',
    'zone_informations',
    { number: '001', name: 'BAR', wireless: 'N', tipe: 'NT', area_list: '01' },
    '',
    { displaced: ['Zone 001 BAR'] },
  ],
  [
    'is a sensor of the backup',
    'zone_informations',
    { number: '021', name: 'BAR', ...SENSOR, serial_no: '02000003' },
    '',
    { displaced: ['Zone 021 BAR'] },
  ],
])('what a colleague adds during a restore is not lost without a word: it %s', async (...given) => {
  // `how` is more than a title: the words "last moment" in it choose when the colleague acts.
  // Rewording that row would move the call to another step.
  const [how, concept, item, number, told] = given;
  const { backup, panel } = await openBackup(5013, await cloud.loadPanel(5013));
  await panel.loadProgBackup(backup.Data);
  const namesIn = (items: Item[]) => items.map(({ name }) => name);
  const path = `panels/5013/${concept}`;
  const add = () => cloud.me('POST', `apiUrl/v2/${path}`, { [itemKeyOf(concept)!]: item });
  // After the list was emptied: before it is read again, or when it is being filled.
  if (how.includes('last moment')) beforeCall(path, 1, add);
  else beforeCall(`${path}/refresh`, 2, add);
  const remainder = await sendWhole(panel, OWN);
  expect(remainder).toMatchObject({ newcomers: { kept: [], moved: [], displaced: [], ...told }, tooMuch: [] });
  const now = namesIn(await held(5013, concept));
  // Compares the order, too. Without BAR, the panel must have exactly the zones of the backup, so
  // a newcomer may neither push one out nor leave a duplicate.
  expect(now.filter((name) => name !== 'BAR')).toEqual(namesIn((backup.Data as ConceptValues).zone_informations!));
  const { data } = await cloud.call('GET', 'console/memory?panel=5013');
  expect(data.find(({ fields }: Item) => (fields as Item).name === 'BAR')?.number ?? '').toBe(number);
});

test('users whom a colleague adds during a restore stay if the backup does not need their numbers', async () => {
  const { backup, panel } = await openBackup(5013, await cloud.loadPanel(5013));
  await panel.loadProgBackup(backup.Data);
  const users = 'apiUrl/v2/panels/5013/user_codes';
  const added = { areas: '1', user_level: '6' };
  // The colleague deletes 0002 before adding BEN, who needs that number. The backup has a user
  // 0002 but no 0020, so INES can stay while BEN has to give way to PAT.
  beforeCall('system_options/refresh', 1, async () => {
    await cloud.me('POST', users, { user_code: { number: '0020', name: 'INES', code: '4242', ...added } });
    for (const number of ['0002', '0004']) await cloud.me('DELETE', `${users}/${number}`);
    await cloud.me('POST', users, { user_code: { number: '0002', name: 'BEN', code: '4343', ...added } });
  });
  // Its presence makes `restoreUsers` replace the users by the stored ones, where `OWN` alone
  // would leave them untouched.
  const sendStoredUsers = () => PanelProgArchiveService.finalizeRestoral(backup);
  const remainder = await sendWhole(panel, { ...OWN, sendStoredUsers });
  expect(remainder.newcomers).toEqual({ kept: ['User Code 0020 INES'], moved: [], displaced: ['User Code 0002 BEN'] });
  // PAT and DOG SITTER were deleted by the colleague during the restore, but are in the backup.
  // Their return is reported, as somebody had wanted them gone.
  expect(remainder.users.back).toEqual(['User Code 0002 PAT', 'User Code 0004 DOG SITTER']);
  // The cloud sends the users on its own, and `sendWhole` does not wait until they have arrived,
  // so the panel is asked repeatedly.
  await expect.poll(() => held(5013, 'user_codes')).toHaveLength(9);
  expect((await held(5013, 'user_codes')).map(({ name }) => name)).toEqual(
    expect.arrayContaining(['PAT', 'DOG SITTER', 'INES']),
  );
});

test('who gets a new profile from a colleague during a restore does not end up with another one', async () => {
  const { backup, panel } = await openBackup(5001, await cloud.loadPanel(5001));
  await panel.loadProgBackup(backup.Data);
  // The profile has to exist before the user who refers to it. Both use 001, a number that the
  // backup needs for a profile of its own.
  beforeCall('profiles/refresh', 2, async () => {
    const add = (concept: string, item: object) => cloud.me('POST', `apiUrl/v2/panels/5001/${concept}`, item);
    await add('profiles', { profile: { number: '001', name: 'POOL TEAM', accessible_areas: [1] } });
    await add('user_codes', { user_code: { number: '0040', name: 'INES', code: '4242', profile1: '001' } });
  });
  await sendWhole(panel, OWN);
  expect(await held(5001, 'profiles')).toContainEqual(expect.objectContaining({ name: 'POOL TEAM' }));
  const ines = (await held(5001, 'user_codes')).find(({ name }) => name === 'INES');
  // POOL TEAM has moved from 001 to 007, and INES has to follow. If her `profile1` stayed 001, she
  // would have the rights of the backup's profile. Her code must survive that edit.
  expect(ines).toMatchObject({ profile1: '007', code: '4242' });
});

const HOSTS = [1, 2, 3, 4, 5, 6, 7, 8];
const OWN_ZONES = { 1: { name: 'HATCH' }, 201: { name: 'RAMP' } };

describe('a communicator loses no zone that comes from the panel it reports for, and gets all others', () => {
  async function zonesOf(id: number): Promise<number[]> {
    const { data } = await cloud.call('GET', `console/memory?panel=${id}`);
    return data
      .filter(({ concept }: Item) => concept === 'zone_informations')
      .map(({ number }: Item) => Number(number));
  }
  // Takes the zone numbers from the recorded calls, in their order and with repetitions. Calls
  // that do not match add nothing.
  const deleted = () =>
    cloud.calls.flatMap((call) => /^DELETE.*zone_informations\/(\d+)/.exec(call)?.slice(1).map(Number) ?? []);

  // The last two values are the zones at the end and those deleted on the way. On the bus, only
  // 201 is deleted, and 1 to 8 are left alone. On no bus, 1 to 4 are deleted and sent again from
  // the old panel, and RAMP at 201 goes for good.
  test.each([
    ['comes from the factory', 5009, {}, [...HOSTS, 201, 202], [201]],
    ['is on the bus already', 5009, { kpad_input: 'E' }, [...HOSTS, 201, 202], [201]],
    ['is on no bus, like the old one', 5010, {}, [1, 2, 3, 4], [1, 2, 3, 4, 201]],
  ])('if a new one %s', async (_, id, system_options, zones, gone) => {
    const old = await cloud.loadPanel(id);
    await replace(id);
    // The new panel needs this memory before it connects, so that the first connection already
    // finds RAMP and the bus setting.
    await cloud.turn('panel', { id, memory: { system_options, zone_informations: { 201: { name: 'RAMP' } } } });
    await InitialConnectionService.connectBehind(id);
    const remainder = await sendWhole(old, { isNewPanel: true, hasKeptCodes: false });
    expect(remainder).toMatchObject({ onlyAtPanel: [], tooMuch: [] });
    // The zones alone would not do: if 1 to 8 were deleted and added again, the end would look the
    // same.
    expect([await zonesOf(id), deleted()]).toEqual([zones, gone]);
  });

  // The second value is what the panel is set to now, the third what the backup says about it.
  // With `undefined`, the backup has no `system_options` at all, so the panel's own setting has to
  // count.
  test.each<[string, string, Item | undefined, number[]]>([
    ['has left the bus since', 'N', { kpad_input: 'E' }, HOSTS],
    ['has joined the bus since', 'E', { kpad_input: 'N' }, [1, 2]],
    ['is on the bus, of which the backup says nothing', 'E', undefined, HOSTS],
  ])('if a backup goes back to one that %s', async (_, kpad_input, options, zones) => {
    const { backup, panel } = await openBackup(5009, await cloud.loadPanel(5009));
    const { system_options, zone_informations } = backup.Data as ConceptValues;
    const memory = { system_options: { kpad_input }, zone_informations: OWN_ZONES };
    await cloud.turn('panel', { id: 5009, memory });
    // The backup is cut down to the zones of the case and 201. Zone 202 is left out on purpose, to
    // see it deleted.
    await panel.loadProgBackup({
      system_options: options && { ...system_options, ...options },
      zone_informations: zone_informations!.filter(({ number }) => [...zones, 201].includes(Number(number))),
    });
    expect(await sendWhole(panel, OWN)).toMatchObject({ onlyAtPanel: [], tooMuch: [] });
    // Zone 201 is in both lists, as it is deleted first and then comes back from the backup. 202
    // is only deleted, and none of the zones from 1 to 8 may appear among the deletions.
    expect([await zonesOf(5009), deleted()]).toEqual([
      [...zones, 201],
      [201, 202],
    ]);
  });
});
