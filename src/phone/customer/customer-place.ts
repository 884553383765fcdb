import { isMissing } from '@/common/lib/model';
import type { Customer } from '@/common/customers/customer';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { GeoLocationService } from '@/common/systems/geo-location-service';
import type { Spot } from '@/common/widgets/map/map';

/** The last search for an address. The summary and the list of systems need the same one, one after the other. */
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

/** The position of the customer's address, or undefined if it can't be found. */
export async function findCustomer(customer: Customer): Promise<Spot | undefined> {
  const { address1, address2, city, state_province, postal_code, country } = customer;
  // For a country alone the answer would be the middle of that country.
  if (!UserService.canViewCustomers() || !(address1 || city || postal_code)) return undefined;
  const text = [address1 ?? '', address2, city, state_province, postal_code, country]
    .filter((part) => !isMissing(part))
    .join(', ');
  if (last?.text !== text) last = { text, spot: locate(text, customer) };
  return last.spot;
}
