import { HttpFailure } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { sameId } from '@/common/lib/model';
import { useParams } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { toRaw } from 'vue';
import { Customer } from './customer';

/** What the router has begun to read, for the first screen that wants it. */
const begun = new WeakMap<object, Promise<unknown>>();

async function readOf(customer: Customer, dealerId: Id | undefined): Promise<void> {
  await customer.get(customer.id!);
  if (dealerId !== undefined && !sameId(customer.dealer_id, dealerId)) throw new HttpFailure(404);
}

/** For the router: they may come into context while their record is still on its way. */
export function beginCustomer(customerId: Id, dealerId?: Id): { customer: Customer; reading: Promise<void> } {
  const customer = new Customer({ id: Number(customerId) });
  const reading = readOf(customer, dealerId);
  reading.catch(() => {}); // who waits for it hears of it
  begun.set(toRaw(customer), reading);
  return { customer, reading };
}

/** The customer whom the screen's address names, whoever is in context by now. */
export function useCustomer(): Customer {
  const { customer_id } = useParams();
  const { customerInfo } = UserService;
  return sameId(customerInfo?.id, customer_id) ? customerInfo! : new Customer({ id: Number(customer_id) });
}

/** The first screen takes what the router has read, every later one reads it again. */
export async function readCustomer(customer: Customer): Promise<void> {
  const reading = begun.get(toRaw(customer)) ?? customer.get(customer.id!);
  begun.delete(toRaw(customer));
  await reading;
}
