/*
 * Exercises copying one change to several systems against a simulated cloud that is built anew
 * before each test. Jobs are ordered through `MultiPanelService`, and the tests then wait for the
 * alerts or for `activeJobs`, as the jobs end in the background. The list of systems is run
 * without a component: a test changes reactive props or panels, lets the watchers run, and reads
 * what is ticked, shown, opened or left out. The remaining tests call the filter, comparison and
 * template functions directly.
 */
import { PROPS } from '@/common/config/props';
import { alerts } from '@/common/ui/alerts';
import { restoreDrafts, collectDrafts } from '@/common/ui/leaving';
import { beforeEach, expect, test, vi } from 'vitest';
import { effectScope, nextTick, reactive } from 'vue';
import { programmingCloud } from '../testing';
import type { Item } from '../types';
import { judge, lockMessage, type PanelFilter, type PanelOptions, warningsOn } from './choices';
import { evalComparison, interpolateValue } from './comparison';
import { type MultiPanelListProps, useMultiPanelList } from './multi-panel-list';
import { MultiPanelService, type OfferedPanel } from './multi-panel-service';

const [RESORT, STORAGE] = [2001, 2007];
const [MAIN_LODGE, CONFERENCE, STAFF_HOUSE, BOILER_HOUSE, KITCHEN] = [5001, 5002, 5003, 5004, 5005];

let cloud: Awaited<ReturnType<typeof programmingCloud>>;
beforeEach(async () => {
  cloud = await programmingCloud();
  // The watcher and the follower of a group both pause for this time between reads. One
  // millisecond lets several rounds fit into a `waitFor`.
  Object.assign(PROPS, { multiPanelWatcherInterval: 1 });
});

test('a copy reaches each panel with its own data, and who has not taken it is named with the reason', async () => {
  const to = [MAIN_LODGE, KITCHEN].map((id) => ({ id }));
  // The names have typographic apostrophes, which `panelCreateJob` replaces in the JSON. The
  // expectations below therefore have plain ones.
  const data = ['THE LODGE’S', 'THE KITCHEN’S'].map((name) => ({ user_code: { name, code: '88123' } }));
  // `data` is a list, so each panel gets the entry at its own place. No name is given, so the
  // title comes from the first job, which has a name but no number yet.
  await MultiPanelService.createMultiPanelJob(MAIN_LODGE, 'ADD_ZQ_USER_V2', to, data);
  await vi.waitFor(() => expect(alerts).toHaveLength(1));
  const text = 'Not done on Kitchen (The panel is offline)';
  expect(alerts[0]).toMatchObject({ type: 'error', title: "Add User Code THE LODGE'S", text });
  const lodge = await cloud.loadPanel(MAIN_LODGE, ['user_codes']);
  expect(lodge.user_codes!.at(-1)).toMatchObject({ name: "THE LODGE'S" });
});

// Group names leave out the `_V2` of the job, and schedules of the `ARM` and `OUT` kinds share the
// group type `ZN_SCHEDULE`. The command picks the builder in `createMultiPanelJob`, where adding
// corresponds to `create`.
test.each([
  ['UPDATE_OUT_SCHEDULE_V2', 'UPDATE_ZN_SCHEDULE', 'update'],
  ['ADD_ARM_SCHEDULE_V2', 'ADD_ZN_SCHEDULE', 'create'],
  ['DELETE_ZQ_SCHEDULE_V2', 'DELETE_ZQ_SCHEDULE', 'delete'],
  ['ADD_ZN_USER_V2', 'ADD_ZN_USER', 'create'],
] as const)('%s goes into the group %s', (job, group, command) => {
  expect(MultiPanelService.calcJobDetails(job)).toEqual({ job, group, command });
});

