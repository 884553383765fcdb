/*
 * Runs the report services against a test cloud and checks both the rows they return and the
 * addresses they ask for. The replaced `transport.send` notes the address of each request in
 * `asked` and then lets the cloud answer it. Before each test the services are reset and an admin
 * is signed in, which also empties `asked`. A test that wants to judge one particular read empties
 * the list again just before it, since its first or last entry is what gets inspected.
 */
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import type { MapRow } from '@/common/api/report-rows';
import { Customer } from '@/common/customers/customer';
import { clearServices, resetServices } from '@/common/lib/service';
import { ControlSystemService } from '@/common/systems/control-system-service';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { DashboardDataService } from './dashboard-data-service';
import type { OnRows } from './odata-page-service';
import { DealerModemService } from './dealer-modem-service';
import { ODataService } from './odata-service';
import { eventsFilterText, ReportService } from './report-service';
import { SearchDataService } from './search-data-service';

const { fetch, as, turn } = testCloud();
const asked: URL[] = [];

/** Signs somebody in, and notes what is asked from then on. */
async function signIn(email = 'admin@example.com') {
  // The token goes on the transport, so that what the services ask afterwards is asked as this
  // user. The list is emptied last and in place, because `transport.send` keeps adding to this
  // same array.
  const { user } = await as(email);
  transport.auth_token = user.authentication_token;
  asked.length = 0;
}
// The address is noted before the request is passed on, so requests that fail count too, and an
// empty list proves that nothing was sent.
transport.send = (request) => {
  asked.push(new URL(request.url));
  return fetch(request);
};
// The cloud's data is not put back here. A test whose changes would disturb later ones has to do
// that itself, as the one that renames a customer does.
beforeEach(async () => {
  resetServices();
  await signIn();
});
// Some tests fake the date, and a test that fails halfway could not undo that itself.
afterEach(() => void vi.useRealTimers());

test('a large dealer comes whole, and every page is asked for with the token once', async () => {
  // Distinct ids are counted, so a customer repeated on two pages can't make up for one that is
  // missing.
  const customers = await DashboardDataService.getCustomersForDealer(741);
  expect(new Set(customers.map(({ id }) => id)).size).toBe(291);
  expect(asked.length).toBeGreaterThan(2);
  // `getAll` returns each occurrence of the parameter. If the address of a next page already had
  // the token and it were added again, two entries would show up here.
  expect(asked.map(({ searchParams }) => searchParams.getAll('auth_token'))).toEqual(
    asked.map(() => [transport.auth_token]),
  );
});

// Each text has a character with a meaning in a filter or an address, and has to be taken
// literally. The curly apostrophe finds the same customer as the straight one, and the last text,
// which would end the quoted string and add a condition of its own, finds nobody.
test.each([
  ["O'Neil", [2002]],
  ['O’Neil', [2002]],
  ['Sons & Co', [2005]],
  ['"Locks" <b>', [2005]],
  ['50% + tax', []],
  ["') or contains(name,'", []],
])('a search for %s finds just that', async (text, ids) => {
  // The same text goes through the search of one dealer, the search of all dealers and the
  // customer list, which all have to agree.
  const found = [
    await SearchDataService.customerSearch(741, text),
    await SearchDataService.customerSearch(null, text),
    await ODataService.getCustomersForDealer(741, text),
  ];
  expect(found.map((rows) => rows.map(({ id }) => id))).toEqual([ids, ids, ids]);
  // The map has one row for each system, so a customer with two systems comes twice. The set
  // reduces them to customers.
  const systems = await DashboardDataService.getMapDataFKSearch(741, text);
  expect([...new Set(systems.map(({ customer_id }) => customer_id))]).toEqual(ids);
});

test('the phone finds an account as the tables write it', async () => {
  // The part before the dash counts as well: the same number with 2 in front finds nothing.
  const find = (account: string) => DashboardDataService.getMapDataFKSearch(741, account);
  expect((await find('1-5013')).map(({ customer_name }) => customer_name)).toEqual(["O'Neil"]);
  expect(await find('2-5013')).toEqual([]);
});

// Ids become part of a filter or a path, where such texts would widen the condition or lead to
// another address. They have to be refused before a request is made.
test.each([
  ['a customer', () => DashboardDataService.getSystemsForCustomer(741, '2001 or 1 eq 1')],
  ['a panel', () => DashboardDataService.getMapDataForPanel(741, "5001 or name ne ''")],
  ['a dealer', () => DashboardDataService.getCustomersForDealer('381)/customers?x=(')],
  ['no dealer', () => ODataService.getPersonnelIds(undefined!)],
])('an id that is none asks for nothing: %s', async (_, ask) => {
  await expect(ask()).rejects.toThrow('An id is a whole number');
  expect(asked).toEqual([]);
});

