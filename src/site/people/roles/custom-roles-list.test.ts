import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { atPlace, cloud, hasRead, signIn } from '@/two-people/play';
import { expect, test, vi } from 'vitest';
import { useCustomRolesList } from './custom-roles-list';

const PIA = 41005;
vi.mock('@/common/ui/popups', async (load) => ({
  ...(await load<object>()),
  openDialog: async () => ({ [PIA]: 'operator' }),
}));

test('if a role stays after its holders have left it, the message tells that they have', async () => {
  await signIn();
  const page = atPlace('app.dealer.personnel_custom_roles_list', {}, useCustomRolesList);
  await hasRead(page.roles);
  await cloud.turn('calls', { path: 'roles/1102', method: 'DELETE', status: 500 });
  await page.deleteRole(page.roles.value!.find(({ id }) => id === 1102)!).catch(showFailure);
  expect(alerts.at(-1)?.text).toMatch(/unable to delete role.*holders have already left it/i);
  const ada = await cloud.as('admin@example.com');
  expect((await ada('GET', `apiUrl/v2/users/${PIA}`)).data.user).toMatchObject({
    role: 'operator',
    user_auth_id: null,
  });
});
