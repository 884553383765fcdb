/*
 * Lets dealers list, create, change and delete their customers, and read the dealer and the linked
 * profiles of a customer. Each route first finds the dealer or customer through the caller, which
 * ties the request to what that caller may reach. Create and change share one path: the sent
 * fields are laid over a template or a copy, `checkCustomer` looks at the result, and only then is
 * it stored.
 */
import type { Customer } from '@/common/api/customers';
import { deleteLogin } from '../access/accounts';
import { toDealer } from '../access/dealer-record';
import { atMost, check, isEmail, lines, oneOf, required, applyFields } from '../core/records';
import { routeGroup, pageOf, sentOf } from '../access/service';
import { customers, linkedProfiles } from '../world/people/customers';
import { logins } from '../world/people/people';
import { systems } from '../world/systems/systems';
import { terminate } from '../world/systems/terminations';

const service = routeGroup();

/**
 * These come from the server: the dealer from the path or the stored record, and the time from the
 * world's clock.
 */
const READ_ONLY = ['dealer_id', 'created_at'] as const;

/**
 * The starting values for a customer, also sent out as the template for a form. The empty name and
 * the missing email don't pass `checkCustomer`, so both have to be sent.
 */
const newCustomer = (dealer_id: number): Omit<Customer, 'id'> => ({
  dealer_id,
  name: '',
  dealer_account: null,
  access_type: 'kvr',
  country: 'US',
  address1: null,
  address2: null,
  city: null,
  state_province: null,
  postal_code: null,
  phone1: null,
  email: null,
  promotions_enabled: true,
  created_at: '',
});

/** A name and an email address are enough for a new customer, as the phone asks for no more. */
function checkCustomer(customer: Omit<Customer, 'id'>): void {
  check(customer, {
    name: [required, atMost(255)],
    access_type: [oneOf('kvr', 'custom', 'pellora', 'company_store')],
    country: [required],
    email: [required, isEmail],
    ...lines('dealer_account', 'address1', 'address2', 'city', 'state_province', 'postal_code', 'phone1'),
  });
}

service.get('/v2/dealers/:id/customers', (call) => {
  const { id } = call.var.caller.must('canViewCustomers').dealer(call.req.param('id'));
  const own = call.var.world.of(customers).filter(({ dealer_id }) => dealer_id === id);
  return call.json(pageOf(call, own).map((customer) => ({ customer })));
});
// Nothing is stored here, and the template has no id yet.
service.get('/v2/dealers/:id/customers/new', (call) =>
  call.json({ customer: newCustomer(call.var.caller.dealer(call.req.param('id')).id) }),
);
service.post('/v2/dealers/:id/customers', async (call) => {
  const { world, caller } = call.var;
  const { id } = caller.must('canAddCustomers').dealer(call.req.param('id'));
  const customer = applyFields(newCustomer(id), await sentOf(call, 'customer'), READ_ONLY);
  checkCustomer(customer);
  // Set after the check and from the world's clock, not the real one, so it agrees with a clock
  // that a test has turned.
  customer.created_at = new Date(world.clock.now()).toISOString();
  return call.json({ customer: world.of(customers).add(customer) }, 201);
});

service.get('/v2/customers/:id', (call) =>
  call.json({ customer: call.var.caller.must('canViewCustomers').customer(call.req.param('id')) }),
);
service.put('/v2/customers/:id', async (call) => {
  const customer = call.var.caller.must('canEditCustomers').customer(call.req.param('id'));
  // The fields go onto a copy, so a customer that fails the check keeps its stored values.
  // `Object.assign` then writes into the stored object itself, which keeps its identity for others
  // that refer to it.
  const changed = applyFields({ ...customer }, await sentOf(call, 'customer'), READ_ONLY);
  checkCustomer(changed);
  return call.json({ customer: Object.assign(customer, changed) });
});
/** Also deletes the systems and app users of the customer. */
service.delete('/v2/customers/:id', (call) => {
  const { world, caller } = call.var;
  const { id } = caller.must('canDeleteCustomers').customer(call.req.param('id'));
  // The customer's record goes last, after the systems and logins that refer to it by id.
  for (const system of world.of(systems).filter(({ customer_id }) => customer_id === id)) terminate(world, system);
  // The type has to match too, because the same `accessible_id` can also belong to a login of
  // another type, such as a dealer's.
  for (const login of world.of(logins).filter((one) => one.accessible_type === 'Customer' && one.accessible_id === id))
    deleteLogin(world, login);
  world.of(customers).delete(id);
  return call.json({});
});

// Only access to the customer and to its dealer is needed, with no further right.
service.get('/v2/customers/:id/dealer', (call) => {
  const { dealer_id } = call.var.caller.customer(call.req.param('id'));
  return call.json({ dealer: toDealer(call.var.caller, call.var.caller.dealer(dealer_id)) });
});
service.get('/v2/customers/:id/linked_profiles', (call) => {
  // Either of the two rights is enough.
  const { id } = call.var.caller.mustAny('canViewProfiles', 'canViewProgramming').customer(call.req.param('id'));
  return call.json(call.var.world.of(linkedProfiles).filter(({ customer_id }) => customer_id === id));
});

export default service;