test('counts by month step over short months and into the last year', async () => {
  // Only `Date` is faked, so that the timers that requests may need go on running. The day is
  // March 31, 2026: setting just the month back to February would give February 31, which
  // JavaScript turns into March 3, and March would be counted twice.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 31, 12) });
  const months = await DashboardDataService.getCountForMonthPastRange(741, 3, async (_, month, year) => ({
    month,
    year,
    count: 0,
  }));
  // Going back 3 months gives four entries, as the current month is included, with the newest
  // first.
  expect(months.map(({ month, year }) => `${month}/${year}`)).toEqual(['3/2026', '2/2026', '1/2026', '12/2025']);
});

test('the months of the years hold every system once', async () => {
  const total = await DashboardDataService.getNumberOfSystemsForDealer(741);
  const months = await DashboardDataService.getCountForMonthPastRange(
    741,
    36,
    DashboardDataService.getSystemsAddedForMonth,
  );
  // The sum only fits if the months neither overlap nor leave a gap, and if no system in the test
  // data is older than the range.
  expect(months.reduce((sum, { count }) => sum + count!, 0)).toBe(total);
});

test('as many app users are counted as are listed', async () => {
  const listed = await DashboardDataService.getDealersCustomerUsers(741);
  expect(await DashboardDataService.getNumberOfAppUsersForDealer(741)).toBe(listed.length);
});

test('a month begins at midnight here', async () => {
  await DashboardDataService.getSystemsAddedForMonth(741, 12, 2026);
  // The service takes months from 1, `Date` from 0, so 12 and 11 are both December. Local midnight
  // is converted to UTC, and the milliseconds are cut off because the filter is written without
  // them.
  const from = new Date(2026, 11, 1).toISOString().replace('.000', '');
  expect(asked.at(-1)!.searchParams.get('$filter')).toContain(`created_at ge ${from}`);
});

describe('the map of a dealer', () => {
  const read = (onRows?: OnRows<MapRow>) => DashboardDataService.getDealerMapData(741, false, onRows);
  const change = () => DashboardDataService.forceDashboardReload();
  // Looks at the first request only, so `asked` has to be emptied right before the read in
  // question. A read of the whole map has no `$filter`, one for what is new has.
  const isWholeRead = () => !asked[0].searchParams.has('$filter');
  const panel = {
    comm_type: 'persistent',
    account_prefix: 1,
    account_number: 77,
    remote_key: '',
    serial_number: '00A0BEEF',
    hardware_model: 'ZN40',
    software_version: '212',
  };

  test('is read whole once, then only what is new, also what came during the first read', async () => {
    const ada = await as('admin@example.com');
    let added: ReturnType<typeof ada> | undefined;
    // Its customer's name lies on a page long read.
    const before = await read((rows) => {
      // The callback gets all rows so far and so passes 1000 more than once. `??=` makes sure that
      // the system is added a single time.
      if (rows.length > 1000)
        added ??= ada('POST', 'apiUrl/v2/customers/2010/control_systems', {
          control_system: { name: 'Shed', panels_attributes: [panel] },
        });
    });
    // The system has to exist before the next read starts, and only that read may be in `asked`.
    const { control_system } = (await added!).data;
    asked.length = 0;

    // The dealer is given as text here and as a number in the first read, and both have to lead to
    // the same kept rows.
    const after = await DashboardDataService.getDealerMapData('741');
    expect(isWholeRead()).toBe(false);
    const ids = after.map((row) => row.control_system_id);
    expect(new Set(ids)).toEqual(new Set([...before.map((row) => row.control_system_id), control_system.id]));
    // The set above would hide a row that came in both reads; the length does not.
    expect(ids).toHaveLength(before.length + 1);
  });

  test('is corrected once a system or customer turns out to be changed or deleted', async () => {
    // Registered before anything is changed, so the cloud is put back even if an expectation
    // fails.
    onTestFinished(() => turn('reset'));
    const listed = async () => {
      const rows = await read();
      return rows
        .filter(({ customer_id }) => customer_id === 2002)
        .map((row) => [row.customer_name, row.control_system_name]);
    };
    const before = await listed();
    const tess = await as('tech@example.com');
    await tess('PUT', 'apiUrl/v2/customers/2002', { customer: { name: 'Neil' } });
    // The rename went straight to the cloud, and reading only what is new does not reveal it. Once
    // the app itself reads the customer on the next line, the map has to follow.
    expect(await listed()).toEqual(before);
    await new Customer({}).get(2002);
    expect(await listed()).toEqual([
      ['Neil', "O'Neil Home"],
      ['Neil', "O'Neil Garage"],
    ]);
    // Merely opening systems must not cause the whole map to be read again.
    for (const id of [5001, 5012, 5014, 6150]) await ControlSystemService.show(2002, id);
    asked.length = 0;
    await read();
    expect(isWholeRead()).toBe(false);

    const ada = await as('admin@example.com');
    await ada('DELETE', 'apiUrl/v2/control_systems/5014');
    // The 404 is how the app learns of the deletion, and from then on the system must be gone from
    // the map.
    await expect(ControlSystemService.show(2002, 5014)).rejects.toThrow('404');
    expect(await listed()).toEqual([['Neil', "O'Neil Home"]]);
  });

  test('who comes back while it is read waits for the same answers', async () => {
    const first = read();
    const notices: number[] = [];
    const second = read((rows) => notices.push(rows.length));
    // `toBe` compares identity: both callers get the very same array, not two equal ones.
    expect(await second).toBe(await first);
    // Later pages have a `$skip`, so a single request without one means that the map was read
    // once.
    expect(asked.filter(({ searchParams }) => !searchParams.has('$skip'))).toHaveLength(1);
    expect(notices.length).toBeGreaterThan(10);
  });

  test('what is known is there at once, also while changes are read', async () => {
    const { length } = await read();
    change();
    const notices: number[] = [];
    const reading = read((rows) => notices.push(rows.length));
    // Checked before anything is awaited: the known rows have to be handed over during the call
    // itself.
    expect(notices).toEqual([length]);
    await reading;
    expect(notices).toEqual([length]);
  });

  // 14,400,001 milliseconds are four hours and one more, just past the time for which the map is
  // kept.
  test.each([
    ['four hours later', () => void vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 14_400_001 })],
    ['after a change', change],
    ['for the next user', clearServices],
  ])('is read whole again %s', async (_, happens) => {
    await read();
    happens();
    asked.length = 0;
    await read();
    expect(isWholeRead()).toBe(true);
  });

  test.each([
    ['a change', change],
    ['signing out', clearServices],
  ])('is not kept when %s happened while it was read', async (_, happens) => {
    const reading = read();
    happens();
    // The interrupted read may fail, which is of no interest here. What counts is that the next
    // one starts afresh.
    await reading.catch(() => {});
    asked.length = 0;
    await read();
    expect(isWholeRead()).toBe(true);
  });
});

