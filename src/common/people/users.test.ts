/*
 * Checks how customer and dealer users are created, saved and deleted against a simulated cloud,
 * above all that edits survive refused requests, lost answers and changes by colleagues. Requests
 * pass through a wrapper that notes the user in the latest PUT body, so a test can compare what
 * was sent as well as what is stored. Cloud and services are reset before each test, then the
 * sign-in and the dealer are set up again. An answer is lost by staging a call with `status: 0,
 * done: true`: the cloud does the work, but the caller sees a failure with status -1.
 */
import { transport } from '@/common/api/http';
import type { UserBody } from '@/common/api/people';
import { DealerService } from '@/common/customers/dealer-service';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../../../cloud/core/testing';
import { CustomerUser } from './customer-user';
import { dealerUser } from './dealer-user';

const { fetch, turn, as } = testCloud();
let saved: UserBody['user'] = {};
transport.send = async (request) => {
  // A request body can be read only once, so a clone is read here and the original is left for
  // `fetch`.
  if (request.method === 'PUT') saved = (await request.clone().json()).user;
  return fetch(request);
};
const LODGE_DESK = 41204;

beforeEach(async () => {
  resetServices();
  await turn('reset');
  transport.auth_token = (await as('admin@example.com')).user.authentication_token;
  UserService.enterDealer(Object.assign(new DealerService(), { id: 741 }));
});

/** As the editor shows them: each with its box. */
async function openLodgeDesk() {
  const user = new CustomerUser();
  await user.get(LODGE_DESK);
  // These two fields exist only on this side and must not travel. `panel_access` set to false
  // later marks a permission for removal.
  for (const entry of user.user_permissions!) Object.assign(entry, { panel_access: true, system_name: 'A' });
  return user;
}

test('only rights that were changed travel, and the others stay', async () => {
  const user = await openLodgeDesk();
  const [first, second, third, ...others] = user.user_permissions!;
  third.panel_access = false;
  await user.update();
  expect(saved.user_permissions_attributes).toEqual([{ id: third.id, _destroy: true }]);

  first.arming_enabled = !first.arming_enabled;
  second.panel_access = false;
  // Without its id, the permission removed above counts as a new one for the same panel.
  const { id: _, ...given } = { ...third, panel_access: true };
  user.user_permissions = [first, second, given, ...others];
  await user.update();
  const { id, panel_id, arming_enabled } = first;
  const { panel_access: __, system_name: ___, ...added } = given;
  // A changed permission travels with its ids and the changed field only, an added one in full but
  // without the two local fields, and a removed one as its id with `_destroy`. The list is
  // compared in exactly this order.
  const expected = [{ id, panel_id, arming_enabled }, added, { id: second.id, _destroy: true }];
  expect(saved.user_permissions_attributes).toEqual(expected);
  // Of the 12 permissions, one was removed and added again, and another was removed, which leaves
  // 11.
  expect(user.user_permissions).toHaveLength(11);
  expect(user.user_permissions!.find((entry) => entry.id === id)).toMatchObject({ arming_enabled });
});

test('systems given and taken by a save whose answer was lost are so after the next one', async () => {
  const user = await openLodgeDesk();
  const [first, second] = user.user_permissions!;
  first.panel_access = false;
  await user.update();
  const { id: _, ...again } = { ...first, panel_access: true };
  user.user_permissions!.push(again);
  // Looked up by id in the current list, as `second` was taken from the list before the first
  // save.
  user.user_permissions!.find(({ id }) => id === second.id)!.panel_access = false;
  // The cloud carries out this PUT, so the next save repeats changes that are already stored. It
  // must neither add the first system twice nor fail on the second, which is already gone.
  await turn('calls', { path: `users/${LODGE_DESK}`, method: 'PUT', status: 0, done: true });
  await expect(user.update()).rejects.toMatchObject({ status: -1 });
  await user.update();
  const systems = user.user_permissions!.map(({ panel_id }) => panel_id);
  expect(systems).toHaveLength(11);
  expect(systems.filter((id) => [first.panel_id, second.panel_id].includes(id))).toEqual([first.panel_id]);
});

test('a system that a colleague has taken away meanwhile is named, and the rest is saved', async () => {
  // Both copies are read before either is saved, so `mine` still holds the permission that
  // `theirs` removes.
  const [mine, theirs] = [await openLodgeDesk(), await openLodgeDesk()];
  theirs.user_permissions![0].panel_access = false;
  await theirs.update();
  const [gone, other] = mine.user_permissions!;
  for (const entry of [gone, other]) entry.arming_enabled = !entry.arming_enabled;
  gone.system_name = 'Boat House';
  await mine.update();
  expect(alerts.at(-1)?.text).toContain('the access to Boat House');
  // With the first permission gone, the one that was second now leads a freshly read list.
  expect((await openLodgeDesk()).user_permissions![0]).toMatchObject({
    panel_id: other.panel_id,
    arming_enabled: other.arming_enabled,
  });
});