test('the watcher tells of jobs until none is left, also when the line was gone for a moment', async () => {
  await cloud.turn('speed', { factor: 1 });
  const jobs = MultiPanelService.ZQ_USER_JOBS;
  await MultiPanelService.createMultiPanelJob(MAIN_LODGE, 'DELETE_ZQ_USER_V2', [{ id: MAIN_LODGE }], undefined, '0007');
  // The job just ordered deletes a user, so asking for schedule jobs of the same panel must not
  // find it.
  expect(await MultiPanelService.getActiveJobsForPanelConcept(MAIN_LODGE, MultiPanelService.ZQ_SCHEDULE_JOBS)).toEqual(
    [],
  );
  MultiPanelService.startMultiPanelWatcher(MAIN_LODGE, jobs);
  await vi.waitFor(() => expect(MultiPanelService.activeJobs).toMatchObject([{ SelectedItem: '0007' }]));
  // A failed read leaves `activeJobs` as it was. The list held a job before, so it can only become
  // empty here through a later read that succeeded.
  await cloud.turn('calls', { path: 'oSchedulerJobs', status: 0 });
  await cloud.turn('clock', { now: String(Date.now() + 60_000) });
  await vi.waitFor(() => expect(MultiPanelService.activeJobs).toEqual([]));
});

test('both lists hold all systems of a customer that can be programmed, with the own one chosen', async () => {
  const facts = (panels: Awaited<ReturnType<typeof MultiPanelService.getPanels>>) =>
    panels.map(({ id, name, hardware_family, online, selected }) => ({ id, name, hardware_family, online, selected }));
  // The own id is passed as text while panels have numeric ids, so this also covers the comparison
  // with `sameId`.
  const listed = facts(await MultiPanelService.getPanels(STORAGE, '6146'));
  const reported = facts(await MultiPanelService.getPanelsWithOdata(STORAGE, '6146'));
  expect(listed).toHaveLength(149); // one has no panel
  // The reporting service is not asked for the hardware family, which is derived from the model
  // there. Equality covers that derivation and the order of the systems too.
  expect(reported).toEqual(listed);
  expect(listed.filter(({ selected }) => selected)).toMatchObject([{ id: 6146, name: 'Unit 146' }]);
});

/** The systems of the resort, offered on the screen of one of them. */
async function offer(own: number, given: Partial<MultiPanelListProps> = {}) {
  // The panels must be reached through this reactive object, as a change to a raw panel would not
  // trigger the watchers. They are spread in last, so `given` cannot replace them.
  const props = reactive({ ...given, panels: await MultiPanelService.getPanels(RESORT, own) }) as MultiPanelListProps;
  let selected: number[] = [];
  // Outside a component, the scope is what owns the watchers and computed values of the list.
  const list = effectScope().run(() =>
    useMultiPanelList(props, { selection: (panels) => (selected = panels.map(({ id }) => id)), list: () => {} }),
  )!;
  // `selected` is a function because each report of the list replaces the array. A plain property
  // would keep the empty one.
  return { props, list, selected: () => selected, panel: (id: number) => props.panels!.find((one) => one.id === id)! };
}
/**
 * A filter states what a system must meet, and its action applies where that does not hold. This
 * one hides every system of another family than ZQ580.
 */
const family: PanelFilter = { field: 'ITEM.hardware_family', operator: '==', value: 'ZQ580', action: 'hide' };
const firmware = (value: number): PanelFilter => ({
  field: 'ITEM.software_version',
  operator: '>=',
  value,
  action: 'disable',
});

test.each([
  ['online', MAIN_LODGE, [MAIN_LODGE, CONFERENCE, STAFF_HOUSE, BOILER_HOUSE], 'they are offline: Kitchen'],
  ['offline', KITCHEN, [KITCHEN], 'this system is offline: Main Lodge, Conference Centre, Staff House, Boiler House'],
])('a screen of a system that is %s offers what it can reach, and names the rest', async (_, own, offered, leftOut) => {
  const { list, selected } = await offer(own, { filters: [family] });
  list.setSelected(true);
  // The selection is reported by a watcher, so it is up to date only after the next tick.
  await nextTick();
  expect(selected()).toEqual(offered);
  expect(list.leftOut).toBe(`Left out, as ${leftOut}`);
  // The search matches no system, yet clearing still takes the ticks off those out of sight. The
  // own system keeps its tick.
  list.search = 'no such name';
  list.setSelected(false);
  await nextTick();
  expect(selected()).toEqual([own]);
});

