/*
 * Checks the filters by calling them through the registry by name, the way tables do. Filters
 * whose result depends on their arguments alone are listed in a table that is flattened into one
 * test per row. Those that depend on the clock, the time zone or a mounted component have tests of
 * their own below. These change the time zone and the clock of the whole process, so both are
 * restored after each test.
 */
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { afterEach, expect, test, vi } from 'vitest';
import { dayText } from './dates';
import { type FilterName, filters } from './registry';

/**
 * Each case holds the list of arguments first and the expected result second, so a filter that
 * takes a list needs one more pair of brackets: `[[[]], 0]` calls `numOpenJobs([])`. The type
 * rejects names that are not in the registry, but a filter without cases goes unnoticed. Give each
 * `range` case its own list, because that filter appends to the list it gets.
 */
const cases: Partial<Record<FilterName, [args: unknown[], shown: unknown][]>> = {
  zpad: [
    [[5, 3], '005'],
    [[1234, 3], '1234'],
    [[undefined, 3], '000'],
    [[7], '7'],
  ],
  zpadIPV6: [
    [['fe80::1'], 'fe80:0000:0000:0000:0000:0000:0000:0001'],
    [['1::'], '0001:0000:0000:0000:0000:0000:0000:0000'],
    [['::'], '0000:0000:0000:0000:0000:0000:0000:0000'],
    [['2001:db8:0:0:0:0:0:ABCD'], '2001:0db8:0000:0000:0000:0000:0000:ABCD'],
    [[null], ''],
  ],
  titlecase: [
    [['THE QUICK FOX OF THE YEAR'], 'The Quick Fox of the Year'],
    [['a thing to look at'], 'A Thing to Look At'],
    [['home: an in-depth look'], 'Home: An In-Depth Look'],
    [['tools, e.g. vs. kvr.example'], 'Tools, e.g. vs. kvr.example'],
    [['élan vital'], 'Élan Vital'],
    [['ŁÓDŹ CENTRUM'], 'Łódź Centrum'],
    [[null], ''],
  ],
  capitalize: [
    [['hello McCoy world'], 'Hello McCoy world'],
    [['hello McCoy re-run', true], 'Hello McCoy Re-Run'],
    [['Überlingen'], 'Überlingen'],
    [['čakovec žito', true], 'Čakovec Žito'],
    [[undefined], ''],
  ],
  hyphenscoretospaces: [
    [['credit-card_auto-pay'], 'credit card auto pay'],
    [[''], undefined],
  ],
  characters: [
    [['Hello brave world', 12], 'Hello brave…'],
    [['Hello brave world', 12, true], 'Hello brave…'],
    [['Hello brave world', 8], 'Hello…'],
    [['Hello brave world', 8, true], 'Hello br…'],
    [['Hello', 5], 'Hello'],
    [['Hello', 0], ''],
    [['Hello', 'all'], 'Hello'],
    [[undefined, 5], undefined],
  ],
  telephone: [
    [['5551234'], '555-1234'],
    [['8005551234'], '(800) 555-1234'],
    [['18005551234'], '1 (800) 555-1234'],
    [['0911'], '0911'],
    [[8005551234], 8005551234],
    [[null], undefined],
  ],
  commas_to_range: [
    [['1,2,3,7,8,10,11,12'], '1-3,7-8,10-12'],
    [['3,2,1'], '3,2,1'],
    [['001,002,5'], '001-002,5'],
    [['7'], '7'],
  ],
  splitPascalCase: [
    [['lightCommercial'], 'Light Commercial'],
    [['LightCommercial'], ' Light Commercial'],
    [[5], 5],
  ],
  addSpaceAfterComma: [[['a,b,c'], 'a, b, c']],
  replaceSingleQuotes: [[["a='b' &apos;&#39;&#x27;"], `a="b" '''`]],
  range: [
    [
      [[], '3'],
      [0, 1, 2],
    ],
    [[['a'], 'many'], ['a']],
  ],
  unique: [
    [
      [[{ id: 1, at: 'a' }, { id: 2 }, { id: 1, at: 'b' }], 'id'],
      [{ id: 1, at: 'a' }, { id: 2 }],
    ],
    [[[{ id: { n: 1 } }, { id: { n: 1 } }, 5, 5]], [{ id: { n: 1 } }, 5]],
    [
      [[5, 5], false],
      [5, 5],
    ],
  ],
  trusted: [
    [['https://site.example/programming'], 'https://site.example/programming'],
    [['javascript:alert(1)'], undefined],
    [['file:///etc/passwd'], undefined],
  ],
  billing: [
    [[12.5], '$12.50/mo'],
    [[1234], '$1,234.00/mo'],
    [[0], 'Free'],
    [[undefined], 'Free'],
  ],
  twilightOffsetPhrase: [
    [[-15], '15 min. before'],
    [[0], 'at'],
    [[null], 'at'],
    [[45], '45 min. after'],
  ],
  numOpenJobs: [
    [[[[{ Status: 'open' }, { Status: 'closed' }], [{ Status: 'open' }]]], 2],
    [[[]], 0],
    [[undefined], undefined],
  ],
  control_system_comm_type: [
    [['cell'], 'Cellular'],
    [['CELL'], 'Unknown'],
    [['NETWORK'], 'Network'],
    [['SNAPWIRE'], 'Snapwire'],
    [['persistent_w_cell_backup'], 'Snapwire + Cell Backup'],
    [['Snapwire + Cell Backup'], 'Snapwire + Cell Backup'],
    [[''], 'Unknown'],
    [[null], ''],
  ],
  control_system_hardware_model: [
    [['ZNLP'], 'ZNLplus'],
    [['ZNLP', 'ZNLtouch'], 'ZNLtouch'],
    [['ZN20', 'ZNLtouch'], 'ZN20'],
  ],
  control_system_country_code: [
    [[null], 'United States (+1)'],
    [['52'], 'Mexico (+52)'],
    [['44'], '44'],
  ],
  comm_type: [
    [[''], 'None'],
    [['L'], 'CELL'],
    [[undefined], 'Unknown'],
  ],
  device_type: [
    [['1'], 'Door'],
    [[1], 'Unknown'],
  ],
  carrier_codes: [
    [[true, 'VERIZON LTE', 'connected'], 'CONNECTED'],
    [['false', 'Verizon', 'connected'], 'NOT CONNECTED'],
    [['active', 'Verizon', 'status'], 'Active'],
    [['310', 'Verizon', 'other'], '310'],
    [['active', 'AT&T', 'status'], undefined],
  ],
  authority_levels: [
    [[null], 'Standard'],
    [[undefined], undefined],
    [['support'], 'Customer Support'],
  ],
  custRoleType: [
    [[3], 'Custom'],
    [['3'], undefined],
  ],
  hvAdditionalFeatures: [
    [['317'], 'Rate Plan (Fire)'],
    [['constructor'], 'constructor'],
  ],
  featureKeys: [
    [['door_add_on_a'], '64 Doors'],
    [['one_of_two'], 'One Of Two'],
    [[5], undefined],
  ],
  customerRating: [
    [[5.5], 'Below Average'],
    [[5.6], 'Average'],
    [[8.5], 'Great'],
    [[9], 'Excellent'],
    [[0], undefined],
  ],
};

