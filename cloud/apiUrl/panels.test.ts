/*
 * Tests the routes for panel programming against a whole simulated cloud that is built anew for
 * each test. Most requests start a job, and `end` turns the answer into one comparable value: the
 * job's outcome, or the refusal if no job began. The cloud keeps its own copy of the programming,
 * so a test that wants to know what the panel itself holds must refresh before it reads.
 * `cloud.turn` sets the surroundings, such as the clock, the speed of jobs and whether a panel is
 * online.
 */
import { beforeEach, expect, test } from 'vitest';
import { type Answer, testCloud } from '../core/testing';

let cloud: ReturnType<typeof testCloud>;
let tess: Awaited<ReturnType<typeof cloud.as>>;
beforeEach(async () => {
  cloud = testCloud();
  // With factor 0 a job is over by the time `end` asks for it. With a longer duration `end` would
  // see an unfinished job, since it asks once and does not wait.
  await cloud.turn('speed', { factor: 0 });
  tess = await cloud.as('tech@example.com');
});

/** How the job in an answer ended. */
async function end({ status, data }: Answer) {
  // No job was started, so there is nothing to look up. Refusals by field carry `errors`; for
  // others the bare status is returned, such as 422 for a bad feature key.
  if (status !== 200) return data.errors ?? status;
  const { data: now } = await tess('GET', `jobStatusUrl/v2/jobs/${data.job.uuid}`);
  // A message, if there is one, tells more than the status. A job without a message gives its
  // status, such as 'success'.
  return now.job.details?.message ?? now.job.status;
}
const panel = (id: number, path: string) => `apiUrl/v2/panels/${id}/${path}`;
/**
 * Reads the cloud's copy, and just its first 100 zones. The number is compared as a number because
 * the records hold strings like '004'. A zone that is not there gives undefined.
 */
const zone = async (id: number, number: number) => {
  const { data } = await tess('GET', panel(id, 'zone_informations?page=1&page_size=100'));
  return data.find((one: { zone_information: { number: string } }) => Number(one.zone_information.number) === number)
    ?.zone_information;
};

test('reads return the cloud’s copy, until that is refreshed from the panel', async () => {
  expect((await zone(5013, 2)).name).toBe('KITCHEN DOOR');
  // The name was changed at the panel earlier, so the copy is out of date until this refresh
  // brings the panel's own value.
  expect(await end(await tess('POST', panel(5013, 'zone_informations/refresh'), { panel_id: 5013 }))).toBe('success');
  expect((await zone(5013, 2)).name).toBe('BACK DOOR');
});

test('a write reaches a panel that is online, and waits for one that is not', async () => {
  const old = await zone(5013, 4);
  const sent = { zone_information: { ...old, name: 'LIBRARY' } };
  expect(await end(await tess('PUT', panel(5013, 'zone_informations/004'), sent))).toBe('success');
  // The refresh overwrites the cloud's copy, so finding the new name afterwards proves that the
  // panel has it.
  await end(await tess('POST', panel(5013, 'zone_informations/refresh'), {}));
  expect((await zone(5013, 4)).name).toBe('LIBRARY');

  const waiting = { zone_information: { ...(await zone(5005, 4)), name: 'PANTRY' } };
  // Panel 5005 is offline. The write still succeeds because it is saved to the cloud's copy, while
  // the refresh on the next line needs the panel and fails.
  expect(await end(await tess('PUT', panel(5005, 'zone_informations/004'), waiting))).toBe('success');
  expect(await end(await tess('POST', panel(5005, 'zone_informations/refresh'), {}))).toBe('The panel is offline');
  await cloud.turn('panel', { id: 5005, state: 'online' });
  // If the waiting write had not reached the panel on coming online, this refresh would bring back
  // the old name of zone 4.
  await end(await tess('POST', panel(5005, 'zone_informations/refresh'), {}));
  expect([(await zone(5005, 3)).name, (await zone(5005, 4)).name]).toEqual(['COLD ROOM', 'PANTRY']);
});

test('a single record is written without a number; a wrong value is refused by its field', async () => {
  const { data } = await tess('GET', panel(5013, 'system_options'));
  // The address has no number, so the route passes an empty id. That still counts as editing; a
  // missing id would mean adding a record.
  const write = (fields: object) =>
    tess('PUT', panel(5013, 'system_options'), { system_options: { ...data.system_options, ...fields } });
  expect(await end(await write({ ent_dly_1: '045' }))).toBe('success');
  // Out of range, so it is refused before a job starts, and `end` returns the errors by field.
  expect(Object.keys(await end(await write({ ent_dly_1: '999' })))).toEqual(['ent_dly_1']);
});

// The expected outcome is an object when a single field is at fault, and a sentence when the panel
// did not take the write at all.
test.each([
  ['refused by name', 5013, { name: 'REFUSE' }, { name: ['was refused by the panel'] }],
  ['busy', 5017, { name: 'DOOR' }, 'Panel is busy at the keypad'],
  ['silent', 5020, { name: 'DOOR' }, 'Connection timed out'],
])('a write to a panel that is %s', async (_, id, fields, expected) => {
  const sent = { zone_information: { ...(await zone(id, 1)), ...fields } };
  expect(await end(await tess('PUT', panel(id, 'zone_informations/001'), sent))).toEqual(expected);
});

