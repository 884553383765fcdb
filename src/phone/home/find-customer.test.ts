/*
 * Tests the customer search against the test cloud, outside any component. The setup signs in a
 * technician, sets the dealer and adds a customer without systems. Each case then types a text and
 * waits for the expected names.
 */
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { ROUTER } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { beforeAll, expect, test, vi } from 'vitest';
import { createApp, effectScope } from 'vue';
import { testCloud } from '../../../cloud/core/testing';
import { useFindCustomer } from './find-customer';

const { fetch, as } = testCloud();
/**
 * useFindCustomer needs a router to be provided, but no case navigates, so an empty object is
 * enough.
 */
const app = createApp({}).provide(ROUTER, {} as never);

beforeAll(async () => {
  transport.send = fetch;
  const tess = await as('tech@example.com');
  transport.auth_token = tess.user.authentication_token;
  await UserService.setDealerInfo(new DealerService({ dealer_id: 741 }));
  await tess('POST', 'apiUrl/v2/dealers/741/customers', {
    customer: {
      name: 'Nora Newcomer',
      email: 'nora@example.org',
      address1: '1 Main St',
      city: 'Salem',
      state_province: 'OR',
      country: 'US',
    },
  });
});

test.each([
  ['a new customer, who has no system yet', 'Newcomer', ['Nora Newcomer']],
  ['a customer by the name of a system, once', 'Smith Home', ['John Smith']],
])('the search finds %s', async (_, text, names) => {
  // The app's context makes the router available, and the effect scope holds the computed values
  // and the watcher that a component would otherwise own.
  const find = app.runWithContext(() => effectScope().run(useFindCustomer)!);
  find.query = text;
  // The search starts from a watcher and answers later, so the check is repeated until it holds.
  await vi.waitFor(() => expect(find.customers.map(({ customer_name }) => customer_name)).toEqual(names));
});
