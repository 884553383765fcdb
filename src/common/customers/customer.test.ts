/*
 * Runs the customer record and its neighbours against a test cloud: what the client sends through
 * `transport.send` goes to `cloud.fetch`. Before each test the services, alerts and cloud are set
 * up anew, and an administrator enters dealer 741. `cloud.turn` bends single calls, and `cloud.as`
 * acts as another user behind the client's back. Reads and alerts that nobody awaits are polled
 * for.
 */
import { ServiceRequestAPI } from '@/common/api/field-work';
import { ControlSystemService } from '@/common/systems/control-system-service';
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { SearchDataService } from '@/common/reports/search-data-service';
import { UserService } from '@/common/session/user-service';
import { resetServices } from '@/common/lib/service';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { watchEffect } from 'vue';
import { beginCustomer, openCustomer } from './context-customer';
import { Customer } from './customer';

let cloud: ReturnType<typeof testCloud>;
beforeEach(async () => {
  resetServices();
  // Emptied in place because the array is shared with the code that adds alerts; a new array here
  // would not reach it.
  alerts.length = 0;
  cloud = testCloud();
  transport.send = cloud.fetch;
  const { user } = await cloud.as('admin@example.com');
  UserService.login(user.email, user.authentication_token);
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
});

const abroad = {
  name: "O'Neil & Sons",
  address1: 'Łąkowa 7/9 „Dwór”',
  city: 'Kraków',
  state_province: null,
  postal_code: '30-001',
  country: 'PL',
  email: 'office@home.example.com',
};

/**
 * With `false` the constructor starts `new(741)` but can't await it. `isNew` becomes true when
 * that answer is merged in, so waiting for it keeps late defaults from overwriting what a test
 * enters next.
 */
async function newCustomer() {
  const customer = new Customer(false, 741);
  await expect.poll(() => customer.isNew).toBe(true);
  return customer;
}

test('a customer with an apostrophe and a foreign address saves, reloads and is found again', async () => {
  const customer = await newCustomer();
  expect(customer).toMatchObject({ dealer_id: 741, country: 'US' });
  customer.extendMe(abroad);
  const { id } = (await customer.create()).customer;

  const names: unknown[] = [];
  const again = new Customer(id);
  // Runs at once and again at each change of `name`. The second entry appears only if the record
  // that the constructor fills by itself is reactive.
  watchEffect(() => names.push(again.name), { flush: 'sync' });
  await expect.poll(() => names).toEqual([undefined, "O'Neil & Sons"]);
  expect(again).toMatchObject({ ...abroad, id, isNew: false });
  expect((await SearchDataService.customerSearch(741, "o'neil & s")).map((row) => row.id)).toEqual([id]);
});

test('who works on the systems of a customer for long sees the name that a colleague has given them', async () => {
  const { customer, reading } = beginCustomer(2002);
  await reading;
  UserService.setCustomerInfo(customer);
  const omar = await cloud.as('operator@example.com');
  await omar('PUT', 'apiUrl/v2/customers/2002', { customer: { name: 'Una Shaw' } });
  // Only `Date` is faked, so the timers behind polling go on. Ten minutes exceed the five after
  // which `openCustomer` reads again.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10 * 60_000 });
  onTestFinished(() => void vi.useRealTimers());
  // The first call returns the old record and starts a read in the background. That read sets
  // `lastRead` to the faked time, so the polls below don't start another.
  expect(openCustomer('2002')?.name).toBe("O'Neil");
  await expect.poll(() => openCustomer('2002')?.name).toBe('Una Shaw');
});

test('a customer whose creation got no answer is there once, with what was typed since', async () => {
  const customer = await newCustomer();
  customer.extendMe({ ...abroad, name: 'Dwór' });
  // `done` has the cloud create the customer although status 0 leaves the client without an
  // answer, which it reports as -1.
  await cloud.turn('calls', { path: '741/customers', method: 'POST', status: 0, done: true });
  await expect(customer.create()).rejects.toMatchObject({ status: -1 });
  customer.extendMe({ name: 'Dwór 7', phone1: '5035550000' });
  await customer.create();
  // The match covers the length of the list too, so a second customer made by the repeated
  // `create` would fail here.
  expect(await SearchDataService.customerSearch(741, 'dwór')).toMatchObject([{ id: customer.id }]);
  expect(customer).toMatchObject({ city: 'Kraków', phone1: '5035550000' });
});

