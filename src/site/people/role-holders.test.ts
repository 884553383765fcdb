/*
 * Gives and takes custom roles against a test cloud, and checks which roles a person holds in
 * between, not just at the end. The replaced `transport.send` passes each request on and, after a
 * PUT, notes the person's dealer role and custom role in `was`. The cloud is reset before each
 * test, so the cases don't depend on each other.
 */
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { giveRole, takeRole } from './role-holders';
import { takeFrom } from './roles/leave-role';

const SAL = 41008;
const { fetch, as, turn } = testCloud();
let standing: () => Promise<string>;
/** Sal's roles after each change. */
let was: string[] = [];

beforeEach(async () => {
  await turn('reset');
  const ada = await as('admin@example.com');
  UserService.login(ada.user.email, ada.user.authentication_token);
  standing = async () => {
    const { user } = (await ada('GET', `apiUrl/v2/users/${SAL}`)).data;
    return `${user.role} ${user.user_auth_id ?? 'free'}`;
  };
  was = [];
  transport.send = async (request) => {
    const answer = await fetch(request);
    // The answer is held back until the snapshot is taken, so the code under test can't make its
    // next change first. The snapshot itself is a GET and adds no entry.
    if (request.method === 'PUT') was.push(await standing());
    return answer;
  };
});
const role = (id: number) => CustomRolesService.getRole(741, id);

test('nobody becomes an administrator without limits while custom roles are given, changed or taken', async () => {
  await giveRole(await role(1105), SAL);
  // The custom role comes first. In the other order the first entry would be 'admin free', an
  // administrator without limits.
  expect(was).toEqual(['sales_person 1105', 'admin 1105']);
  await giveRole(await role(1102), SAL);
  // Here the dealer role is lowered first, while 1105 is still held, so 'admin 1102' never occurs.
  expect(was.slice(2)).toEqual(['technician 1105', 'technician 1102']);
  await giveRole(await role(1105), SAL);
  await takeRole(await role(1105), SAL, 'operator');
  expect(was.slice(-2)).toEqual(['operator 1105', 'operator free']);
});

test("if a custom role can't be taken from a person, the dealer role stays as well", async () => {
  await giveRole(await role(1105), SAL);
  // The removal fails after the dealer role was already set to operator. The person still has 1105
  // when read again, so `changeAs` restores admin and rethrows.
  await turn('calls', { path: 'remove/users', status: 500 });
  await expect(takeRole(await role(1105), SAL, 'operator')).rejects.toMatchObject({ status: 500 });
  expect(was.at(-1)).toBe('admin 1105');
});

test('if only the answer was lost, a person who has left a custom role is not made an administrator again', async () => {
  await giveRole(await role(1105), SAL);
  // The removal takes effect but its answer is lost. The custom role has then changed from 1105 to
  // none, so the dealer role isn't put back to admin.
  await turn('calls', { path: 'remove/users', status: 0, done: true });
  await takeRole(await role(1105), SAL, 'operator');
  expect(await standing()).toBe('operator free');
});

test('a custom role that a colleague has given somebody meanwhile stays', async () => {
  await giveRole(await role(1102), SAL);
  // Sal isn't among the holders of 1105, so the 'admin' given here is not applied and a warning is
  // shown instead.
  await takeFrom(await role(1105), [{ id: SAL, email: 'sales@example.com' }], { [SAL]: 'admin' });
  expect(await standing()).toBe('technician 1102');
  expect(alerts.at(-1)?.text).toContain('sales@example.com');
});
