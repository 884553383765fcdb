/*
 * Runs the reporting API against a test cloud and checks who may read which rows, how searches and
 * pages work, and when a change reaches a report. The cloud and two signed-in callers, ada and
 * hal, are made once at the top, and ask sends their GET requests with the options as a query
 * string. Some tests change data through apiUrl or through the cloud's switches and then read the
 * effect through the reports, so the order of the steps within a test matters.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const { fetch, as, turn } = testCloud();
const ada = await as('admin@example.com');
const hal = await as('admin@example.net');

type Caller = typeof ada;
/**
 * URLSearchParams escapes quotes, `&`, `%` and `+`, so a search text reaches the service as it was
 * typed.
 */
const ask = async (who: Caller, address: string, options: Record<string, string> = {}) =>
  who('GET', `reportsApiUrl/api/v1/${address}?${new URLSearchParams(options)}`);
const idsOf = (rows: { id: number }[]) => rows.map(({ id }) => id);

test('all customers of a dealer arrive through the next links, each once', async () => {
  let { data } = await ask(ada, 'dealers(741)/customers', { $select: 'id' });
  const ids = idsOf(data.value);
  // The next link is requested as it came, with no option added, so it must itself carry the
  // `$select` and the position.
  while (data['@odata.nextLink']) {
    data = await (await fetch(new Request(data['@odata.nextLink']))).json();
    ids.push(...idsOf(data.value));
  }
  expect(ids).toHaveLength(291);
  // The length alone would not show a customer who came twice in place of another: 290 different
  // ids and one repeated also make 291.
  expect(new Set(ids).size).toBe(291);
});

/** The filter that the site uses to search: each word must be in one of the fields. */
const search = (text: string) =>
  text
    .replaceAll("'", "''")
    .split(' ')
    .map((word) => `(${['name', 'email', 'city'].map((field) => `contains(${field},'${word}')`).join(' or ')})`)
    .join(' and ');

// 'ann lee' becomes two groups joined by `and`, one for each word, and O'Neil is sent as
// 'O''Neil'. In the last case `+` is a word of its own.
test.each([
  ["O'Neil", [2002]],
  ['Sons & Co', [2005]],
  ['"Locks" <b>', [2005]],
  ['ann lee', [2321]],
  ['50% + tax', []],
])('a search for %s finds %j', async (text, found) => {
  const { status, data } = await ask(ada, 'dealers(741)/customers', { $filter: search(text) });
  // The status is compared too, so that a refused filter cannot pass for a search that finds
  // nobody.
  expect({ status, ids: idsOf(data.value) }).toEqual({ status: 200, ids: found });
});

