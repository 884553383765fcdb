import { MINUTE } from '@/common/lib/time-spans';
import { HttpFailure } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { useParams } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { toRaw } from 'vue';
import { Customer } from './customer';

/** Reads that the router has started. The first screen that needs a customer uses the running read. */
const begun = new WeakMap<object, Promise<unknown>>();

/** Colleagues may change a customer whose systems are being worked on. So its record is read again after this. */
const OLD = 5 * MINUTE;
let lastRead = 0;
function get(customer: Customer): Promise<unknown> {
  lastRead = Date.now();
  return customer.get(customer.id!);
}

async function readOf(customer: Customer, dealerId: Id | undefined): Promise<void> {
  await get(customer);
  if (dealerId !== undefined && !sameId(customer.dealer_id, dealerId)) throw new HttpFailure(404);
}

/** For the router: the customer can become the current one while the record is still being read. */
export function beginCustomer(customerId: Id, dealerId?: Id): { customer: Customer; reading: Promise<void> } {
  const customer = new Customer({ id: Number(customerId) });
  const reading = readOf(customer, dealerId);
  reading.catch(() => {}); // whoever waits for `reading` gets the failure
  begun.set(toRaw(customer), reading);
  return { customer, reading };
}

/** The current customer, if it is this one. An old record is read again in the background. */
export function openCustomer(customerId: Id): Customer | undefined {
  const { customerInfo } = UserService;
  if (!customerInfo || !sameId(customerInfo.id, customerId)) return undefined;
  if (Date.now() - lastRead > OLD) get(customerInfo).catch(log.debug);
  return customerInfo;
}

/** The customer in the screen's address, even if another one is current by now. */
export function useCustomer(): Customer {
  const { customer_id } = useParams();
  const { customerInfo } = UserService;
  return sameId(customerInfo?.id, customer_id) ? customerInfo! : new Customer({ id: Number(customer_id) });
}

/** Reads the customer's record. The first screen uses the router's read, every later one reads again. */
export async function readCustomer(customer: Customer): Promise<void> {
  const reading = begun.get(toRaw(customer)) ?? get(customer);
  begun.delete(toRaw(customer));
  await reading;
}
