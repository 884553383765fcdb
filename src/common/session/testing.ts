import { transport } from '@/common/api/http';
import type { RoleKey } from '@/common/api/role-keys';
import { changeHandlers, useRouter } from '@/common/router/current';
import { createStateRouter, type Options } from '@/common/router/router';
import type { StateTable } from '@/common/router/states';
import { createMemoryHistory } from 'vue-router';
import { testCloud } from '../../../cloud/core/testing';
import { UserService } from './user-service';

const ROLE = 'dealerApiUrl/api/v1/dealers/741/roles/1103';

/** For tests of who may open what: a front end without the content of its screens, and a user with this custom role. */
export function guardedFrontEnd<States extends StateTable>(config: Options<States> & { states: States }) {
  const { fetch, as } = testCloud();
  transport.send = fetch;
  const blank = { view: { render: () => null }, views: undefined };
  const rows = Object.entries<StateTable[string]>(config.states).map(([name, row]) => [name, { ...row, ...blank }]);
  const states = Object.fromEntries(rows) as unknown as States;
  const router = createStateRouter({ ...config, ...changeHandlers, states, history: createMemoryHistory() });
  useRouter(router);

  /** Signs the user in. The role has all rights but this one. */
  async function signInWithout(key?: RoleKey): Promise<void> {
    const [ada, olga] = [await as('admin@example.com'), await as('office@example.com')];
    const { data: role } = await ada('GET', ROLE);
    const allowed = Object.keys(role.user_auth_permissions).map((one) => [one, one !== key]);
    await ada('PUT', ROLE, { user_auth_permissions: Object.fromEntries(allowed) });
    UserService.logout();
    UserService.login(olga.user.email, olga.user.authentication_token);
  }
  return { router, signInWithout };
}