test('changes that others make while a write is on its way are respected when it reaches the panel', async () => {
  // At normal speed jobs take seconds, so the four requests below are accepted while none of them
  // has reached the panel yet.
  await cloud.turn('speed', { factor: 1 });
  const add = (name: string) =>
    tess('POST', panel(5013, 'zone_informations'), { zone_information: { number: '020', name } });
  // Both ask for number 020, which is still free when they are checked. The first to arrive gets
  // it and the second must fail rather than overwrite it.
  const adding = [await add('ATTIC'), await add('CELLAR')];
  const deleting = await tess('DELETE', panel(5013, 'zone_informations/004'));
  // The zone still exists at this moment, because the deletion is only on its way, so the request
  // is accepted and the job fails later.
  const renaming = await tess('PUT', panel(5013, 'zone_informations/004'), { zone_information: { name: 'DEN' } });
  // Moves the clock a minute ahead, past the end of the four jobs.
  await cloud.turn('clock', { now: new Date(Date.now() + 60_000).toISOString() });

  expect(await end(adding[0])).toBe('success');
  expect(await end(adding[1])).not.toBe('success');
  expect((await zone(5013, 20)).name).toBe('ATTIC');
  expect(await end(deleting)).toBe('success');
  expect(await end(renaming)).toBe('It was deleted meanwhile');
  expect(await zone(5013, 4)).toBeUndefined();
});

test('before its first connection a panel tells its options and nothing else', async () => {
  // The cloud has no copy of the options yet, hence 404. The refresh below is allowed before the
  // first connection for `remote_options` but not for zones.
  expect((await tess('GET', panel(5014, 'remote_options'))).status).toBe(404);
  expect(await end(await tess('POST', panel(5014, 'remote_options/refresh'), {}))).toBe('success');
  expect(await end(await tess('POST', panel(5014, 'zone_informations/refresh'), {}))).toContain('first connection');
});

// A client that reads on until a page is not full asks for page 2 here, and must get an empty
// list, not an error.
test('exactly 100 zones are a full page and an empty one', async () => {
  const page = async (number: number) =>
    (await tess('GET', panel(5001, `zone_informations?page=${number}&page_size=100`))).data.length;
  expect([await page(1), await page(2)]).toEqual([100, 0]);
});

test('only its dealer can open a panel, and a role may allow viewing without changing', async () => {
  const pia = await cloud.as('print@example.com');
  await cloud.turn('clock', { now: '2026-05-13T12:00:00' });
  const stranger = await cloud.as('admin@example.net');
  // A stranger gets 404, not 403, so the answer does not tell that the panel exists.
  expect((await stranger('GET', panel(5013, 'zone_informations'))).status).toBe(404);
  expect((await pia('GET', panel(5013, 'zone_informations'))).status).toBe(200);
  // The right is checked before the body is read, so the empty record plays no part in the
  // refusal.
  expect((await pia('PUT', panel(5013, 'zone_informations/001'), { zone_information: {} })).status).toBe(403);
});

test('the right to see user codes includes what they refer to, and no other programming', async () => {
  const [ada, olga] = [await cloud.as('admin@example.com'), await cloud.as('office@example.com')];
  const path = 'dealerApiUrl/api/v1/dealers/741/roles/1103';
  const { data: role } = await ada('GET', path);
  const isHidden = (key: string) => /^(programming|print|profiles|schedules)/.test(key);
  // Rights that were off stay off, and those with a hidden prefix are switched off. What remains
  // includes the right to see user codes.
  const rights = Object.entries(role.user_auth_permissions).map(([key, is]) => [key, is && !isHidden(key)]);
  await ada('PUT', path, { ...role, user_auth_permissions: Object.fromEntries(rights) });
  const read = async (concept: string) => (await olga('GET', panel(5001, concept))).status;
  const concepts = ['user_codes', 'profiles', 'area_informations', 'keyfobs', 'time_schedules'];
  // Codes refer to profiles, and profiles to areas, so these can be read with the right to user
  // codes. Schedules can be read with the right to profiles but not with the one to codes, and key
  // fobs need the programming.
  expect(await Promise.all(concepts.map(read))).toEqual([200, 200, 200, 403, 403]);
});

