/*
 * Checks that the end of a copy is told even if the user leaves before it comes. Each copy is
 * noted in `untoldCopies` when it is ordered, and `followUntold` takes up the notes after a
 * return. A note goes away when every system has the change or when the user closes the message.
 */
import { transport } from '@/common/api/http';
import { PROPS } from '@/common/config/props';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test, vi } from 'vitest';
import { programmingCloud } from '../testing';
import { MultiPanelService } from './multi-panel-service';
import { followUntold } from './outcome';
import { untoldCopies } from './untold-copies';

const [MAIN_LODGE, KITCHEN] = [5001, 5005]; // the kitchen is offline

let cloud: Awaited<ReturnType<typeof programmingCloud>>;
beforeEach(async () => {
  // Notes that an earlier test left behind would otherwise be followed again here.
  localStorage.clear();
  cloud = await programmingCloud();
  Object.assign(PROPS, { multiPanelWatcherInterval: 20 });
});

const deleteUser = () => {
  const to = [MAIN_LODGE, KITCHEN].map((id) => ({ id }));
  return MultiPanelService.createMultiPanelJob(MAIN_LODGE, 'DELETE_ZQ_USER_V2', to, undefined, '0007');
};
async function comeBack(email = 'admin@example.com'): Promise<void> {
  // Emptied first, so that `told` shows only what this visit brings.
  alerts.length = 0;
  const { user } = await cloud.as(email);
  transport.auth_token = user.authentication_token;
  UserService.setUser(user);
  // Comes after `setUser`, as the notes belong to the user who is signed in: the technician finds
  // none of the administrator's.
  followUntold();
}
const told = () => alerts.map(({ title, text }) => `${title}: ${text}`);
const FAILED = 'Delete User Code 0007: Not done on Kitchen (The panel is offline)';

test.each([
  ['a reload', resetServices],
  ['a sign-out', () => UserService.signOut()],
])('a deletion that has failed somewhere is told after %s, until it was read', async (_, leave) => {
  await deleteUser();
  leave();
  await comeBack('tech@example.com');
  expect(untoldCopies().all()).toEqual([]);
  // The message is not closed on the first visit, so the second must bring it again.
  for (let visit = 0; visit < 2; visit++) {
    leave();
    await comeBack();
    await expect.poll(told).toEqual([FAILED]);
  }
  // Closing is what drops the note.
  alerts[0].closed!();
  expect(untoldCopies().all()).toEqual([]);
});

test('nothing is told again of a change that has reached every system', async () => {
  const to = [{ id: MAIN_LODGE }];
  await MultiPanelService.createMultiPanelJob(MAIN_LODGE, 'DELETE_ZQ_USER_V2', to, undefined, '0007');
  expect(untoldCopies().all()).toHaveLength(1);
  await expect.poll(() => untoldCopies().all()).toEqual([]);
  expect(alerts).toEqual([]);
});

test('a copy that the cloud does not know any more is told as unknown', async () => {
  // The cloud has no group 99. `read` turns the 404 into null, which ends the following with a
  // warning.
  untoldCopies().add({ groupId: 99, what: 'Delete User Code 0007' });
  followUntold();
  await expect.poll(told).toEqual(['Delete User Code 0007: It is not known whether this was done on every system']);
});

test('a browser that stores nothing still tells the end while the page is open', async () => {
  // Every write to storage throws, so the message can only come from the following that
  // `createMultiPanelJob` started.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError');
  });
  await deleteUser();
  await expect.poll(told).toEqual([FAILED]);
  full.mockRestore();
});
