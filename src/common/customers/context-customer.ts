import { HttpFailure } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { sameId } from '@/common/lib/model';
import { useParams } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { toRaw } from 'vue';
import { Customer } from './customer';

/** Reads that the router has started. The first screen that needs a customer uses the running read. */
const begun = new WeakMap<object, Promise<unknown>>();

async function readOf(customer: Customer, dealerId: Id | undefined): Promise<void> {
  await customer.get(customer.id!);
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

/** The customer in the screen's address, even if another one is current by now. */
export function useCustomer(): Customer {
  const { customer_id } = useParams();
  const { customerInfo } = UserService;
  return sameId(customerInfo?.id, customer_id) ? customerInfo! : new Customer({ id: Number(customer_id) });
}

/** Reads the customer's record. The first screen uses the router's read, every later one reads again. */
export async function readCustomer(customer: Customer): Promise<void> {
  const reading = begun.get(toRaw(customer)) ?? customer.get(customer.id!);
  begun.delete(toRaw(customer));
  await reading;
}