// The middle column is added to the rights of a blank role, and the last one lists what that role
// can then save. `programming_view` alone opens areas and zones, so the blank role already holds
// the right to edit programming; it lacks the right to view it. Schedules open areas too, because
// areas are also changed on the pages for schedules.
test.each<[string, object, string[]]>([
  ['a new role', {}, []],
  ['a role that opens all programming', { programming_view: true }, ['areas', 'zones']],
  ['a role for schedules', { schedules_edit: true }, ['schedules', 'areas']],
  ['a role for profiles', { profiles_edit: true }, ['profiles']],
])('what has a right of its own is only changed with it: by %s', async (_, rights, changed) => {
  const [ada, olga] = [await cloud.as('admin@example.com'), await cloud.as('office@example.com')];
  const roles = 'dealerApiUrl/api/v1/dealers/741/roles';
  const { data: blank } = await ada('GET', `${roles}/new/3`);
  // The order matters: `programming_view` is switched off first, so that a row of the table can
  // switch it on again.
  const user_auth_permissions = { ...blank.user_auth_permissions, programming_view: false, ...rights };
  await ada('PUT', `${roles}/1103`, { user_auth_permissions });
  // The technician reads the first record and the other login sends it back unchanged, so the
  // status depends on the rights and not on the values.
  const save = async (list: string, key: string) => {
    const { data } = await tess('GET', panel(5001, list));
    return (await olga('PUT', panel(5001, `${list}/${data[0][key].number}`), data[0])).status;
  };
  const answers = {
    schedules: await save('time_schedules', 'time_schedule'),
    profiles: await save('profiles', 'profile'),
    areas: await save('area_informations', 'area_information'),
    zones: await save('zone_informations', 'zone_information'),
  };
  const expected = Object.keys(answers).map((what) => [what, changed.includes(what) ? 200 : 403]);
  expect(answers).toEqual(Object.fromEntries(expected));
});

test('another serial number means another panel, and the old number brings the old panel back', async () => {
  const ada = await cloud.as('admin@example.com');
  const save = async (serial_number: string, more?: object) => {
    const path = 'apiUrl/v2/customers/2002/control_systems/5013';
    const { data } = await ada('PUT', path, { control_system: { panels_attributes: [{ serial_number, ...more }] } });
    return data.control_system.panels[0];
  };
  // Gives the number of records after a refresh, or the message if the refresh failed.
  const read = async (concept: string) => {
    const answer = await end(await tess('POST', panel(5013, `${concept}/refresh`), {}));
    return answer === 'success' ? (await tess('GET', panel(5013, concept))).data.length : answer;
  };
  const connect = () => tess('POST', 'jobsApiUrl/api/v1/InitialConnection/5013');

  // A new serial number gives a panel that is online but has told nothing about itself, so
  // `arming_system` is null until it connects.
  expect(await save('00A0BEEF')).toMatchObject({ arming_system: null, online: true });
  expect(await read('zone_informations')).toBe('The panel has not made its first connection');
  expect((await zone(5013, 12)).name).toBe('ZONE 12'); // the cloud's copy
  await connect();
  expect(await read('zone_informations')).toBe(8);
  // The user codes that the cloud stores are still there to be restored.
  expect((await tess('GET', panel(5013, 'user_codes'))).data).toHaveLength(8);

  // Connecting does not help with this number: the panel still counts as never connected, unlike
  // the one before.
  expect(await save('00A0DEAD')).toMatchObject({ arming_system: null });
  await connect();
  expect(await read('zone_informations')).toBe('The panel has not made its first connection');

  const other = { hardware_model: 'ZQ580', software_version: '214' };
  expect(await save('00A0CAFE', other)).toMatchObject({ ...other, hardware_family: 'ZQ580', arming_system: null });
  await connect();
  expect(await read('profiles')).toBe(2); // the ZN40 had no profiles

  const before = { hardware_model: 'ZN40', software_version: '212' };
  // No connection is made here. The old panel returns with its model, its arming system and its 12
  // zones, because it was kept while others took its place.
  expect(await save('00A05013')).toMatchObject({ ...before, arming_system: 'AP' });
  expect(await read('zone_informations')).toBe(12);
});

test('a feature key unlocks the feature in its code, and only on its own panel', async () => {
  const send = async (key_code: string) => end(await tess('PUT', panel(5002, 'feature_keys'), { key_code }));
  // The part before the hyphen is the panel's id, so a key for 5001 is refused on 5002. The part
  // after it names the feature, which is listed in lower case.
  expect(await send('5001-ENCRYPTION')).toBe(422);
  expect(await send('5002-ENCRYPTION')).toBe('success');
  const { data } = await tess('GET', panel(5002, 'feature_keys'));
  expect(data).toContainEqual({ feature_key: 'encryption' });
});

test('a refresh reads the Z-Wave devices and favorites that only the panel had', async () => {
  // A row wraps its record in one key, as in `{ zwave_setup: { name } }`, so `Object.values`
  // reaches the name without knowing the key. Each row gives a list of one name, which `flat`
  // opens below.
  const names = async (concept: string) =>
    (await tess('GET', panel(5006, concept))).data.map((item: Record<string, { name: string }>) =>
      Object.values(item).map(({ name }) => name),
    );
  // Counted before the refresh, so this is what the cloud had without asking the panel.
  expect(await names('zwave_setups')).toHaveLength(7);
  for (const concept of ['zwave_setups', 'favorites'])
    await end(await tess('POST', panel(5006, `${concept}/refresh`), {}));
  expect([...(await names('zwave_setups')), ...(await names('favorites'))].flat()).toEqual(
    expect.arrayContaining(['PORCH FAN', 'GOOD NIGHT']),
  );
});
