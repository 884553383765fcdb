/*
 * Runs findCustomer against the test cloud and records the body of each request, so that it can
 * check how often and with what text an address is looked up, as well as the position that comes
 * back.
 */
import { transport } from '@/common/api/http';
import { AuthenticationAPI } from '@/common/api/sign-in';
import { Customer } from '@/common/customers/customer';
import { UserService } from '@/common/session/user-service';
import { expect, test } from 'vitest';
import { createCloud } from '../../../cloud/cloud';
import { findCustomer } from './customer-place';

test('an address is looked up once, in one line with its known parts; a country alone is not looked up', async () => {
  const { fetch } = createCloud();
  transport.send = fetch;
  const [{ user }] = await AuthenticationAPI.authenticate({
    user: { email: 'tech@example.com', password: 'demo-pass-1' },
  });
  UserService.login(user.email, user.authentication_token);
  UserService.user = user;
  const asked: unknown[] = [];
  // Put in place only after the sign-in, so that asked holds lookups alone. The request is cloned
  // because its body can be read only once and fetch still needs it.
  transport.send = async (request) => {
    asked.push(await request.clone().json());
    return fetch(request);
  };

  expect(await findCustomer(new Customer({ address1: null, country: 'US' }))).toBeUndefined();
  const salem = new Customer({
    address1: null,
    city: 'Salem',
    state_province: 'OR',
    postal_code: '97301',
    country: 'US',
  });
  // Both calls start before either is awaited, so the second has to share the first one's pending
  // promise.
  const [first, second] = [findCustomer(salem), findCustomer(salem)];
  expect(await first).toMatchObject({ latitude: expect.closeTo(44.94, 1) as number });
  expect(await second).toEqual(await first);
  // The text begins with a comma because a null address1 becomes an empty part that is kept, while
  // the absent address2 is dropped.
  expect(asked).toEqual([{ Address: ', Salem, OR, 97301, US', PostalCode: '97301', Country: 'US' }]);

  const nowhere = new Customer({ address1: '1 Mars Road', city: 'Utopia', country: 'US' });
  expect(await findCustomer(nowhere)).toBeUndefined();
});
