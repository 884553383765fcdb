/*
 * Plays two people at one panel: an item is held here while a colleague deletes it and gives its
 * number to another. Sending, deleting and copying must then fail with a text that names both,
 * before anything is written. `open` sets up the panel and hands out `replace`, so that a test
 * decides when the colleague acts, while `noteSeen` records whom a form was opened for. Being told
 * once is enough: repeating the same step goes through, unless something else has changed by then.
 * The last tests combine this with the question about holders of a freed number.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy } from '@/common/lib/model';
import { Popups } from '@/common/ui/popups';
import { expect, test, vi } from 'vitest';
import { findItem } from '../compare';
import { itemKeyOf } from '../item-keys';
import { readAgain } from '../read';
import { programmingCloud } from '../testing';
import type { Item } from '../types';
import { noteSeen } from './sight';

/** A system with a list, an item of it, and what a colleague puts in its place. */
interface Kind {
  readonly id: number;
  readonly concept: ConceptKey;
  readonly number: string;
  /**
   * Posted together with `number`, so the successor differs in content but not in number.
   */
  readonly next: Item;
  /**
   * Put on the old object, so that there is something to send.
   */
  readonly edit: Item;
  /**
   * Compared as a part of the error's message, so more text may follow it.
   */
  readonly told: string;
}
/**
 * Later tests pick entries by position: 0 is a user, 2 a zone, 3 a profile and 4 a door. Keep the
 * order, or add at the end.
 */
const KINDS: readonly Kind[] = [
  {
    id: 5001,
    concept: 'user_codes',
    number: '0008',
    next: { name: 'INES PARK', code: '4242', profile1: '002' },
    edit: { code: '8888' },
    told: 'User Code 0008 USER 8 is now INES PARK',
  },
  {
    id: 5013,
    concept: 'user_codes',
    number: '0002',
    next: { name: 'PATRICIA', code: '4242', areas: '1' },
    edit: { code: '8888' },
    told: 'User Code 0002 PAT is now PATRICIA',
  },
  {
    id: 5013,
    concept: 'zone_informations',
    number: '002',
    next: { name: 'CELLAR' },
    edit: { tipe: 'FI' },
    told: 'Zone 002 KITCHEN DOOR is now CELLAR',
  },
  {
    id: 5001,
    concept: 'profiles',
    number: '002',
    next: { name: 'GUESTS' },
    edit: { rearm_dly: '7' },
    told: 'Profile 002 STAFF is now GUESTS',
  },
  {
    id: 5001,
    concept: 'device_informations',
    number: '02',
    next: { name: 'SERVER ROOM', tipe: '1' },
    edit: { strk_time: '9' },
    told: 'Device 02 MAIN DOOR is now SERVER ROOM',
  },
  {
    id: 5001,
    concept: 'keyfobs',
    number: '002',
    next: { kf_serial: '05001234', user_num: '00003' },
    edit: { buttons: '1' },
    told: 'Key Fob 002 was changed or replaced by a colleague',
  },
];

/**
 * Kept out of `KINDS` because its `edit` is empty: it serves as something that other items refer
 * to.
 */
const AREA: Kind = {
  id: 5001,
  concept: 'area_informations',
  number: '05',
  next: { name: 'VAULT' },
  edit: {},
  told: 'Area 05 AREA 5 is now VAULT',
};

/** Two people at one panel: a list is open here, and a colleague deletes an item and gives its number to another one. */
async function open({ id, concept, number, next }: Kind) {
  const cloud = await programmingCloud();
  const panel = await cloud.loadPanel(id);
  await vi.waitFor(() => expect(panel.isBusy()).toBe(false)); // doors are read twice
  const path = `apiUrl/v2/panels/${id}/${concept}`;
  // Questions are answered with yes, so a rejection in these tests comes from the check of
  // identity and not from a refusal.
  vi.spyOn(Popups, 'confirm').mockReset().mockResolvedValue(true);
  return {
    ...cloud,
    panel,
    item: findItem(panel[concept as 'user_codes'], 'number', number)!,
    async replace(): Promise<void> {
      await cloud.me('DELETE', `${path}/${number}`);
      // The cloud expects the item under the key of its list, such as `zone_information` for a
      // zone.
      await cloud.me('POST', path, { [itemKeyOf(concept)!]: { number, ...next } });
      // Drops the colleague's own DELETE and POST, which `writes` would otherwise count. The array
      // is emptied in place, as others hold it too.
      cloud.calls.length = 0;
    },
  };
}

test.each(KINDS)('edits of a $concept from an old list never reach its successor unasked: $told', async (kind) => {
  const { panel, item, replace, writes } = await open(kind);
  await replace();
  Object.assign(item, kind.edit);
  const send = () => panel.sendProgramming(kind.concept, false, false, kind.number);
  await expect(send()).rejects.toThrow(kind.told);
  expect(writes()).toEqual([]);
  // The first attempt has told the user who has the number now, so sending again counts as consent
  // and writes once.
  await send();
  expect(writes()).toHaveLength(1);
});

