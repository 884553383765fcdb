/*
 * Checks what users are told before a number changes hands: `askForHolders` when a new item would
 * inherit old references, and `lossesOf` when an item is about to go. The tests typically load a
 * panel from a simulated cloud, plant references in its lists and send them, so that both
 * functions find them when they read. The stubbed `Popups.confirm` plays the user's answer, and
 * its last call holds the wording. `addAreas` prepares the tests on new areas, which go through
 * `sendProgramming` and so also show that a refused question leaves nothing written.
 */
import { Popups } from '@/common/ui/popups';
import { expect, test, vi } from 'vitest';
import { programmingCloud } from '../testing';
import type { Item } from '../types';
import { askForHolders, lossesOf } from './holders';

test('before a new profile or schedule gets a number that users or profiles still have, they are named', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5001);
  const asked = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  const held = panel.profiles!.find(({ number }) => Number(number) === 2)!;
  await askForHolders(panel, 'profiles', [held]);
  expect(asked).not.toHaveBeenCalled(); // it is theirs already

  await panel.deleteItem('profiles', held, false);
  const made = await panel.newItem('profiles', false, false);
  // The freed number is handed out again, so the user who still refers to profile 2 would get the
  // new one without having been given it.
  expect(Number(made.number)).toBe(2);
  // A refusal throws the plain string, not an Error, hence `toBe` and not `toThrow`.
  await expect(askForHolders(panel, 'profiles', [made])).rejects.toBe('USER_CANCELLED');
  expect(asked.mock.lastCall![1]).toMatch(/^USER 2, .*had the profile 2 that was deleted, and will get this one\.$/);
  asked.mockResolvedValue(true);
  await askForHolders(panel, 'profiles', [made]);

  // `mockClear` forgets the calls but keeps the answer `true`. Nobody refers to 98, so the words
  // stay empty and no question is asked.
  asked.mockClear();
  await askForHolders(panel, 'profiles', [{ ...made, number: '098' }]);
  expect(asked).not.toHaveBeenCalled();
  panel.profiles![0].accessible_schedules = [44];
  await panel.sendProgramming('profiles');
  asked.mockClear();
  // '044' has to match the 44 stored in the profile: references are compared as numbers, whatever
  // their zeros.
  await askForHolders(panel, 'time_schedules', [{ number: '044', isNew: true }]);
  expect(asked).toHaveBeenCalledOnce();
});

test('a new door gets what the door with its number had, and not with the one that was offered first', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5001);
  panel.time_schedules![0].door_ids = [17]; // the first one on the door bus
  await panel.sendProgramming('time_schedules');
  const gate = panel.device_informations!.find(({ number }) => number === '501')!;
  await panel.deleteItem('device_informations', gate, false);
  const asked = vi.spyOn(Popups, 'confirm').mockReset().mockResolvedValue(true);
  // Both calls pass the same `gy_number`, yet just 501 raises a question. So the item's number
  // decides whether the schedule's door 17 is meant.
  const add = (number: string) => askForHolders(panel, 'device_informations', [{ number, gy_number: '17', tipe: '1' }]);
  expect(await add('07')).toBe(false);
  expect(await add('501')).toBe(true);
  expect(asked).toHaveBeenCalledOnce();
});