test('a user whose rights nobody looked at keeps them', async () => {
  // `openLodgeDesk` is not used here, so `panel_access` was never filled in. A missing value must
  // not count as false, or saving a name would remove all 12 permissions.
  const user = new CustomerUser();
  await user.get(LODGE_DESK);
  user.first_name = 'Lodge 2';
  await user.update();
  expect([user.first_name, user.user_permissions?.length]).toEqual(['Lodge 2', 12]);
});

test('a password travels only while it is being set', () => {
  const user = new dealerUser({ id: 1 });
  // The round trip through JSON drops undefined fields, so this tests what would really be sent. A
  // null password, in contrast, is a value and stays in the body.
  expect('password' in JSON.parse(JSON.stringify(user.toJsonForCreate())).user).toBe(false);
  user.password = null;
  expect(user.toJsonForCreate().user).toMatchObject({ password: null, hidden: false });
});

test('an app user is created with the systems that were chosen', async () => {
  const user = new CustomerUser();
  await user.new(2002);
  const grants = { ...(await openLodgeDesk()).user_permissions![0], id: undefined };
  Object.assign(user, { first_name: 'Ada', last_name: 'Lee', email: 'not an address' });
  user.user_permissions = [
    { ...grants, panel_id: 5013 },
    { ...grants, panel_id: 5014, panel_access: false },
  ];
  await expect(user.create()).rejects.toMatchObject({ status: 422 });
  expect(user.errors).toHaveProperty('email');
  // A refused creation must leave the local fields in place, since the next try still chooses the
  // systems by them.
  expect(user.user_permissions[0]).toMatchObject({ panel_access: true, system_name: 'A' });
  Object.assign(user, { email: 'ada@home.example.com', last_name: '' });
  await expect(user.create()).rejects.toMatchObject({ status: 422 });
  // The exact comparison shows that the errors of the earlier try are replaced, not added to:
  // `email` is no longer among them.
  expect(user.errors).toEqual({ last_name: ['is missing'] });
  user.last_name = 'Lee';
  await user.create();
  // Matching an array also compares its length, so panel 5014, whose access was off, was not
  // created.
  expect(user.user_permissions).toMatchObject([{ panel_id: 5013 }]);
});

test('an app user whose creation got no answer is there once, with what was typed since', async () => {
  const user = new CustomerUser();
  await user.new(2002);
  const grants = { ...(await openLodgeDesk()).user_permissions![0], id: undefined };
  Object.assign(user, { first_name: 'Ada', last_name: 'Lee', email: 'Ada@home.example.com', password: 'long enough' });
  user.user_permissions = [{ ...grants, panel_id: 5013 }];
  await turn('calls', { path: '2002/users', method: 'POST', status: 0, done: true });
  await expect(user.create()).rejects.toMatchObject({ status: -1 });
  user.email = 'ada.lee@home.example.com';
  user.user_permissions.push({ ...grants, panel_id: 5014 });
  // The login exists since the unanswered try, so this call has to take it over and still bring in
  // the address and the second system that were entered afterwards.
  await user.create();
  expect(user).toMatchObject({ email: 'ada.lee@home.example.com', first_name: 'Ada', accessible_id: 2002 });
  expect(user.user_permissions.map(({ panel_id }) => panel_id)).toEqual([5013, 5014]);
});

test('a new picture leaves alone what is being typed', async () => {
  const user = new dealerUser();
  await user.get(41003);
  expect(user.SizedImageURLs?.thumb).toContain('_100w_100h_max.jpg?');
  const old = user.user_image_url;
  user.first_name = 'Tessa';
  await user.uploadImage(new File(['x'], 'me.jpg', { type: 'image/jpeg' }));
  // Polls because the new address may arrive only after the upload has resolved.
  await expect.poll(() => user.user_image_url).not.toBe(old);
  expect(user.user_image_url).toMatch(/\.jpg\?\d+$/);
  expect(user.first_name).toBe('Tessa');
});

test('what is typed during a save is kept', async () => {
  const user = new dealerUser();
  await user.get(41002);
  user.first_name = 'Om';
  // Not awaited yet, so the last name changes while the save is under way. The answer must not put
  // the old one back.
  const saving = user.update();
  user.last_name = 'Reyes-Lee';
  await saving;
  expect([user.first_name, user.last_name]).toEqual(['Om', 'Reyes-Lee']);
});

test('one of the dealer’s people comes, also if no answer says so, and goes', async () => {
  const user = new dealerUser();
  await user.new(741);
  Object.assign(user, { first_name: 'Ned', last_name: 'Ray', email: 'ned@example.com' });
  await turn('calls', { path: '741/users', method: 'POST', status: 0, done: true });
  await expect(user.create(741)).rejects.toMatchObject({ status: -1 });
  // Takes over the person made by the unanswered try. The id gained here is what the reset and the
  // deletion below rely on.
  await user.create(741);
  expect(user).toMatchObject({ accessible_type: 'Dealer', accessible_id: 741 });
  await user.resetAccess();
  await user.delete();
  await expect(new dealerUser().get(user.id!)).rejects.toMatchObject({ status: 404 });
});
