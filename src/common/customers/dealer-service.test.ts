/*
 * Runs the dealer, receiver and nearest-customer services against a test cloud, from the call of a
 * service down to what the cloud has stored. Before each test the services are reset, a new cloud
 * is made and `transport.send` is pointed at it, so the tests share no stored changes. `signIn`
 * has to come before the first call of a service, and a test that needs another dealer's data
 * signs in again as someone else.
 */
import { testCloud } from '../../../cloud/core/testing';
import { type HttpFailure, transport } from '@/common/api/http';
import type { Progress } from '@/common/api/job-service';
import { ControlSystemsV2API } from '@/common/api/systems';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { beforeEach, expect, test } from 'vitest';
import { DealerReceiversService } from './dealer-receivers-service';
import { DealerService } from './dealer-service';
import { FindNearestCustomerService } from './find-nearest-customer-service';

let cloud: ReturnType<typeof testCloud>;
const asked: string[] = [];
async function signIn(email = 'admin@example.com') {
  const { user } = await cloud.as(email);
  UserService.login(user.email, user.authentication_token);
  // Emptied in place, as `transport.send` keeps adding to this same array. What was asked up to
  // the end of the sign-in does not count.
  asked.length = 0;
}
beforeEach(async () => {
  resetServices();
  cloud = testCloud();
  transport.send = (request) => {
    // Without the "/cloud/" prefix an entry reads like "GET apiUrl/v2/dealers/new".
    asked.push(`${request.method} ${new URL(request.url).pathname.replace('/cloud/', '')}`);
    return cloud.fetch(request);
  };
  await signIn();
});

test('a dealer that was found by a customer knows its counts and its integrations', async () => {
  await signIn('admin@example.net');
  const dealer = new DealerService({ customer_id: 2501 });
  await dealer.get();
  // The two counts have to wait for `get`. Until then the record has just a customer id, and
  // `knownId` would throw.
  await Promise.all([dealer.getCustomerCount(), dealer.getReferralsCount(), dealer.getDealerIntegrations(381)]);
  expect(dealer).toMatchObject({
    name: 'Harbrook Security',
    numberOfCustomers: 30,
    numberOfOpenReferrals: 0,
    integrationsEnabled: true,
    sedonaIntegrationEnabled: true,
  });
});

test('a dealer has two receivers, and a refused save keeps all lists for the next one', async () => {
  const dealer = new DealerService({ dealer_id: 741 });
  await dealer.get();
  const [first, second] = dealer.receiver_configurations!;
  expect([first.number, second.number]).toEqual([1, 2]);
  first.primary_ip = 'nowhere';
  const errors = { 'receiver_configurations.primary_ip': ['is no IP address'] };
  // `toJson` renames the lists on a copy of the fields, so a refused save leaves them on the
  // record, along with the wrong address for the user to correct.
  await expect(dealer.updateDealer()).rejects.toMatchObject({ data: { errors } });
  expect(dealer.receiver_configurations![0].primary_ip).toBe('nowhere');

  first.primary_ip = '203.0.113.99';
  const saving = dealer.updateDealer();
  // Changed after the save has begun and before it is done. The answer that is read back must not
  // overwrite it.
  dealer.phone_2 = 'typed meanwhile';
  await saving;
  expect(dealer.phone_2).toBe('typed meanwhile');
  expect(dealer.receiver_configurations!.map(({ primary_ip }) => primary_ip)).toEqual(['203.0.113.99', '203.0.113.22']);
  expect([dealer.master_identifiers?.length, dealer.customer_app_details?.length]).toEqual([3, 1]);
});

test('the first receiver that a dealer gets is stored, once', async () => {
  await signIn('admin@example.net');
  const dealer = new DealerService({ dealer_id: 381 });
  await dealer.get();
  // Index 1 is receiver number 2. The record has both receivers even if none is stored, because
  // `receiversOf` fills in the absent ones.
  dealer.receiver_configurations![1].primary_ip = '203.0.113.7';
  await dealer.updateDealer();
  await dealer.updateDealer();
  // Read straight from the cloud and not through `get`, which makes exactly two receivers of
  // whatever is stored and would hide a duplicate from the second save.
  const { receiver_configurations: stored } = (await dealer.getDealerFromDealerID(381)).dealer;
  expect(stored.map(({ number, primary_ip }) => [number, primary_ip])).toEqual([
    [1, '0.0.0.0'],
    [2, '203.0.113.7'],
  ]);
});

test('a save stands though the dealer can not be read again', async () => {
  const dealer = new DealerService({ dealer_id: 741 });
  await dealer.get();
  dealer.phone_2 = '5035550177';
  const { send } = transport;
  let isSaved = false;
  // Lets requests through up to and including the PUT, since the flag is checked before it is set.
  // Whatever follows fails like a broken network, so `updateDealer` falls back on the fields it
  // has just sent.
  transport.send = async (request) => {
    if (isSaved) return Response.error();
    isSaved = request.method === 'PUT';
    return send(request);
  };
  await dealer.updateDealer();
  // The network has to work again here, as the next `get` proves that the cloud did store the
  // number.
  transport.send = send;
  await dealer.get();
  expect(dealer.phone_2).toBe('5035550177');
});