test('before a profile or schedule is deleted, those who lose it are named, first those who have no other', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5001);
  const [first, second, third, ...rest] = panel.profiles!;
  // Everybody starts with profile 1 alone, so among these users just the two changed below refer
  // to profiles 2 and 3.
  for (const user of panel.user_codes!) Object.assign(user, { profile1: '001', profile2: '' });
  // Profile 98 is not in the panel's list, so it does not count as another profile: ANNA is told
  // to lose her only one. BEN keeps 3 when 2 goes, and is named in the second sentence.
  Object.assign(panel.user_codes![4], { name: 'ANNA', profile1: '002', profile2: '098' }); // 98 was deleted
  Object.assign(panel.user_codes![5], { name: 'BEN', profile1: '003', profile2: '002' });
  for (const profile of panel.profiles!) profile.accessible_schedules = [];
  Object.assign(first, { name: 'VISITORS', accessible_schedules: [4] });
  await panel.sendProgramming(['user_codes', 'profiles']);

  expect(await lossesOf(panel, 'profiles', second)).toBe(
    'It is the only profile of ANNA, NIGHT PORTER. It is one of several profiles of BEN.',
  );
  expect(await lossesOf(panel, 'profiles', third)).toBe('It is one of several profiles of BEN.');
  expect(await lossesOf(panel, 'profiles', rest[0])).toBe('');
  expect(await lossesOf(panel, 'time_schedules', { number: '004' })).toBe('It is the only schedule of VISITORS.');
});

test.each([
  [
    'a card that somebody has on another system',
    1,
    ' The card of this user stays valid for user 1 on Conference Centre.',
  ],
  ['a card that nobody else has', 2, ''],
])('before a user is deleted, it is told what still opens doors: a key fob, and %s', async (_, number, told) => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5001, ['user_codes']);
  const fob = `The panel goes on taking Key Fob ${number}, which belongs to this user.`;
  // `leftBy` joins its two parts with a blank, which is why the text about the card begins with
  // one. Without a kept card nothing follows the key fob.
  expect(await lossesOf(panel, 'user_codes', { number })).toBe(fob + told);
});

test('before a deletion, what is still on its way to the panel counts as it was sent, on another screen, too', async () => {
  const { loadPanel } = await programmingCloud();
  const [panel, screen] = [await loadPanel(5001), await loadPanel(5001, ['user_codes', 'profiles'])];
  const [first, second] = panel.user_codes!;
  const profile = panel.profiles!.at(-1)!;
  Object.assign(first, { name: 'ANNA', profile2: profile.number });
  panel.keyfobs![0].user_num = second.number;
  // Not awaited on purpose: the questions below must be asked while these items are under way.
  // `screen` is a second object for the same panel and has none of these edits itself.
  const sending = panel.sendProgramming(['user_codes', 'keyfobs']);
  const asking = [
    lossesOf(screen, 'profiles', profile),
    ...[first, second].map((user) => lossesOf(screen, 'user_codes', user)),
  ];
  const [ofProfile, ofFirst, ofSecond] = await Promise.all(asking);
  expect(ofProfile).toContain('It is one of several profiles of ANNA.');
  expect(ofFirst).not.toContain('Key Fob');
  // Key fob 1 has just moved from the first user to the second, who has fob 2 already. An answer
  // from the stored list alone would still give fob 1 to the first.
  expect(ofSecond).toContain('Key Fob 1, Key Fob 2');
  await sending;
});

test.each([
  ['large', 5001, '09'],
  ['small', 5015, '03'],
])(
  'the zones of an area are named before it is deleted, and before another one gets them: %s panel',
  async (...[, id, number]) => {
    const { loadPanel } = await programmingCloud();
    const panel = await loadPanel(id);
    Object.assign(panel.zone_informations![0], { name: 'HATCH', area_list: number });
    await panel.sendProgramming('zone_informations');
    // `lossesOf` needs no more than the number; the area itself need not be in the panel's list.
    // The zone was sent before, as the zones are read anew.
    expect(await lossesOf(panel, 'area_informations', { number })).toBe(
      'These zones will be in no area, and so never armed: HATCH.',
    );
    expect(await lossesOf(panel, 'area_informations', { number: '32' })).toBe('');

    const asked = vi.spyOn(Popups, 'confirm').mockReset().mockResolvedValue(true);
    // The number is not among the panel's known areas, so the area counts as added and HATCH would
    // fall to it.
    await askForHolders(panel, 'area_informations', [{ number, name: 'POOL' }]);
    expect(asked.mock.lastCall![1]).toContain(
      `Area ${number} POOL gets the zones that already have its number: HATCH.`,
    );
  },
);

