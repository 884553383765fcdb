import { transport } from '@/common/api/http';
import type { RoleKey } from '@/common/api/role-keys';
import { changeHandlers, useRouter } from '@/common/router/current';
import { createStateRouter } from '@/common/router/router';
import type { StateTable } from '@/common/router/states';
import { LoginService } from '@/common/sign-in/login-service';
import { UserService } from '@/common/session/user-service';
import { siteStates } from '@/site/states';
import { expect, test } from 'vitest';
import { createMemoryHistory } from 'vue-router';
import { testCloud } from '../../../cloud/core/testing';
import { guard } from '../guard';
import { type Group, labelOf, type Link, MENU, visible } from './menu';

const { fetch, as } = testCloud();
transport.send = fetch;

const Blank = { render: () => null };
/** The site without the content of its pages. */
const states = Object.fromEntries(
  Object.entries<StateTable[string]>(siteStates).map(([name, row]) => [
    name,
    { ...row, view: Blank, views: undefined },
  ]),
) as unknown as typeof siteStates;
const router = createStateRouter({
  states,
  home: 'page.login',
  notFound: 'page.404',
  history: createMemoryHistory(),
  guard,
  ...changeHandlers,
});
useRouter(router);

const ROLE = 'dealerApiUrl/api/v1/dealers/741/roles/1103';
const LODGE = { customer_id: '2001', control_system_id: '5001', panel_id: '5001' };
const { entries } = MENU.find((entry) => 'name' in entry && entry.name === 'programming') as Group;

/** Opens the system's page as somebody whose custom role lacks this right. */
async function enterWithout(key?: RoleKey): Promise<void> {
  const [ada, olga] = [await as('admin@example.com'), await as('office@example.com')];
  const { data: role } = await ada('GET', ROLE);
  const allowed = Object.keys(role.user_auth_permissions).map((one) => [one, one !== key]);
  await ada('PUT', ROLE, { user_auth_permissions: Object.fromEntries(allowed) });
  UserService.logout();
  UserService.login(olga.user.email, olga.user.authentication_token);
  await LoginService.signInDealerUser(await LoginService.getMyInformation());
  await router.go('app.control_system', LODGE, { reload: true });
}

test.each<[key: RoleKey, closed: string[]]>([
  ['programming_view', ['Automation', 'Full Programming']],
  ['automation_view', ['Automation']],
  ['profiles_view', ['Profiles']],
  ['schedules_view', ['Schedules']],
  ['system_analytics_view', ['System Analytics']],
  ['remote_update_view', ['Remote Update']],
])('without %s, what the menu lacks does not open by its address either', async (key, closed) => {
  await enterWithout();
  const all = visible(entries) as Link[];
  await enterWithout(key);
  const offered = visible(entries) as Link[];
  const missing: string[] = [];
  for (const link of all) {
    await router.go(link.to, LODGE);
    if (router.current.value.name !== link.to) missing.push(labelOf(link));
  }
  expect(missing).toEqual(closed);
  expect(all.filter((link) => !offered.includes(link)).map((link) => labelOf(link))).toEqual(closed);
});
