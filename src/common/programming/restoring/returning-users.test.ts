/*
 * Checks how the wait for a backup's users ends when the page is reloaded or a colleague adds
 * somebody meanwhile. begin() empties the user list in the test cloud and hands out send(), which
 * starts the delivery. Each test calls awaitUsers before send(), so the polling also sees what
 * happens in between, and then reads the outcome from the alerts.
 */
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { alerts } from '@/common/ui/alerts';
import { expect, test } from 'vitest';
import { awaitUsers, returningTo } from './returning-users';
import { programmingCloud } from '../testing';
import type { Item } from '../types';

const HOME = 5013;
const USERS = `apiUrl/v2/panels/${HOME}/user_codes`;

/** The users of a panel were deleted, and the cloud is about to send those of a backup. */
async function begin() {
  const cloud = await programmingCloud();
  const [newest] = (await PanelProgArchiveService.getBackupsForPanel(HOME)).toSorted((a, b) => b.Id - a.Id);
  const backup = await PanelProgArchiveService.read(newest.Id);
  const users = backup.Data.user_codes as Item[];
  for (const { number } of users) await cloud.me('DELETE', `${USERS}/${number}`);
  const add = (number: string, code: string) =>
    cloud.me('POST', USERS, { user_code: { number, name: 'INES', code, areas: '1', user_level: '6' } });
  return { ...cloud, users, add, send: () => PanelProgArchiveService.finalizeRestoral(backup) };
}

test('while the users of a backup are on their way, no new one gets a number of theirs, even after a reload', async () => {
  const { loadPanel, users, send } = await begin();
  void awaitUsers(HOME, users);
  const { user } = UserService;
  // This discards the list held in memory, so the count of 8 below has to come from the tab store,
  // where awaitUsers has put it.
  resetServices(); // as by a reload of the page
  UserService.setUser(user!);
  const panel = await loadPanel(HOME, ['user_codes']);
  expect([panel.user_codes, returningTo(HOME)]).toEqual([[], { count: 8, there: 0 }]);
  // Asked for while the list is still empty, the number is nevertheless 0009 and not 0001, as it
  // is given only once the 8 users are there.
  const making = panel.newItem('user_codes', false, false);
  await send();
  expect((await making).number).toBe('0009');
  expect(panel.user_codes).toHaveLength(9);
  expect(returningTo(HOME)).toBeUndefined();
  expect(alerts).toMatchObject([{ type: 'success', text: 'All user codes of the backup are on the panel' }]);
});

test.each([
  ['has taken a number of theirs', '0002', '4242', /^Others have added .*: User Code 0002 INES$/],
  ['has a code of theirs, which the panel accepts only once', '0020', '1002', /not reached .*: User Code 0002 PAT$/],
])('who is lost because a colleague has added somebody meanwhile is named: who %s', async (...given) => {
  const [, number, code, told] = given;
  const { add, calls, users, send } = await begin();
  const returned = awaitUsers(HOME, users);
  await add(number, code);
  calls.length = 0;
  // The reads follow one another, so a second call shows that the first answer has been compared.
  // Without that, INES at 0002 could be replaced by PAT before anybody had noted her.
  await expect.poll(() => calls.length).toBeGreaterThan(1); // the list was read with the colleague's user in it
  await send();
  await returned;
  expect(alerts).toMatchObject([{ type: 'warning', text: expect.stringMatching(told) }]);
});
