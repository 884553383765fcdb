/*
 * Checks the card routes together with the user code routes that hand cards out. A card's link to
 * its user shows in three places: the card's `user_codes`, the code kept for the user, and whether
 * the card can be deleted. The tests change a user and then compare these places. The last test
 * skips HTTP and looks at the demo data itself.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Credential } from '@/common/api/credentials';
import { testCloud } from '../core/testing';
import { World } from '../core/world';
import { panelOf } from '../panels/panels';
import { cards } from '../world/panels/cards';

let cloud: ReturnType<typeof testCloud>;
let ada: Awaited<ReturnType<typeof cloud.as>>;
beforeEach(async () => {
  cloud = testCloud();
  await cloud.turn('speed', { factor: 0 });
  ada = await cloud.as('admin@example.com');
});

/**
 * An empty status counts as 'all', so the default returns both assigned and unassigned cards.
 */
const owned = async (system: number, status = ''): Promise<Credential[]> => {
  const { data } = await ada('GET', `apiUrl/v2/control_systems/${system}/credentials/owned?status=${status}`);
  return data.map(({ credential }: { credential: Credential }) => credential);
};
const idsOf = (credentials: readonly Credential[]) => credentials.map(({ id }) => id);
/**
 * Sends the user with `use_credential=true`, so that the card given by `credential_id` is taken
 * into account.
 */
const save = (method: string, path: string, user_code: object) =>
  ada(method, `apiUrl/v2/panels/${path}?use_credential=true`, { user_code });
/**
 * Reads the code that is stored for a user. The key ends in the panel and the user number, as in
 * 5023-2. It gives undefined if there is no detail.
 */
const codeOf = async (panel: number, user: number) =>
  (await ada('GET', `apiUrl/v2/parts_catalog/ab-${panel}-${user}/details`)).data.detail?.part_num;

test('a card names its user on every panel, but nobody is told its inner number', async () => {
  // There is no card 7, and it is left out of the answer without an error. Card 105005 has no
  // user, so its list is empty. `toEqual` would also fail on an extra field, which is how the
  // inner number is shown to stay hidden.
  const { data } = await ada('GET', 'apiUrl/v2/credentials/105001,105005,7');
  const ofSystem = { parent_entity: { type: 'control_systems', id: 5001 }, credential_type: 'badge' };
  const users = [5001, 5002].map((panel_id) => ({ number: 1, panel_id }));
  expect(data).toEqual([
    { credential: { id: 105_001, card_number: '700001', ...ofSystem, user_codes: users } },
    { credential: { id: 105_005, card_number: '700005', ...ofSystem, user_codes: [] } },
  ]);
  expect((await ada('GET', 'apiUrl/v2/credentials')).data).toEqual([]);
  expect(idsOf(await owned(5001, 'unassigned'))).toEqual([105_005, 105_006]);
  expect((await owned(5023)).length).toBe(15);
});

test('a user who gets a card has its inner number as the code, and the old card can then be deleted', async () => {
  const remove = async (id: number) => (await ada('DELETE', `apiUrl/v2/credentials/${id}`)).status;
  // User 2 still holds card 105023 here, so deleting it is refused with 422.
  expect([await codeOf(5023, 2), await remove(105_023)]).toEqual(['1002', 422]);
  expect((await save('PUT', '5023/user_codes/0002', { credential_id: 105_011 })).status).toBe(200);
  // The user now holds 105011. The code has changed to that card's inner number, and the old card
  // is free, so the same delete succeeds.
  expect([await codeOf(5023, 2), await remove(105_023)]).toEqual(['25011', 204]);
  expect(idsOf(await owned(5023, 'assigned'))).toEqual([105_011]);

  // The card's id is sent as a string here and as a number above, and both are accepted.
  await save('POST', '5023/user_codes', { name: 'PAINTER', credential_id: '105012' });
  expect((await owned(5023, 'assigned'))[1].user_codes).toEqual([{ number: 13, panel_id: 5023 }]);
  await ada('DELETE', 'apiUrl/v2/panels/5023/user_codes/13');
  // Deleting the user frees the card but doesn't delete it, so it can still be removed afterwards.
  expect([idsOf(await owned(5023, 'assigned')), await remove(105_012)]).toEqual([[105_011], 204]);
});

// Card 105005 belongs to system 5001, and 105023 is held by user 2 of this panel. The first two
// cases share one message, so the caller isn't told why the card doesn't fit.
test.each([
  ['another system’s', 105_005, 'is no card of this system'],
  ['a phone', 105_024, 'is no card of this system'],
  ['somebody else’s', 105_023, 'is in use'],
])('no user gets a card that is %s', async (_, credential_id, why) => {
  const { status, data } = await save('POST', '5023/user_codes', { name: 'PAINTER', credential_id });
  expect([status, data.errors]).toEqual([422, { credential_id: [why] }]);
});

test('cards can be seen only by users who may edit the user codes of the system', async () => {
  const status = async (email: string, path: string) =>
    (await (await cloud.as(email))('GET', `apiUrl/v2/${path}`)).status;
  // A user of the same dealer without the right gets 403, but a stranger gets 404, as if the
  // system didn't exist.
  expect(await status('books@example.com', 'control_systems/5001/credentials/owned')).toBe(403);
  expect(await status('admin@example.net', 'control_systems/5001/credentials/owned')).toBe(404);
  const stranger = await cloud.as('admin@example.net');
  // A list of ids silently drops the cards of strangers, while a delete of a single card answers
  // 404.
  expect((await stranger('GET', 'apiUrl/v2/credentials/105001')).data).toEqual([]);
  expect((await stranger('DELETE', 'apiUrl/v2/credentials/105005')).status).toBe(404);
});

test('the longest list of users ends on its hundredth page, and there are unassigned cards', async () => {
  const read = (page: number) => ada('GET', `apiUrl/v2/panels/6146/user_codes?page=${page}`);
  const { data } = await read(100);
  // The last page holds 90 users and ends with number 9990, which fits 99 full pages of 100 before
  // it.
  expect([data.length, data.at(-1).user_code.name]).toEqual([90, 'TENANT 9990']);
  expect((await owned(6146, 'unassigned')).length).toBe(40);
});

test('each card of the demo world sends the code of the user who has it', () => {
  const world = new World();
  for (const id of [5001, 5002, 5023, 6146]) {
    const users = panelOf(world, id)!
      .own.list('user_codes')
      .filter(({ credential_id }) => credential_id);
    // Without this, a panel that has no users with cards would pass the next check with an empty
    // list.
    expect(users.length).toBeGreaterThan(0);
    expect(users.filter(({ code, credential_id }) => world.of(cards).get(credential_id)?.code !== code)).toEqual([]);
  }
});