test('a system that was never connected is left out, and its own screen offers no others', async () => {
  const { list, panel } = await offer(MAIN_LODGE, { filters: [family] });
  const offered = () => list.shown.map((one) => one.panel.id);
  panel(STAFF_HOUSE).arming_system = null;
  expect(offered()).toEqual([MAIN_LODGE, CONFERENCE, BOILER_HOUSE]);
  expect(list.leftOut).toBe(
    'Left out, as they are not connected yet: Staff House. Left out, as they are offline: Kitchen',
  );
  // With the own system not connected, the reason no longer lies with the others: all of them are
  // left out on its account, and only the own one stays.
  panel(MAIN_LODGE).arming_system = null;
  expect(offered()).toEqual([MAIN_LODGE]);
  expect(list.leftOut).toMatch(/^Left out, as this system is not connected yet: Conference Centre, /);
});

test('a system that a change rules out loses its tick for good, also the own one', async () => {
  const { props, list, panel, selected } = await offer(BOILER_HOUSE, { filters: [firmware(100)] });
  panel(MAIN_LODGE).selected = true;
  // Raising the limit from 100 to 171 rules out the own system, which loses its tick and is
  // opened. Main Lodge meets both limits and stays ticked.
  props.filters = [firmware(171)];
  await nextTick();
  expect([selected(), [...list.opened]]).toEqual([[MAIN_LODGE], [BOILER_HOUSE]]);
  // Clearing normally keeps the own system, but here it had already lost its tick. Lowering the
  // limit again allows it without ticking it, so nothing is selected.
  list.setSelected(false);
  props.filters = [firmware(100)];
  await nextTick();
  expect(selected()).toEqual([]);
});

// Versions in the six hundreds are held against 671 instead of 171. As a plain number 600 would
// pass 171, yet it is refused with 671 as the limit, while 693 passes.
test.each([
  ['170', '171'],
  ['171', ''],
  ['600', '671'],
  ['693', ''],
])('what came with firmware 171 can not go to a panel with %s before %s', (software_version, first) => {
  // The template shows nothing but the limit that was applied, so the message can be compared with
  // a bare number. An empty message means that the panel is not locked.
  const filter = { ...firmware(171), displayTemplate: '{{ multiPanelFilterData.value }}' };
  expect(lockMessage(judge({ software_version } as OfferedPanel, [filter]))).toBe(first);
});

test('what is chosen beforehand is ticked when the list has come, and again for a number of its own', async () => {
  const nestedList: PanelOptions['nestedList'] = {
    property: 'profiles',
    field: 'number',
    displayTemplate: '{{ name }}',
  };
  const { props, panel } = await offer(MAIN_LODGE, { options: { nestedList }, nextManUp: true });
  const other = panel(STAFF_HOUSE);
  other.nestedListData = ['002'];
  const ticked = () => other.profiles!.filter(({ selected }) => selected).map(({ number }) => number);
  await other.fetch('profiles');
  await nextTick();
  // The profiles have come and `nestedListData` names one of them, but nothing is ticked while
  // `nextManUp` is true. Setting it to false ticks 002 without another fetch.
  expect(ticked()).toEqual([]);
  props.nextManUp = false;
  await nextTick();
  expect(ticked()).toEqual(['002']);
});

const check = { concept: 'user_codes', number: '0012', tell: ({ name }: Item) => String(name) } as const;
test('a system that is ticked says what the copy would replace there, whatever ticked it', async () => {
  const { list, panel } = await offer(MAIN_LODGE, { options: { duplicateCheck: check }, filters: [family] });
  // The number 12 here must match the text `0012` of the check. The other systems have no list
  // set, so theirs has to arrive before they can warn.
  panel(STAFF_HOUSE).user_codes = [{ number: 12, name: 'COOK' }];
  list.setSelected(true);
  const replaced = () => list.selected.map((one) => warningsOn(one, { duplicateCheck: check }).join());
  await vi.waitFor(() => expect(replaced()).toEqual(['', 'USER 12', 'COOK', '']));
  // Compared as sets, because the order in which systems are opened is not part of what is
  // promised.
  await vi.waitFor(() => expect(new Set(list.opened)).toEqual(new Set([CONFERENCE, STAFF_HOUSE])));
});