describe('the reports on a panel', () => {
  test('profiles name the areas of their own panel', async () => {
    // Leaves the areas of panel 5002 in the service. The report on 5001 has to notice that they
    // belong to another panel and read its own, which then replace them.
    await ReportService.getAreas(5002);
    ReportService.filters = { panel_id: 5001, areas: [] };
    const rows = await ReportService.getProfilesReport();
    expect(rows).toContainEqual({ name: 'MASTER', number: 1, access_area_number: 2, access_area_name: 'AREA 2' });
    expect(ReportService.areas?.panelID).toBe(5001);
  });

  test('a report of users uses its filter up, one of events can be run again', async () => {
    ReportService.filters = { panel_id: 5001, profiles: [1] };
    const users = await ReportService.getUsersReport();
    expect(new Set(users.map(({ profile1_name }) => profile1_name))).toEqual(new Set(['MASTER']));
    expect(ReportService.filters).toBeUndefined();

    // The empty list of users adds no condition, while the areas and the subcategories both have
    // to match.
    ReportService.filters = { panel_id: 5001, areas: [1], users: [], subcategory_ids: [15, 16] };
    const events = await ReportService.getEventsReport(741);
    expect(new Set(events.map((event) => event.subcategory_display_name))).toEqual(new Set(['Opening', 'Closing']));
    expect(ReportService.filters).toBeDefined();
  });

  test('every wish of an events report is in its filter', () => {
    // The empty list and the null date leave no trace in the text. Users come before zones
    // although they are given after them, because the order of `LISTS` decides.
    expect(
      eventsFilterText({
        panel_id: 12,
        zones: [3, 4],
        users: [7],
        areas: [],
        event_date_low: '2021-03-01T00:00:00Z',
        event_date_high: null,
      }),
    ).toBe(
      'panel_id eq 12 and ( event_detail_user_number eq 7 ) and ' +
        '( event_detail_zone_number eq 3 or event_detail_zone_number eq 4 ) and event_event_at gt 2021-03-01T00:00:00Z',
    );
  });
});

test("the dealer's modems come with the latest shipped first", async () => {
  const modems = await DealerModemService.getModems(741);
  const dates = modems.map(({ ShipDate }) => ShipDate);
  expect(dates).toEqual(dates.toSorted().toReversed());
  // The null stands for a modem without a system, which has to be listed as well. The order of
  // these ids is left open, and the length rules out further ones.
  const old = modems.filter(({ Radio }) => Radio !== 'LTE').map(({ ControlSystemId }) => ControlSystemId);
  expect(old).toHaveLength(13);
  expect(old).toEqual(expect.arrayContaining([5008, 5009, 5019, 6244, null]));
});
