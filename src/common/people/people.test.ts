/*
 * Runs the people services against a simulated cloud: their requests go to `cloud.fetch` instead
 * of the network, so the real filters, paging and conversions are exercised. The sign-in happens
 * once, and these tests share one cloud without resetting it here, so a changed name or an
 * unlocked person stays changed for the tests below. The dealer must be entered before any search,
 * because each query passes `UserService.dealer_id`.
 */
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { UserService } from '@/common/session/user-service';
import { beforeAll, expect, test } from 'vitest';
import { PersonUsersService } from './person-users-service';
import { PersonsService } from './persons-service';
import { TempAppUserService } from './temp-app-user-service';

const cloud = testCloud();
transport.send = cloud.fetch;
beforeAll(async () => {
  const { user } = await cloud.as('admin@example.com');
  UserService.login(user.email, user.authentication_token);
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
});

// An apostrophe ends a string literal in an OData filter, so the row is found only if the search
// text is escaped. The name belongs to the person, which is why one update shows in three login
// rows.
test('a person is found by a name with an apostrophe, and changed for all logins', async () => {
  const [row] = await PersonUsersService.searchAll("O'Neil");
  await PersonsService.update({ ...PersonUsersService.convertToVLAPIPerson(row), first_name: 'Unity' });
  const logins = await PersonUsersService.getByPersonId(row.person_id);
  expect(logins.map(({ person_first_name, customer_id }) => [person_first_name, customer_id])).toEqual([
    ['Unity', 2002],
    ['Unity', 2001],
    ['Unity', 2004],
  ]);
  expect(await PersonUsersService.getByUserId(41201)).toMatchObject({ customer_id: 2002 });
  expect(await PersonUsersService.getByUserId(41100)).toBeUndefined();
});

// `Number` turns the last two into NaN, which fails the check for a positive id just as 0 and -1
// do. No request is sent.
test.each([0, -1, 'x', '1 or 1 eq 1'])('nobody has the id %s', async (id) => {
  await expect(PersonUsersService.getByCustomerId(id)).rejects.toThrow(' id ');
});

test('a locked person gets in again, and a mail', async () => {
  const [row] = await PersonUsersService.searchAll('locked@');
  expect(row.person_primary_login_locked).toBe(true);
  await PersonsService.resetAccess(row.person_id, row.person_email_address);
  expect((await PersonUsersService.getByUserId(row.user_id))?.person_primary_login_locked).toBe(false);
});

test('a login as customer is there after some seconds, and gone after its hours', async () => {
  // Without a `panel_index`, `create` reads just the id of the first panel, so the cast can leave
  // out the rest.
  const panels = [{ id: 5013 }] as never;
  const { Id } = await TempAppUserService.create({ panels }, '2');
  const start = Date.now();
  expect((await TempAppUserService.getStatus(Id)).DestroyJobData).toBeUndefined();

  await cloud.turn('clock', { now: start + 6000 });
  const { CreateJobStatus, DestroyJobData } = await TempAppUserService.getStatus(Id);
  expect(CreateJobStatus).toBe('success');
  // Asks anew at each call, with the id from the finished job, so the same login can be looked up
  // again after its end.
  const login = () => PersonUsersService.getByUserId(DestroyJobData!.TempAppUserId);
  expect(await login()).toMatchObject({ person_id: 31001, customer_id: 2002 });

  // 7,207,000 ms after the start, which is past two hours even when they are counted from the
  // earlier jump to 6,000 ms.
  await cloud.turn('clock', { now: start + 2 * 3_600_000 + 7000 });
  expect(await login()).toBeUndefined();
});