test('"Select All" reads and shows the choices for each system, as a tick does', async () => {
  const read = vi.fn<(panel: OfferedPanel, why: string) => Promise<void>>().mockResolvedValue();
  const nestedList = { property: 'profiles', field: 'number', displayTemplate: '{{ name }}', read } as const;
  const { list, panel } = await offer(MAIN_LODGE, { options: { nestedList }, filters: [family] });
  // Conference is ticked first and then again by selecting all, yet it is read once. The own
  // system is not read.
  list.select(panel(CONFERENCE), true);
  list.setSelected(true);
  expect(read.mock.calls.map(([{ id }]) => id)).toEqual([CONFERENCE, STAFF_HOUSE, BOILER_HOUSE]);
  expect([...list.opened]).toEqual([CONFERENCE, STAFF_HOUSE, BOILER_HOUSE]);
});

test('a system that lacks what the copy controls says so, as soon as its lists have come', async () => {
  const numberOf = ({ number }: Item) => Number(number);
  const own = [{ number: '001', name: 'GATE' }];
  // `numberOf` makes `001` comparable with 1. Output 1 exists on both systems under different
  // names, while 77 and 88 are absent on the other one, so two different warnings result.
  const outputs = { concept: 'output_informations', what: 'output', numbers: [1, 77, 88], numberOf, own } as const;
  // The second need asks for no numbers, so its list must not even be fetched. That is why
  // `favorites` stays undefined below.
  const options = { needs: [outputs, { ...outputs, concept: 'favorites', numbers: [] }] } as const;
  const { list, panel } = await offer(MAIN_LODGE, { options, filters: [family] });
  const other = panel(STAFF_HOUSE);
  other.selected = true;
  await vi.waitFor(() => expect([...list.opened]).toEqual([STAFF_HOUSE]));
  expect(warningsOn(other, options)).toEqual([
    'This system has no output 77, 88.',
    "This system's output 1 is OUTPUT 1, not GATE.",
  ]);
  expect([warningsOn(panel(MAIN_LODGE), options), other.favorites]).toEqual([[], undefined]);
});

// The operators behave as in JavaScript. Two texts compare by character, so `99` is above `100`,
// but one number on either side makes it numeric. Null counts as 0 for `<` and undefined as NaN,
// while null loosely equals only undefined and itself.
test.each([
  ['171', '>=', '100', true],
  ['99', '>=', '100', true], // texts
  [99, '>=', '100', false],
  ['99', '>=', 100, false], // an old firmware
  [null, '<', 1, true],
  [undefined, '<=', 1, false],
  ['5', '==', 5, true],
  ['5', '===', 5, false],
  [null, '==', 0, false],
  [null, '==', undefined, true],
  [true, '!=', 1, false],
] as const)('%o %s %o is %s', (left, operator, right, holds) => {
  expect(evalComparison(left, operator, right)).toBe(holds);
});

test('a template is filled with plain text', () => {
  const record = { data: { name: '{{ data.secret }}', secret: 'x' } };
  // An inserted value is not searched for placeholders again, so the braces in the name stay as
  // text. A path that leads nowhere gives an empty text and does not throw.
  expect(interpolateValue('Is {{ data.name }}{{ data.missing.more }}.', record)).toBe('Is {{ data.secret }}.');
});

test('the systems that were ticked are ticked again after a new sign-in, with what was chosen on each', async () => {
  const nestedList: PanelOptions['nestedList'] = {
    property: 'profiles',
    field: 'number',
    displayTemplate: '{{ name }}',
    // The second offer starts without profiles, so they must be read before the tick on one of
    // them can be restored.
    read: (panel) => panel.fetch('profiles'),
  };
  const before = await offer(MAIN_LODGE, { options: { nestedList } });
  const conference = before.panel(CONFERENCE);
  conference.selected = true;
  await conference.fetch('profiles');
  conference.profiles![1].selected = true;
  await nextTick();
  // Hands what the first list holds to the next one. `getPanels` makes new `Panel` objects, so the
  // ticks below can only come from these drafts.
  restoreDrafts(collectDrafts());
  const { selected, panel } = await offer(MAIN_LODGE, { options: { nestedList } });
  const chosen = () => panel(CONFERENCE).profiles?.map((profile) => profile.selected === true);
  await vi.waitFor(() => expect(chosen()?.slice(0, 3)).toEqual([false, true, false]));
  expect(selected()).toEqual([MAIN_LODGE, CONFERENCE]);
});