/**
 * `Object.entries` widens the names to plain strings, hence the cast back to `FilterName`.
 */
const rows = Object.entries(cases).flatMap(([name, all]) =>
  all.map(([args, shown]) => ({ name: name as FilterName, args, shown })),
);

test.each(rows)('$name of $args is $shown', ({ name, args: [value, ...more], shown }) => {
  // The registry's loose types let a case pass values that a filter's own signature forbids, such
  // as a number to `device_type`. `toEqual` compares by content, which the cases with lists and
  // records need.
  expect(filters[name](value, ...more)).toEqual(shown);
});

/**
 * Read once while the file loads, before a test replaces it.
 */
const home = process.env.TZ;
afterEach(() => {
  vi.useRealTimers();
  // Assigning undefined would store the text "undefined" as the zone, so an entry that was not set
  // before has to be deleted.
  if (home === undefined) delete process.env.TZ;
  else process.env.TZ = home;
});

// At the chosen moment it is still May 31 in Chicago but already June 1 in Berlin, so a mix of
// local and UTC dates in the calculation could show up as a wrong month.
test.each(['America/Chicago', 'Europe/Berlin'])('a customer is never younger than new, in %s', (zone) => {
  process.env.TZ = zone;
  // Fake timers are not switched on, so this replaces only the date, and real timers keep running.
  vi.setSystemTime(new Date('2026-06-01T00:30:00Z'));
  const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();
  // The first value is negative and lies about 86 seconds in the future, as when the server's
  // clock is ahead; it must still give "0mo". 40 days back is April 22, one full month, and 400
  // days back is April 27 of the year before, which is 1 year and 1 month.
  expect([-0.001, 0, 40, 400].map((days) => filters.customer_age(daysAgo(days)))).toEqual([
    '0mo',
    '0mo',
    '1mo',
    '1yr 1mo',
  ]);
});

// Clocks in Chicago go forward on March 8, 2026, between the two dates. Going back 7 times 24
// hours would end at 8:30, so the days have to be counted on the calendar. The zone must be set
// first, because the dates below are built in local time.
test('a day back keeps the time of day, also when the clocks have changed', () => {
  process.env.TZ = 'America/Chicago';
  vi.setSystemTime(new Date(2026, 2, 10, 9, 30));
  expect(filters.techTrackTechList('7')).toEqual(new Date(2026, 2, 3, 9, 30));
});

// JavaScript reads the first and third text as UTC but the second as local time. In Los Angeles,
// midnight UTC is still the afternoon of December 3, so a local reading would show the wrong day
// for two of the three.
test.each(['2026-12-04', '2026-12-04T00:00:00', '2026-12-04T00:00:00.000Z'])('the day %s is one everywhere', (day) => {
  process.env.TZ = 'America/Los_Angeles';
  expect(dayText(day, 'shortDate')).toBe('12/4/26');
});

test('a check mark can be seen and heard, and a missing one is nothing', () => {
  // The icon is a Quasar component, so the plugin is installed for the mount. `get` throws if
  // nothing has the role, which checks the role as well as the label.
  const page = mount({ render: () => filters.checkmark(true) }, { global: { plugins: [Quasar] } });
  expect(page.get('[role=img]').attributes('aria-label')).toBe('Yes');
  expect(filters.checkmark(false)).toBe('');
});
