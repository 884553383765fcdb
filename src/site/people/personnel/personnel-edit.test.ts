/*
 * Checks the case in which a new person is stored but can't be given their custom role. The first
 * save creates the person and fails at the role. The second finds `thisUser.id` set, so it updates
 * that person instead of creating another, and gives the role again.
 */
import type { Form } from '@/common/forms/form';
import { alerts } from '@/common/ui/alerts';
import { atPlace, cloud, form, hasRead, signIn } from '@/two-people/play';
import { expect, test } from 'vitest';
import { usePersonnelEdit } from './personnel-edit';

const PRINT_ONLY = 1102;

test.each([
  ['an error', 500, {}],
  ['a refusal that names the field', 422, { errors: { role: ['is too much'] } }],
])('%s: a new person without their custom role is told of, and gets it by the next save', async (_, status, body) => {
  await signIn();
  // Every field has a control here, so a refusal could be shown at the role's field. The full
  // message must appear all the same.
  const fields = { ...form, control: () => ({}) } as unknown as Form;
  const editor = atPlace('app.dealer.personnel_new', {}, () => usePersonnelEdit(fields));
  await hasRead(editor.person);
  Object.assign(editor.thisUser, { first_name: 'Nia', last_name: 'Coe', email: 'nia@example.com' });
  editor.displayRole = PRINT_ONLY;

  await cloud.turn('calls', { path: 'add/users', status, body });
  expect(await editor.save()).toBe(false);
  expect(alerts.at(-1)?.text).toMatch(/nia@example.com exists by now, as Technician without the limits.*save again/i);

  expect(await editor.save()).toBe(true);
  const ada = await cloud.as('admin@example.com');
  const { user } = (await ada('GET', `apiUrl/v2/users/${editor.thisUser.id}`)).data;
  expect(user).toMatchObject({ role: 'technician', user_auth_id: PRINT_ONLY });
});
