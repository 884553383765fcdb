import { testCloud } from '../../../cloud/core/testing';
import { wire } from '@/common/api/http';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { giveRole, takeRole } from './role-holders';
import { takeFrom } from './roles/leave-role';

const SAL = 41008;
const { fetch, as, turn } = testCloud();
let standing: () => Promise<string>;
/** What Sal was after each change. */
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
  wire.send = async (request) => {
    const answer = await fetch(request);
    if (request.method === 'PUT') was.push(await standing());
    return answer;
  };
});
const role = (id: number) => CustomRolesService.getRole(741, id);

test('nobody is an administrator without limits on the way into a role, between two, and out again', async () => {
  await giveRole(await role(1105), SAL);
  expect(was).toEqual(['sales_person 1105', 'admin 1105']);
  await giveRole(await role(1102), SAL);
  expect(was.slice(2)).toEqual(['technician 1105', 'technician 1102']);
  await giveRole(await role(1105), SAL);
  await takeRole(await role(1105), SAL, 'operator');
  expect(was.slice(-2)).toEqual(['operator 1105', 'operator free']);
});

test('who keeps the role keeps the dealer role', async () => {
  await giveRole(await role(1105), SAL);
  await turn('calls', { path: 'remove/users', status: 500 });
  await expect(takeRole(await role(1105), SAL, 'operator')).rejects.toMatchObject({ status: 500 });
  expect(was.at(-1)).toBe('admin 1105');
});

test('who has left the role while the answer was lost is no administrator', async () => {
  await giveRole(await role(1105), SAL);
  await turn('calls', { path: 'remove/users', status: 0, done: true });
  await takeRole(await role(1105), SAL, 'operator');
  expect(await standing()).toBe('operator free');
});

test('who was given another role by a colleague meanwhile keeps it', async () => {
  await giveRole(await role(1102), SAL);
  await takeFrom(await role(1105), [{ id: SAL, email: 'sales@example.com' }], { [SAL]: 'admin' });
  expect(await standing()).toBe('technician 1102');
  expect(alerts.at(-1)?.text).toContain('sales@example.com');
});