test.each(KINDS)('a form that is open does not forget whom it was opened for: $told', async (kind) => {
  const { panel, item, replace, writes } = await open(kind);
  item.isOpen = true;
  // Has to come before `replace`. After `readAgain` the list shows the successor as well, and this
  // note still tells whom the form was opened for.
  noteSeen(panel, item);
  await replace();
  await readAgain(panel, kind.concept);
  Object.assign(item, kind.edit);
  await expect(panel.sendProgramming(kind.concept, false, false, kind.number)).rejects.toThrow(kind.told);
  expect(writes()).toEqual([]);
});

// Runs every kind twice, with the old list and with one that already contains the successor. In
// both cases `item` is the object that the question was about.
test.each(KINDS.flatMap((kind) => [false, true].map((isReadAgain) => ({ ...kind, isReadAgain }))))(
  'what is deleted is what the question named, even if the list was read again: $isReadAgain, $told',
  async ({ isReadAgain, ...kind }) => {
    const { panel, item, replace, writes } = await open(kind);
    await replace();
    if (isReadAgain) await readAgain(panel, kind.concept);
    await expect(panel.deleteItem(kind.concept, item, false)).rejects.toThrow(`${kind.told}. Nothing was deleted.`);
    expect(writes()).toEqual([]);
  },
);

test.each(['deleted', 'changed'])(
  'whoever got the number at the keypad is not %s, though the cloud does not know them yet',
  async (how) => {
    const { panel, item, turn, writes } = await open(KINDS[0]);
    // Changes the panel's memory but not the cloud's list. Comparing with the cloud would find
    // nothing, so the panel itself has to be asked.
    await turn('panel', { id: 5001, memory: { user_codes: { 8: { name: 'NIGHT GUARD', code: '4242' } } } });
    const send = () => panel.sendProgramming('user_codes', false, false, item.number);
    if (how === 'changed') item.active = 'N';
    const working = how === 'changed' ? send() : panel.deleteItem('user_codes', item, false);
    await expect(working).rejects.toThrow('USER 8 is now NIGHT GUARD');
    expect(writes()).toEqual([]);
  },
);

test('a panel that can not answer keeps nobody from changing a user', async () => {
  const { panel, item, turn, writes } = await open(KINDS[0]);
  // An unanswered request is no sign that the user was replaced, so the change is sent all the
  // same.
  await turn('jobs', { id: 5001, result: 'error' });
  item.active = 'N';
  await panel.sendProgramming('user_codes', false, false, item.number);
  expect(writes()).toEqual(['PUT panels/5001/user_codes/0008']);
});

test.each(['a list', 'an editor of its own'])(
  'a restore by a colleague empties the lists first; edits in %s reach what is back afterwards',
  async (place) => {
    const { panel, item, me, writes, calls } = await open(KINDS[2]);
    const path = 'apiUrl/v2/panels/5013/zone_informations';
    // Copied before the edit below, so that the colleague restores the zone as it was. `isNew` is
    // left out of what is posted.
    const { isNew: _, ...zone_information } = copy(item);
    item.tipe = 'FI';
    const send = () => panel.sendProgramming('zone_informations', false, false, '002');
    const check = () => panel.readBeforeCopy('zone_informations', item);
    await me('DELETE', `${path}/002`);
    // While the zone is missing, both ways must stop: there is nothing that the edit could belong
    // to.
    await expect(place === 'a list' ? send() : check()).rejects.toThrow('was deleted meanwhile');
    await me('POST', path, { zone_information });
    calls.length = 0;
    if (place !== 'a list') await check();
    await send();
    // The same zone is back, so nobody objects, and the edit goes out as a change and not as a new
    // zone.
    expect(writes()).toEqual(['PUT panels/5013/zone_informations/002']);
  },
);

test('the schedule of an output is not deleted if a colleague has replaced the output', async () => {
  const gate = { id: 5013, concept: 'output_informations', number: '002', next: { name: 'GATE' } } as const;
  const { panel, replace, writes } = await open({ ...gate, edit: {}, told: '' });
  // The schedule is tied to its output by number and is not replaced itself. What it belongs to
  // has changed, and that alone must stop the deletion.
  const schedule = findItem(panel.output_schedules, 'number', 2)!;
  noteSeen(panel, schedule);
  await replace();
  await expect(panel.deleteItem('output_schedules', schedule, false)).rejects.toThrow(
    'is now GATE. Nothing was deleted',
  );
  expect(writes()).toEqual([]);
});

