/*
 * Deletes custom roles through the list page and checks what happens when a role still has
 * holders. One case lets the deletion fail after the holders have moved on, the other leaves the
 * page while two deletions are running.
 */
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { atPlace, cloud, hasRead, signIn } from '@/two-people/play';
import { expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { useCustomRolesList } from './custom-roles-list';

const PIA = 41005;
vi.mock('@/common/ui/popups', async (load) => ({
  ...(await load<object>()),
  // Stands for the user's answer in the dialog: Pia shall become an operator.
  openDialog: async () => ({ [PIA]: 'operator' }),
}));

test('if a role stays after its holders have left it, the message tells that they have', async () => {
  await signIn();
  const page = atPlace('app.dealer.personnel_custom_roles_list', {}, useCustomRolesList);
  await hasRead(page.roles);
  // Only the deletion of the role fails. Taking it from Pia comes before and succeeds, so she ends
  // as an operator without a custom role.
  await cloud.turn('calls', { path: 'roles/1102', method: 'DELETE', status: 500 });
  await page.deleteRole(page.roles.value!.find(({ id }) => id === 1102)!).catch(showFailure);
  expect(alerts.at(-1)?.text).toMatch(/unable to delete role.*holders have already left it/i);
  const ada = await cloud.as('admin@example.com');
  expect((await ada('GET', `apiUrl/v2/users/${PIA}`)).data.user).toMatchObject({
    role: 'operator',
    user_auth_id: null,
  });
});

test('a role that is deleted when one leaves its list goes, unless its holders need another one', async () => {
  await signIn();
  const screen = effectScope();
  const page = screen.run(() => atPlace('app.dealer.personnel_custom_roles_list', {}, useCustomRolesList))!;
  await hasRead(page.roles);
  const named = (wanted: string) => page.roles.value!.find(({ name }) => name === wanted)!;
  const [free, held] = [named('View Only'), named('Office')];
  const deleting = [free, held].map(page.deleteRole);
  // Both deletions have begun but still wait for their holders. When these arrive, the page is
  // gone, so the held role is refused without a question.
  screen.stop();
  const ends = await Promise.allSettled(deleting);
  expect(ends[0].status).toBe('fulfilled');
  expect(String((ends[1] as PromiseRejectedResult).reason)).toMatch(
    /Unable to delete role: Office\. Somebody still has/,
  );
  const left = (await CustomRolesService.refreshRoles(741)).map(({ name }) => name);
  expect([free, held].map(({ name }) => left.includes(name))).toEqual([false, true]);
});