test('a refused field shows its message and loses nothing; what was put right is no longer marked', async () => {
  const customer = await newCustomer();
  customer.extendMe({ ...abroad, name: '', email: 'no address' });
  await expect(customer.create()).rejects.toMatchObject({ status: 422 });
  expect(customer.errors).toEqual({ name: ['is missing'], email: ['is no e-mail address'] });
  // A refused `create` throws before `updateFrom`, so the entered values stay.
  expect(customer).toMatchObject({ city: 'Kraków', email: 'no address' });

  customer.name = 'Sons';
  await expect(customer.create()).rejects.toMatchObject({ status: 422 });
  // `reporting` drops the old `errors` before each try, so only fields refused this time are
  // listed.
  expect(customer.errors).toEqual({ email: ['is no e-mail address'] });
});

test('what is typed during a save is kept', async () => {
  const customer = new Customer({ id: 2002 });
  await customer.get(2002);
  // Not awaited yet, so that the phone number changes while the update is under way.
  const saving = customer.update();
  customer.phone1 = '5035550000';
  await saving;
  expect(customer).toMatchObject({ name: "O'Neil", phone1: '5035550000' });
});

describe('deleting a customer', () => {
  const status = async (id: number) =>
    (await (await cloud.as('admin@example.com'))('GET', `apiUrl/v2/customers/${id}`)).status;

  // Replaces the transport until the next setup. Requests still reach the cloud, but each DELETE
  // is noted first by the last two parts of its path, such as 'customers 2009'.
  function watchDeletions(): string[] {
    const deleted: string[] = [];
    transport.send = (request) => {
      if (request.method === 'DELETE') deleted.push(new URL(request.url).pathname.split('/').slice(-2).join(' '));
      return cloud.fetch(request);
    };
    return deleted;
  }

  test('whose doorbell refuses to go leaves the customer', async () => {
    const deleting = new Customer({ id: 2009 }).delete();
    await expect(deleting).rejects.toMatchObject({ status: 500 });
    await deleting.catch(showFailure);
    expect(await status(2009)).toBe(200);
    expect(alerts).toMatchObject([
      { type: 'error', text: 'Error deleting linked Video devices on customer’s systems' },
    ]);
  });

  test('removes the devices of other makers first, each in its own way', async () => {
    // Makes the doorbell that blocks the deletion in the test above give in.
    await cloud.turn('calls', { path: 'hikvision_doorbells/23013', status: 200 });
    const deleted = watchDeletions();
    await new Customer({ id: 2009 }).delete();
    // The devices' requests start together; the customer's follows only when all have succeeded,
    // so it comes last.
    expect(deleted).toEqual([
      'video_devices 23001',
      'video_devices 23002',
      'video_devices 23003',
      'hikvision_doorbells 23011',
      'hikvision_doorbells 23012',
      'hikvision_doorbells 23013',
      'customers 2009',
    ]);
    expect(await status(2009)).toBe(404);
  });

  test.each([
    ['the role of the user has changed', 'tech@example.com', undefined],
    ['nobody tells what they may do', 'admin@example.com', { path: 'about_me', status: 0 }],
  ])('removes nothing where %s', async (_, email, failing) => {
    // Swaps only the token, without a new login. `delete` awaits `mustStillHaveRight` before it
    // removes a device, so a failure there must leave everything in place.
    UserService.auth_token = (await cloud.as(email)).user.authentication_token;
    if (failing) await cloud.turn('calls', failing);
    const deleted = watchDeletions();
    await expect(new Customer({ id: 2009 }).delete()).rejects.toBeInstanceOf(Error);
    expect(deleted).toEqual([]);
  });

  test.each([
    ['customer', () => new Customer({ id: 2002 }).delete(), 5013],
    ['system', () => ControlSystemService.destroy(5014), 5014],
  ])('or a system names the technicians who would still drive there: %s', async (_, remove, system) => {
    UserService.setUser((await cloud.as('admin@example.com')).user);
    await remove();
    const open = ((await ServiceRequestAPI.getDealerServiceRequest({ dealer_id: 741 })) ?? []).filter(
      ({ ControlSystemId, Status }) => ControlSystemId === system && Status === 'open',
    );
    expect(open).toHaveLength(1);
    // The customer's `delete` doesn't wait for `tellOpenRequests`, so the alert may come after
    // `remove` has resolved.
    await expect
      .poll(() => alerts.map(({ text }) => text).join())
      .toContain(`${open[0].ControlSystemName} of O'Neil (Tess`);
  });

  test('succeeds even if its answer gets lost', async () => {
    await cloud.turn('calls', { path: 'customers/2003', method: 'DELETE', status: 0, done: true });
    const customer = new Customer({ id: 2003 });
    await expect(customer.delete()).resolves.toBeDefined();
  });
});

test('the score weighs what speaks for the customer', async () => {
  // All weights add up to 10. Without `cell_enabled` 7 remain, so 5.5 means that further criteria
  // worth 1.5 aren't met.
  expect(await new Customer({}).getCustomerScore('2008')).toMatchObject({
    customer_age: true,
    cell_enabled: false,
    score: 5.5,
  });
});
