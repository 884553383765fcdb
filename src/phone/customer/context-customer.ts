import { Customer } from '@/common/customers/customer';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { useParams } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { GeoLocationService } from '@/common/systems/geo-location-service';
import type { Spot } from '@/common/widgets/map/map';
import { toRaw } from 'vue';

const shown = new WeakSet<object>();

/** The customer whom the screen's address names, whoever is in context by now. */
export function useCustomer(): Customer {
  const { customer_id } = useParams();
  const customer = UserService.customerInfo as Customer | undefined;
  return sameId(customer?.id, customer_id) ? customer! : new Customer({ id: Number(customer_id) });
}

/** The first screen takes what the route has just read, every later one reads it again. */
export async function readCustomer(customer: Customer): Promise<void> {
  const isFresh = toRaw(customer) === toRaw(UserService.customerInfo) && !shown.has(toRaw(customer));
  shown.add(toRaw(customer));
  if (!isFresh) await customer.get(customer.id!);
}

/** The summary and the list of systems ask for the same place, one after the other. */
let last: { readonly text: string; readonly spot: Promise<Spot | undefined> } | undefined;

async function locate(Address: string, { postal_code, country }: Customer): Promise<Spot | undefined> {
  const place = { Address, PostalCode: postal_code ?? '', Country: country ?? '' };
  try {
    const { Latitude: latitude, Longitude: longitude } = await GeoLocationService.requestLatLong(place);
    return { latitude, longitude };
  } catch (failure) {
    log.debug('The address of the customer was not found', failure);
    last = undefined;
    return undefined;
  }
}

/** Where the customer's address lies, if anybody knows. */
export async function findCustomer(customer: Customer): Promise<Spot | undefined> {
  const { address1, address2, city, state_province, postal_code, country } = customer;
  // A country alone would set the customer into the middle of it.
  if (!UserService.canViewCustomers() || !(address1 || city || postal_code)) return undefined;
  const text = [address1 ?? '', address2, city, state_province, postal_code, country]
    .filter((part) => part !== null && part !== undefined)
    .join(', ');
  if (last?.text !== text) last = { text, spot: locate(text, customer) };
  return last.spot;
}