test('a new dealer is created from its template', async () => {
  await signIn('kvr.admin@example.org');
  const dealer = new DealerService({ dealer_id: 'new' });
  await dealer.get();
  // Puts two receivers on the new record. `prepareNewDealerForVLAPI` has to take them out again,
  // or the cloud would refuse the dealer.
  dealer.parseDealerReceivers();
  Object.assign(dealer, { name: 'Fresh Alarm', dealer_code: '70999', velsor_license: '999' });
  const { id } = (await dealer.create()).dealer;
  await new DealerService({ dealer_id: id }).get();
  // The first two requests are compared, as the `get` of the created dealer adds another one.
  // Nothing may come between template and creation, such as a search for an earlier attempt.
  expect(asked.slice(0, 2)).toEqual(['GET apiUrl/v2/dealers/new', 'POST apiUrl/v2/dealers']);
});

test('a full page of personnel is followed by another one', async () => {
  await signIn('admin@example.net');
  const notices: Progress[] = [];
  // The 100 people fill page 1 exactly, which does not tell whether more follow. Page 2 is
  // therefore asked for and adds nobody, and the last notice comes with its number.
  const people = await new DealerService().getPersonnelNames(381, 1, 100, (notice) => notices.push(notice));
  expect(people).toHaveLength(100);
  expect(people[0]).toMatchObject({ id: 31100, display: 'Hal Brook' });
  expect(notices.map(({ status, page }) => [status, page])).toEqual([
    ['paging', 1],
    ['success', 2],
  ]);
  // Pages of 50 from page 2 on leave out the first 50 of the 100 people.
  expect(await new DealerService().getPersonnel(381, 2, 50)).toHaveLength(50);
});

test('an instance that was never loaded works for a panel', async () => {
  const dealer = new DealerService({ dealer_id: 741 });
  // `get` was not called, so the record has no `id` and `knownId` takes the dealer id from
  // `initKeys`.
  expect(await dealer.getNextAccountNumber(5001)).toEqual({ account_number: 5025 });
  // True for a rejection with status 404, false for an answer, so that four calls can be compared
  // at once.
  const missing = (call: Promise<unknown>) =>
    call.then(
      () => false,
      ({ status }: HttpFailure) => status === 404,
    );
  expect(
    await Promise.all([
      missing(dealer.checkSnapwireStatus('00a05013')),
      missing(dealer.checkSnapwireStatus('00A05020')),
      missing(dealer.checkModemStatus(5008)),
      missing(dealer.checkModemStatus(5005)),
    ]),
  ).toEqual([false, true, false, true]);
});

test('automatic programming brings a new panel online', async () => {
  const dealer = new DealerService({ dealer_id: 741 });
  // There is no status before an order exists, so the ones below belong to the order that this
  // test submits.
  await expect(dealer.getAutoProgStatus(5014)).rejects.toMatchObject({ status: 404 });
  const { control_system } = await ControlSystemsV2API.show({ control_system_id: 5014 });
  await dealer.submitAutoProgramming(control_system.panels[0]);
  const start = Date.now();
  const status = async (seconds: number) => {
    // Moves the cloud's clock instead of waiting. The calls below must run one after the other
    // with rising times, as they share this clock.
    await cloud.turn('clock', { now: start + seconds * 1000 });
    return (await dealer.getAutoProgStatus(5014)).Status;
  };
  expect([await status(2), await status(7), await status(12), await status(25)]).toEqual([
    'new',
    'scheduled',
    'running',
    'complete',
  ]);
  expect(
    (await ControlSystemsV2API.show({ control_system_id: 5014 })).control_system.panels[0].arming_system,
  ).toBeTruthy();
});

test('receivers come by number, and are found by the text of their id', async () => {
  const night = { receiver_number: 3, name: 'Night', ip_address: '203.0.113.9', ip_port: 3061 };
  await DealerReceiversService.create(741, night);
  const receivers = await DealerReceiversService.getAll(741);
  // The new receiver, number 3, has to come before number 5, which was there already.
  expect(receivers.map(({ receiver_number }) => receiver_number)).toEqual([1, 2, 3, 5]);
  expect((await DealerReceiversService.get(741, '104002')).receiver_number).toBe(2);
  // 1 is the number of a receiver but not an id, and `get` searches by id. It rejects with a plain
  // string, not an `Error`, so `toBe` can compare it.
  await expect(DealerReceiversService.get(741, 1)).rejects.toBe('Not found');
});

test('the nearest customers are those around the corner', async () => {
  const query = { Distance: 0.25, Latitude: 45.515, Longitude: -122.685 };
  const near = await FindNearestCustomerService.findNearestCustomer(741, query);
  // Customer 2002 comes twice, under two ids: the rows are not merged by customer.
  expect(near.map(({ id, customer_id }) => [id, customer_id])).toEqual([
    [5013, 2002],
    [5014, 2002],
  ]);
  expect(near.every(({ DistanceFromInput }) => DistanceFromInput > 0 && DistanceFromInput < 0.25)).toBe(true);
});