/** Panels with two areas. */
const SMALL = { id: 5015, concept: 'user_codes', none: { areas: '1' } } as const;
/**
 * The areas in `none` exist already, so a holder without an entry in `given` has no claim to a new
 * one.
 */
const LARGE = { id: 5003, concept: 'profiles', none: { accessible_areas: [], armable_areas: [2] } } as const;

/** Gives the first users or profiles these areas, then adds new areas, which are still to be sent. */
async function addAreas({ id, concept, none }: typeof SMALL | typeof LARGE, given: readonly Item[], count: number) {
  const cloud = await programmingCloud();
  const panel = await cloud.loadPanel(id);
  const holders: Item[] = panel[concept]!;
  // Later sources win: `given` overrides `none`, and a missing entry is ignored by
  // `Object.assign`.
  for (const [place, holder] of holders.entries())
    Object.assign(holder, none, { name: ['ANNA', 'BEN'][place] ?? 'CARL' }, given[place]);
  await panel.sendProgramming(concept);
  cloud.calls.length = 0;
  // This edit of an existing area adds one write to those of the new areas, hence `1 + count` in
  // the tests.
  panel.area_informations![0].name = 'HALL';
  // One after the other, so that each new area takes the next number: 3, then 4, then 5.
  for (let i = 0; i < count; i++) Object.assign(await panel.newItem('area_informations'), { name: 'NEW' });
  const asked = vi.spyOn(Popups, 'confirm').mockReset().mockResolvedValue(false);
  return { ...cloud, asked, send: () => panel.sendProgramming('area_informations') };
}

// Areas with the same holders share a sentence. With 3, 4 and 5 new, '1-6' covers all three and
// '1,3,4' the first two: ANNA and BEN get 3 and 4, ANNA alone gets 5. On the large panel either
// list of a profile is enough, the accessible or the armable areas.
test.each<[string, typeof SMALL | typeof LARGE, Item[], number, string]>([
  ['all areas', SMALL, [{ areas: '1-6' }, { areas: '1,2' }], 1, 'ANNA will have access to Area 03 NEW at once.'],
  [
    'some of several new areas',
    SMALL,
    [{ areas: '1-6' }, { areas: '1,3,4' }],
    3,
    'ANNA, BEN will have access to Area 03 NEW, Area 04 NEW at once. ANNA will have access to Area 05 NEW at once.',
  ],
  [
    'a new area, on a large panel by their profile',
    LARGE,
    [{ accessible_areas: [1, 3] }, { armable_areas: [3] }],
    1,
    'ANNA, BEN will have access to Area 03 NEW at once.',
  ],
])('before new areas are sent, those are named who already have %s', async (_, kind, given, count, told) => {
  const { asked, send, writes, turn } = await addAreas(kind, given, count);
  await expect(send()).rejects.toBe('USER_CANCELLED');
  expect(asked.mock.lastCall![1]).toBe(`${told} You can take it from them afterwards.`);
  // Now the holders can't be read. That does not stop the sending, but the question names
  // everybody with all areas, as nobody can be ruled out.
  await turn('calls', { path: kind.concept, method: 'GET', status: 503 });
  await expect(send()).rejects.toBe('USER_CANCELLED');
  expect(asked.mock.lastCall![1]).toMatch(/^Everybody with all areas will have access to Area 03 NEW/);
  // Even the new name of the first area was held back: the question comes before the first write.
  expect(writes()).toEqual([]);
  asked.mockResolvedValue(true);
  await send();
  expect(writes()).toHaveLength(1 + count);
});

test.each([
  ['the area is not new', '1-6', 0],
  ['nobody has its number', '1,2', 1],
])('nobody is asked about an area if %s', async (_, areas, count) => {
  const { asked, send, writes } = await addAreas(SMALL, [{ areas }], count);
  // The stub answers `false`, so an unexpected question would already make this reject.
  await send();
  expect(asked).not.toHaveBeenCalled();
  expect(writes()).toHaveLength(1 + count);
});