// The item that is edited stays the same; what it refers to is replaced. The first two cases take
// a reference away, the others set or keep one, and both directions have to be noticed.
test.each<[string, Kind, ConceptKey, string, Item]>([
  ['an area that is taken from a profile', AREA, 'profiles', '001', { accessible_areas: [1] }],
  ['a profile that is taken from a user', KINDS[3], 'user_codes', '0002', { profile1: '001' }],
  ['the door of a schedule', KINDS[4], 'time_schedules', '001', { door_ids: [2] }],
  ['the private door of a profile', KINDS[4], 'profiles', '003', { private_doors: [2] }],
  ['the profile of a user', KINDS[3], 'user_codes', '0007', { profile1: '002' }],
  ['the user of a key fob', KINDS[0], 'keyfobs', '002', { user_num: '00008' }],
])('what was chosen in a form is what the panel gets: %s', async (_, kind, concept, number, edit) => {
  const { panel, replace, writes } = await open(kind);
  const item = findItem(panel[concept as 'user_codes'], 'number', number)!;
  noteSeen(panel, item);
  await replace();
  // Makes the list show the successor under the old number, as a form would after a refresh. The
  // choice was made before that.
  await readAgain(panel, kind.concept);
  Object.assign(item, edit);
  const send = () => panel.sendProgramming(concept, false, false, number);
  await expect(send()).rejects.toThrow(kind.told);
  expect(writes()).toEqual([]);
  await send();
  expect(writes()).toHaveLength(1);
});

test('what was chosen and then deleted does not become its successor, though that comes later', async () => {
  const { panel, me } = await open(KINDS[4]);
  const schedule = findItem(panel.time_schedules, 'number', '001')!;
  noteSeen(panel, schedule);
  schedule.door_ids = [2];
  const send = () => panel.sendProgramming('time_schedules', false, false, '001');
  await me('DELETE', 'apiUrl/v2/panels/5001/device_informations/02');
  // The first failure reports a door that is gone. It must not make the panel forget which door
  // was chosen, or the next one with number 02 would slip in below.
  await expect(send()).rejects.toThrow('Device 02 MAIN DOOR was deleted');
  const next = { number: '02', name: 'SERVER ROOM', tipe: '1' };
  await me('POST', 'apiUrl/v2/panels/5001/device_informations', { device_information: next });
  await expect(send()).rejects.toThrow('MAIN DOOR is now SERVER ROOM');
  // By now the user knows of SERVER ROOM, so the third attempt passes.
  await send();
});

test('nor is another profile copied to other systems', async () => {
  const { panel, replace } = await open(KINDS[3]);
  const user = findItem(panel.user_codes, 'number', '0007')!;
  noteSeen(panel, user);
  await replace();
  user.profile1 = '002';
  await expect(panel.readBeforeCopy('user_codes', user)).rejects.toThrow(KINDS[3].told);
  // The warning is given once here too; the second reading accepts the new profile.
  await panel.readBeforeCopy('user_codes', user);
});

test.each<[string, number, ConceptKey, string, Item, string]>([
  [
    'a door',
    5001,
    'device_informations',
    '02',
    { name: 'SERVER ROOM', tipe: '1' },
    'had the device 2 that was deleted',
  ],
  ['an output', 5013, 'output_informations', '003', { name: 'GATE' }, 'Output Schedule 3 had the output 3'],
  ['a user', 5001, 'user_codes', '0002', { name: 'INES', code: '4242' }, 'Key Fob 2 had the user code 2'],
])(
  'who refers to the number of a deleted item is named before %s gets it',
  async (...[, id, concept, number, next, told]) => {
    const { panel, item, writes } = await open({ id, concept, number, next, edit: {}, told });
    // For the door a reference has to be planted first. The output and the user rely on a schedule
    // and a key fob that the panel already has.
    if (concept === 'device_informations') {
      panel.time_schedules![0].door_ids = [2];
      await panel.sendProgramming('time_schedules');
    }
    await panel.deleteItem(concept, item, false);
    const made = await panel.newItem(concept, false, false);
    // Overrides whatever number `newItem` has chosen, so that the new item takes the deleted one's
    // place.
    Object.assign(made, next, { number });
    const asked = vi.mocked(Popups.confirm).mockReset().mockResolvedValue(false);
    // The deletion, and for the door the schedule, have been written already, so the test compares
    // with this count and not with zero.
    const before = writes().length;
    await expect(panel.sendProgramming(concept, false, false, number)).rejects.toBe('USER_CANCELLED');
    expect(asked.mock.lastCall![1]).toContain(told);
    expect(writes()).toHaveLength(before);
  },
);

test('what a colleague replaces while a question is open is noticed, too', async () => {
  const { panel, replace, writes } = await open(KINDS[3]);
  // Frees a number that a key fob still refers to. Without that no question would come up, and the
  // colleague would have no moment to act in.
  await panel.deleteItem('user_codes', findItem(panel.user_codes, 'number', '0002')!, false); // has a key fob
  const made = await panel.newItem('user_codes', false, false);
  Object.assign(made, { name: 'BEN', code: '4242', profile1: '002' });
  const asked = vi.mocked(Popups.confirm).mockImplementation(async () => {
    // Runs while the question is open, after the first checks have passed. It also clears the
    // recorded calls, so the deletion above does not count as a write below.
    await replace();
    return true;
  });
  await expect(panel.sendProgramming('user_codes', false, false, made.number)).rejects.toThrow(KINDS[3].told);
  // The checks are repeated after the answer, and that must not bring up the same question again.
  expect(asked).toHaveBeenCalledOnce();
  expect(writes()).toEqual([]);
});
