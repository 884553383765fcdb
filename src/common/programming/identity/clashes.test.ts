import { expect, test } from 'vitest';
import { findItem } from '../compare';
import { itemKeyOf } from '../item-keys';
import { programmingCloud } from '../testing';

const ZONES = { id: 5013, concept: 'zone_informations', edit: { chime_snd: '2' }, numbers: ['005', '007'] } as const;
const PROFILES = { id: 5001, concept: 'profiles', edit: { rearm_dly: '5' }, numbers: ['005', '006'] } as const;
const MANY_USERS = { id: 5002, concept: 'user_codes', edit: { active: 'N' }, numbers: ['0005', '0700'] } as const;
type List = typeof ZONES | typeof PROFILES | typeof MANY_USERS;
/** The names of the edited item and of another one. */
type Names = readonly [string, string];

/** Edits an item while a colleague changes the names. */
async function editWhile({ id, concept, edit, numbers }: List, before: Names, after: Names) {
  const cloud = await programmingCloud();
  async function rename(names: Names): Promise<void> {
    for (const [place, name] of names.entries())
      await cloud.me('PUT', `apiUrl/v2/panels/${id}/${concept}/${numbers[place]}`, { [itemKeyOf(concept)!]: { name } });
  }
  await rename(before);
  const panel = await cloud.loadPanel(id, [concept]);
  await rename(after);
  const [number] = numbers;
  Object.assign(findItem(panel[concept], 'number', number)!, edit);
  return { ...cloud, send: () => panel.sendProgramming(concept, false, false, number) };
}

test.each<[string, List, Names, Names, string]>([
  ['swaps two zones', ZONES, ['HALL', 'ATTIC'], ['ATTIC', 'HALL'], 'Zone 005 HALL is now ATTIC'],
  ['gives a zone another number', ZONES, ['HALL', 'ATTIC'], ['SPARE', 'HALL'], 'Zone 005 HALL is now SPARE'],
  ['swaps two profiles', PROFILES, ['STAFF', 'OWNER'], ['OWNER', 'STAFF'], 'Profile 005 STAFF is now OWNER'],
  [
    'renames or replaces one of many users',
    MANY_USERS,
    ['ANNA', 'BEN'],
    ['ANN', 'BEN'],
    'User Code 0005 ANNA is now ANN',
  ],
  ['swaps two of many users', MANY_USERS, ['ANNA', 'BEN'], ['BEN', 'ANNA'], 'User Code 0005 ANNA is now BEN'],
])('if a colleague %s, edits reach the other one only when that is known', async (_, list, before, after, told) => {
  const { send, writes } = await editWhile(list, before, after);
  await expect(send()).rejects.toThrow(told);
  expect(writes()).toEqual([]);
  await send();
  expect(writes()).toHaveLength(1);
});

test.each<[string, List, Names, Names]>([
  ['renames a sensor', ZONES, ['HALL', 'ATTIC'], ['LOBBY', 'ATTIC']],
  ['gives another zone the same name', ZONES, ['HALL', 'ATTIC'], ['HALL', 'HALL']],
  ['renames one of two zones with the same name', ZONES, ['HALL', 'HALL'], ['LOBBY', 'HALL']],
])('edits are sent at once if a colleague only %s', async (_, list, before, after) => {
  const { send, writes } = await editWhile(list, before, after);
  await send();
  expect(writes()).toHaveLength(1);
});
