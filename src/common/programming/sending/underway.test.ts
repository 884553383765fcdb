/*
 * Edits, sends and deletes items while an earlier send of them is still on its way, and checks
 * what the panel and its lists hold after that. The presses follow each other without an await
 * between them, and their promises are awaited later. Where it matters what has arrived, the panel
 * is loaded once more from the same cloud and compared. Each test makes a cloud of its own, so
 * nothing carries over. The table is about items that exist already; the tests after it add new
 * ones, or change what a whole list depends on.
 */
import { expect, test } from 'vitest';
import { findItem } from '../compare';
import type { Panel } from '../panel';
import { programmingCloud } from '../testing';
import type { Item } from '../types';
import { openCopy, sendCopy } from './own-copy';
import { isUnderWay, shownItems } from './underway';

const LODGE = 5001;
type List = 'zone_informations' | 'user_codes' | 'profiles';
/**
 * Gives the item of the panel's own list and not a copy, so writing to it is an edit that
 * `sendProgramming` finds.
 */
const find = (panel: Panel, list: List, number: number): Item => findItem(panel[list], 'number', number)!;

/** Sends what was edited in the list of zones, as Full Programming does. */
const sendZones = (panel: Panel) => panel.sendProgramming('zone_informations');
/**
 * The name is set and the send is pressed before this returns. A caller that doesn't await the
 * promise can therefore edit the same zone again while the first name is on its way.
 */
function rename(panel: Panel, name: string): Promise<void> {
  find(panel, 'zone_informations', 1).name = name;
  return sendZones(panel);
}
/** Opens a form of its own, whose edits are sent when it is called. */
function open(panel: Panel, list: List, number: number) {
  // The copy is made when the form is opened, not when it is sent. Two forms opened one after the
  // other thus both hold the values from before either change.
  const item = openCopy(panel, list, { number });
  return (values: Item) => sendCopy(panel, list, Object.assign(item, values));
}

interface Case {
  readonly what: string;
  readonly list: List;
  /** What somebody does without waiting for anything. */
  readonly play: (panel: Panel) => readonly Promise<unknown>[];
  /** What the panel then has under the number 1. Empty if it has nothing there. */
  readonly has: Item;
  /** How many edits the list still shows as unsent. */
  readonly unsent?: number;
}
test.each<Case>([
  {
    what: 'who is shut out and renamed stays shut out',
    list: 'user_codes',
    // Both forms are open before one is sent, so the second still holds the old `active`. Sent
    // whole as it stands, it would let the person in again; only its new name may count.
    play(panel) {
      const [first, second] = [open(panel, 'user_codes', 1), open(panel, 'user_codes', 1)];
      return [first({ active: 'N' }), second({ name: 'ADA' })];
    },
    has: { active: 'N', name: 'ADA' },
  },
  {
    what: 'who is shut out in a form stays so, though all edits of the lists are sent after that',
    list: 'user_codes',
    // The list itself was never edited here, only the copy. Sending all lists right after must not
    // bring back the `active` that they still show.
    play: (panel) => [open(panel, 'user_codes', 1)({ active: 'N' }), panel.sendProgramming()],
    has: { active: 'N' },
  },
  {
    what: 'a profile keeps both changes',
    list: 'profiles',
    play(panel) {
      const [first, second] = [open(panel, 'profiles', 1), open(panel, 'profiles', 1)];
      return [first({ accessible_areas: [2] }), second({ name: 'NIGHT' })];
    },
    has: { accessible_areas: [2], name: 'NIGHT' },
  },
  {
    what: 'a name that is put back at once and sent again is the old one',
    list: 'zone_informations',
    play(panel) {
      // Read before the first rename, as that writes to the same item and the old name would be
      // lost.
      const { name } = find(panel, 'zone_informations', 1);
      return [rename(panel, 'PORCH'), rename(panel, String(name))];
    },
    has: { name: 'ZONE 1' },
  },
  {
    what: 'a name that is put back at once waits to be sent again',
    list: 'zone_informations',
    play(panel) {
      const zone = find(panel, 'zone_informations', 1);
      const { name } = zone;
      // The old name is put back after the press, without a second one. So PORCH still arrives,
      // and going back to the old name remains as the one unsent edit.
      const sending = rename(panel, 'PORCH');
      Object.assign(zone, { name });
      panel.touch('zone_informations', 1);
      return [sending];
    },
    has: { name: 'PORCH' },
    unsent: 1,
  },
  {
    what: 'what was sent stays, though its list is taken back',
    list: 'zone_informations',
    play(panel) {
      const sending = rename(panel, 'PORCH');
      panel.cancelEdit('zone_informations');
      return [sending];
    },
    has: { name: 'PORCH' },
  },
  {
    what: 'who is deleted at once is gone',
    list: 'zone_informations',
    // The elements are evaluated in order, so the rename is pressed first and the deletion after
    // it. If the rename ran last, it could bring the zone back.
    play: (panel) => [
      rename(panel, 'PORCH'),
      panel.deleteItem('zone_informations', find(panel, 'zone_informations', 1), false),
    ],
    has: {},
  },
])('$what', async ({ list, play, has, unsent = 0 }) => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(LODGE, [list]);
  await Promise.all(play(panel));
  const item = findItem((await loadPanel(LODGE, [list]))[list], 'number', 1);
  // Spreading turns a missing item into an empty object, which matches an empty `has`. As that
  // would match an existing item too, the next check decides whether there is one.
  expect({ ...item }).toMatchObject(has);
  expect(item !== undefined).toBe(Object.keys(has).length > 0);
  expect(panel.changesOf(list)).toBe(unsent);
});