// The number is a status if the request is refused and otherwise the count of rows. The `&x=` that
// ends the third address takes up the `?` that ask appends; without it, that text would become
// part of the value 5001.
test.each([
  ['dealers(741)/customers', 404],
  ['dealers(741)/hv.GetDetailedPanelMapData()', 404],
  ['dealers(381)/hv.GetSystemPeripheralsCounts()?control_system_id=5001&x=', 404],
  ['customers(2002)/control_systems', 404],
  ['panels(5001)/zones', 404],
  ['customers', 30],
  ['control_systems', 30],
  ['dealers()', 1],
  ['users()', 115],
  ['video_devices', 0],
  ['third_party_video_devices', 0],
])('another dealer gets nothing of ours from %s', async (address, expected) => {
  const { status, data } = await ask(hal, address, { $count: 'true' });
  expect(status === 200 ? data['@odata.count'] : status).toBe(expected);
  // A correct count does not tell whose rows they are, so the text of the answer is searched as
  // well.
  expect(JSON.stringify(data)).not.toMatch(/"(id|dealer_id|accessible_id)":741|Northstar|"c2[0-4]/);
});

test('a system of one dealer is not counted under the address of another', async () => {
  const kay = await as('kvr.admin@example.org');
  const counts = (dealer: number) =>
    ask(kay, `dealers(${dealer})/hv.GetSystemPeripheralsCounts()`, { control_system_id: '5001' });
  // The same caller gets the counts under 741, so this 404 comes from the dealer in the address,
  // not from a lack of access to system 5001.
  expect((await counts(381)).status).toBe(404);
  expect((await counts(741)).data).toMatchObject({
    DevicesCount: 9,
    ZonesCount: 100,
    OutputsCount: 10,
    UserCodesCount: 24,
    VideoDevicesCount: 1,
    ProfilesCount: 6,
    NotesCount: 3,
  });
});

/**
 * Gives undefined if the map has no row for the system.
 */
const mapRow = async (id: number) =>
  (await ask(ada, 'dealers(741)/hv.GetDetailedPanelMapData()', { $filter: `control_system_id eq ${id}` })).data
    .value[0];

test.each([
  [5003, 'arm_inactivity'],
  [5006, 'low_battery'],
  [5015, 'cell_signal'],
  [5020, 'trouble'],
  [5022, 'alarm'],
  [6002, 'ac_trouble'],
  [5013, ''],
])('the map marks what is wrong with system %i: %s', async (id, trouble) => {
  const row = await mapRow(id);
  const flags = ['arm_inactivity', 'low_battery', 'cell_signal', 'trouble', 'alarm', 'ac_trouble'];
  // The names are joined by commas, so a second flag would give 'trouble,alarm' and fail. The
  // empty text for 5013 means that no flag is set.
  expect(flags.filter((flag) => row[flag] === 1).join()).toBe(trouble);
});

test('a panel that reports over the network has neither a poor signal nor a carrier, until it has its SIM again', async () => {
  const reportBy = async (comm_type: string, comm_address: string) => {
    // The whole panel is sent back, with only the two fields of the connection replaced.
    const panels_attributes = [{ ...panel, comm_type, comm_address }];
    await ada('PUT', 'apiUrl/v2/customers/2003/control_systems/5015', { control_system: { panels_attributes } });
    const { cell_signal, carrier } = await mapRow(5015);
    return [cell_signal, carrier];
  };
  const { control_system } = (await ada('GET', 'apiUrl/v2/control_systems/5015')).data;
  // Read before the first change, so that the original address is still at hand for the last step.
  const [panel] = control_system.panels;
  expect(await reportBy('network', '198.51.100.9:2001')).toEqual([0, null]);
  expect(await reportBy('cell', panel.comm_address)).toEqual([1, 'AT&T']);
});

test('a system without a panel has a row, with an empty panel', async () => {
  expect(await mapRow(6150)).toMatchObject({ control_system_name: 'Unit 150', panel_id: null, hardware_model: null });
});

test('alarms and saved changes are in the next report, unless the reporting service lags behind', async () => {
  const rename = (name: string) =>
    ada('PUT', 'apiUrl/v2/customers/2002/control_systems/5013', { control_system: { name } });
  await turn('alarm', { id: 5013 });
  expect(await mapRow(5013)).toMatchObject({ alarm: 1, control_system_name: "O'Neil Home" });
  await rename('House');
  expect(await mapRow(5013)).toMatchObject({ control_system_name: 'House' });

  // Turning on the lag takes the copy at once, so it holds 'House' and misses the next rename.
  await turn('lag', { seconds: 60 });
  await rename('Villa');
  expect(await mapRow(5013)).toMatchObject({ control_system_name: 'House' });
  // 61 seconds exceed the lag of 60, so the next report renews the copy first.
  await turn('clock', { now: String(Date.now() + 61_000) });
  expect(await mapRow(5013)).toMatchObject({ control_system_name: 'Villa' });
  // A lag of 0 drops the copy, and reports read the live data again.
  await turn('lag', { seconds: 0 });
});

test('the reports on one panel name its users, their profiles, and the areas that these open', async () => {
  const post = (name: string, body: object) => ada('POST', `reportsApiUrl/api/v1/${name}`, body);
  const { data: users } = await post('UsersReport', { panel_id: 5001, profiles: [6] });
  expect(users.map((user: { record_number: number }) => user.record_number)).toEqual([20, 21, 22]);
  expect(users[0].profile1_name).toBe('SPA MEMBERS');
  const { data: profiles } = await post('ProfilesReport', { panel_id: 5001, areas: [] });
  expect(profiles).toHaveLength(6);
  expect(profiles[0]).toMatchObject({ number: 1, name: 'MASTER', access_areas: expect.arrayContaining([1]) });
  expect((await hal('POST', 'reportsApiUrl/api/v1/UsersReport', { panel_id: 5001 })).status).toBe(404);
});

test('the events of a panel can be narrowed by kind and by the time that its own clock showed', async () => {
  const { data } = await ask(ada, 'dealers(741)/hv.GetReportEvents()', {
    $filter: `panel_id eq 5001 and ( event_detail_user_number eq 1 ) and ( subcategory_id eq 15 )`,
    $select: 'subcategory_display_name, event_event_at',
  });
  const times = data.value.map((row: { event_event_at: string }) => row.event_event_at.slice(11, 16));
  // The set below would be satisfied by a single event, so the number of rows is checked too.
  expect(times.length).toBeGreaterThan(18);
  expect(new Set(times)).toEqual(new Set(['08:00']));
});

test('an unknown filter is refused, not guessed', async () => {
  // `like` is not an operator of OData, and the answer must be an error rather than an unfiltered
  // list.
  expect((await ask(ada, 'customers', { $filter: "name like 'x'" })).status).toBe(400);
});
