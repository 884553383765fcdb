import { transport } from '@/common/api/http';
import type { RoleKey } from '@/common/api/role-keys';
import { changeHandlers, useRouter } from '@/common/router/current';
import { createStateRouter } from '@/common/router/router';
import type { StateTable } from '@/common/router/states';
import { LoginService } from '@/common/sign-in/login-service';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { expect, test } from 'vitest';
import { createMemoryHistory } from 'vue-router';
import { testCloud } from '../../../cloud/core/testing';
import { guard } from '../guard';
import { phoneStates } from '../states';
import { linksOf } from './system-links';

const { fetch, as } = testCloud();
transport.send = fetch;

const Blank = { render: () => null };
/** The phone app without the content of its screens. */
const states = Object.fromEntries(
  Object.entries<StateTable[string]>(phoneStates).map(([name, row]) => [name, { ...row, view: Blank }]),
) as unknown as typeof phoneStates;
const router = createStateRouter({
  states,
  home: 'login',
  notFound: 'login',
  history: createMemoryHistory(),
  guard,
  ...changeHandlers,
});
useRouter(router);

const ROLE = 'dealerApiUrl/api/v1/dealers/741/roles/1103';
const LODGE = { dealer_id: '741', customer_id: '2001', control_system_id: '5001' };
const LANDING = 'dealer.customer.controlsystem.controlSystemLanding';

/** Opens the system as somebody whose custom role lacks this right, and returns the links that are offered. */
async function enterWithout(key?: RoleKey) {
  const [ada, olga] = [await as('admin@example.com'), await as('office@example.com')];
  const { data: role } = await ada('GET', ROLE);
  const allowed = Object.keys(role.user_auth_permissions).map((one) => [one, one !== key]);
  await ada('PUT', ROLE, { user_auth_permissions: Object.fromEntries(allowed) });
  UserService.logout();
  UserService.login(olga.user.email, olga.user.authentication_token);
  await LoginService.enterFieldkit();
  await router.go(LANDING, LODGE, { reload: true });
  return linksOf(ControlSystemsService.currentControlSystem);
}

test.each<[key: RoleKey, closed: string[]]>([
  ['programming_view', ['Devices', 'Zones', 'Outputs', 'Full Programming']],
  ['profiles_view', ['Profiles']],
  ['remote_update_view', ['Remote Update']],
  ['tech_tools', ['Tech Tools']],
])('without %s, a screen that the system does not offer does not open either', async (key, closed) => {
  const all = await enterWithout();
  const offered = (await enterWithout(key)).map(({ title }) => title);
  const missing: string[] = [];
  for (const { title, open } of all) {
    await router.go(LANDING, LODGE);
    await open();
    await router.untilQuiet();
    if ([LANDING, 'dealer.home'].includes(router.current.value.name)) missing.push(title);
  }
  expect(missing).toEqual(closed);
  expect(all.map(({ title }) => title).filter((title) => !offered.includes(title))).toEqual(closed);
});