test('a new zone that is corrected at once is added only once', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(LODGE, ['zone_informations']);
  const zone = await panel.newItem('zone_informations', false, false);
  Object.assign(zone, { name: 'SHED', area_list: '01' });
  const sending = sendZones(panel);
  panel.cancelEdit('zone_informations'); // the form is left, and opened again
  // The zone is found again by its number, though the edits of the list were just taken back: what
  // is on its way has to stay in the list.
  findItem(panel.zone_informations, 'number', zone.number)!.name = 'BARN';
  const correcting = sendZones(panel);
  panel.cancelEdit('zone_informations');
  await Promise.all([sending, correcting]);
  expect(findItem(panel.zone_informations, 'number', zone.number)).toMatchObject({ name: 'BARN' });
  const { zone_informations: zones } = await loadPanel(LODGE, ['zone_informations']);
  // Arrays match only if they are equally long, so a SHED left beside BARN, or a second BARN,
  // would fail.
  expect(zones!.filter(({ name }) => name === 'SHED' || name === 'BARN')).toMatchObject([{ name: 'BARN' }]);
});

type Cloud = Awaited<ReturnType<typeof programmingCloud>>;
const refuse = ({ turn }: Cloud) => turn('calls', { path: 'user_codes', method: 'POST', status: 500 });
/** NORA is sent, but the panel won't take her because of `hinder`. Meanwhile she is opened again, corrected and sent. */
async function correctAtOnce(correction: Item, hinder: (cloud: Cloud, nora: Item) => Promise<unknown>) {
  const cloud = await programmingCloud();
  const panel = await cloud.loadPanel(5013, ['user_codes']);
  const nora = Object.assign(await panel.newItem('user_codes', false, false), { name: 'NORA', code: '7788' });
  // Called after NORA has her number, which one of the obstacles needs, and before she is sent, so
  // that the first attempt already meets it.
  await hinder(cloud, nora);
  const adding = panel.sendProgramming('user_codes');
  // Without the mark she looks like somebody whom the panel has already. Sending the correction
  // has to find out by itself that she was never added.
  delete nora.isNew; // as if it was opened again
  Object.assign(nora, correction);
  const correcting = panel.sendProgramming('user_codes');
  const names = async () => (await cloud.loadPanel(5013, ['user_codes'])).user_codes!.map(({ name }) => name);
  return { panel, nora, adding, correcting, names };
}

