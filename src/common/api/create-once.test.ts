/*
 * Checks that a record is there only once when the answer to its creation was lost and it is
 * created again. The services of the app run against a test cloud, which takes the place of the
 * network through `transport.send`. One test repeats the same input for four kinds of records; the
 * other carries the edits of a form over to a new form and corrects the name on the way.
 */
import { testCloud } from '../../../cloud/core/testing';
import { DealerReceiversService } from '@/common/customers/dealer-receivers-service';
import { DealerService } from '@/common/customers/dealer-service';
import { Customer } from '@/common/customers/customer';
import { clearServices, forgetUser } from '@/common/lib/service';
import { IpWhitelistService } from '@/common/session/ip-whitelist-service';
import { UserService } from '@/common/session/user-service';
import { beforeEach, expect, test } from 'vitest';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { type Component, h, ref } from 'vue';
import { type Form, useForm } from '@/common/forms/form';
import TextField from '@/common/forms/text-field.vue';
import { whileSaving } from '@/common/forms/while-saving';
import { transport } from './http';
import type { Receiver } from './dealers';

let cloud: ReturnType<typeof testCloud>;
let call: Awaited<ReturnType<typeof cloud.as>>;
// Each test gets its own cloud. `transport.send` has to be set anew as well, or the services would
// still talk to the cloud of the test before.
beforeEach(async () => {
  forgetUser();
  cloud = testCloud();
  call = await cloud.as('kvr.admin@example.org');
  transport.send = cloud.fetch;
  UserService.login(call.user.email, call.user.authentication_token);
  // Keeps the reports ten minutes behind, so a customer who was just created can't be found in
  // them when the second attempt is made.
  await cloud.turn('lag', { seconds: 600 });
});

/**
 * Starts from a blank `Customer` at each call, so a second attempt shares no object with the
 * first. The same holds for the three functions below.
 */
async function newCustomer() {
  const customer = new Customer({});
  await customer.new(741);
  const place = { address1: '1 Way', city: 'Salem', state: 'OR', postal_code: '97301', phone1: '5035550188' };
  return (customer.extendMe({ name: 'Cove', email: 'cove@home.example.com', ...place }), customer.create());
}
async function newDealer() {
  const dealer = new DealerService({ dealer_id: 'new' });
  await dealer.new();
  return Object.assign(dealer, { name: 'Cove Alarm', dealer_code: '7781', velsor_license: '77' }).create();
}
async function newReceiver(name = 'COVE') {
  const blank = await DealerReceiversService.getNew(741);
  const typed = { name, receiver_number: '9', ip_address: '203.0.113.9', ip_port: 9000 };
  return DealerReceiversService.create(741, { ...blank, ...typed } as object as Receiver);
}
async function newAddress() {
  const entry = await IpWhitelistService.newDealerWhitelistIp(741);
  return IpWhitelistService.createDealerWhitelistIp({ ...entry, Description: 'Cove', IpAddress: '203.0.113.9' });
}

test.each([
  ['a customer whom the reports do not know yet', newCustomer, '741/customers', 'apiUrl/v2/dealers/741/customers'],
  ['a dealer', newDealer, 'v2/dealers', 'apiUrl/v2/dealers'],
  ['a receiver', newReceiver, 'receivers', 'apiUrl/v2/dealers/741/receivers'],
  ['an allowed address', newAddress, 'WhiteListIp', 'dealerApiUrl/api/v1/Dealer/741/WhiteListIp/List'],
])(
  '%s that got no answer is there once, also when it is typed again after a new sign-in',
  async (_, make, path, list) => {
    // Asks the cloud directly, past the services under test. The large page matters, as only the
    // rows in the answer are counted.
    const count = async () => (await call('GET', `${list}?page_size=1000`)).data.length as number;
    const before = await count();
    // The cloud creates the record but its answer gets lost, which the caller sees as status -1.
    await cloud.turn('calls', { path, method: 'POST', status: 0, done: true });
    await expect(make()).rejects.toMatchObject({ status: -1 });
    // Drops what the services remember, as a new sign-in does, so the second attempt can't lean on
    // it.
    clearServices();
    await make();
    // With 12 records before, 13 are right: 14 would mean a duplicate, and 12 that nothing was
    // created.
    expect(await count()).toBe(before + 1);
  },
);

/**
 * Mounts a component because `useForm` has to run in a `setup`. That happens during `mount`, so
 * `form` is set on return, which the compiler can't see.
 */
function openForm(): Form {
  let form: Form;
  const screen = () => {
    form = useForm();
    const name = ref('');
    const write = (typed: string) => (name.value = typed);
    return () => h(TextField as Component, { name: 'name', modelValue: name.value, 'onUpdate:modelValue': write });
  };
  mount({ setup: screen }, { global: { plugins: [[Quasar, {}] as never] } });
  return form!;
}

test('a name that is corrected after a new sign-in goes to the record that got no answer, the next one to its own', async () => {
  const names = async () => (await DealerReceiversService.getAll(741)).map(({ name }) => name);
  const before = await names();
  const form = openForm();
  form.control('name')!.change('COVE');
  await cloud.turn('calls', { path: 'receivers', method: 'POST', status: 0, done: true });
  await expect(whileSaving(form, newReceiver)).rejects.toMatchObject({ status: -1 });

  await whileSaving(form, newCustomer); // something else, created while that form is being saved
  const again = openForm();
  // Brings the typed values into the new form, as `again` starts without any edits.
  for (const edit of form.edits()) again.redo(edit);
  await whileSaving(again, () => newReceiver('COVE 2'));
  // Neither a leftover "COVE" nor a second new receiver may show up, and the order counts too.
  expect(await names()).toEqual([...before, 'COVE 2']);
});