test('who is refused and corrected at once never takes the place of the one who has their number', async () => {
  // Somebody else is put into the panel's memory under the very number that NORA was given, after
  // her list was loaded.
  const { nora, adding, correcting, names } = await correctAtOnce({ code: '7789' }, ({ turn }, { number }) =>
    turn('panel', { id: 5013, memory: { user_codes: { [Number(number)]: { name: 'PORTER', code: '4711' } } } }),
  );
  // Both sends are to fail, which `Promise.all` would turn into a failure of the test. The
  // correction must be refused too, as going through as a change of an existing user would
  // overwrite PORTER.
  const ends = await Promise.allSettled([adding, correcting]);
  expect(ends.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  expect(nora.isNew).toBe(true);
  expect(await names()).not.toContain('NORA');
});

test('a correction adds whoever could not be added at first, with the code that no form shows again', async () => {
  const { adding, correcting, names } = await correctAtOnce({ name: 'NORAH', code: '' }, refuse);
  await Promise.allSettled([adding, correcting]);
  expect(await names()).toContain('NORAH');
});

test('whoever could not be added is one person in the list while their correction is on its way', async () => {
  const { panel, nora, adding, correcting } = await correctAtOnce({ name: 'NORAH', code: '' }, refuse);
  // Waiting for this failure puts the checks between the two sends: the first is over, and the
  // correction has not been awaited yet.
  await expect(adding).rejects.toBeDefined();
  expect(isUnderWay(panel, 'user_codes', nora)).toBe(true);
  panel.cancelEdit('user_codes'); // the form is left
  await correcting;
  const { number } = nora;
  expect(panel.user_codes!.slice(-1)).toMatchObject([{ number, name: 'NORAH' }]);
  // Counts entries without a number as well as both spellings of the name, so a leftover of the
  // failed attempt would make it two.
  expect(panel.user_codes!.filter((user) => !user.number || String(user.name).startsWith('NORA'))).toHaveLength(1);
});

test('who is deleted while they are being added is gone, whatever form is closed meanwhile', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5013, ['user_codes']);
  const thief = Object.assign(await panel.newItem('user_codes', false, false), { name: 'THIEF', code: '4711' });
  const adding = panel.sendProgramming('user_codes');
  // Pressed before the adding has ended. A deletion that overtook it would find nobody on the
  // panel, and THIEF would be added afterwards.
  const deleting = panel.deleteItem('user_codes', thief, false);
  panel.cancelEdit('user_codes');
  await Promise.all([adding, deleting]);
  const names = (await loadPanel(5013, ['user_codes'])).user_codes!.map(({ name }) => name);
  expect(names).not.toContain('THIEF');
});

test('areas that follow another arming mode are sent with it, though other sends wait for the same list', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5013, ['system_options', 'area_informations', 'zone_informations']);
  const other = panel
    .getFieldValues('system_options', 'arm_mode')
    .find(({ display }) => display === 'Home/Sleep/Away')!;
  panel.system_options!.arm_mode = other.val;
  const sending = panel.sendProgramming('system_options');
  panel.area_informations![0].name = 'DOWNSTAIRS';
  // Both lists belong to the arming group, so the second send waits for the first. The areas that
  // the first brings along must not queue for a turn themselves: they would wait for the change
  // they are part of, and this line would never be passed.
  await Promise.all([sending, panel.sendProgramming('area_informations')]);
  expect(panel.area_informations!.length).toBeGreaterThan(0);
});

test('an edit of what a list lacks for now, as it is being restored, is not shown as an item of its own', async () => {
  const panel = await (await programmingCloud()).loadPanel(LODGE, ['zone_informations']);
  const sending = rename(panel, 'PORCH');
  const zones = panel.pristine.zone_informations;
  // Emptied while the rename is on its way, so its edit has no item to belong to. The list is put
  // back before the send is awaited.
  panel.pristine.zone_informations = [];
  expect(shownItems(panel, 'zone_informations')).toEqual([]);
  panel.pristine.zone_informations = zones;
  await sending;
});
