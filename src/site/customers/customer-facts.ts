import { countryOf } from '@/common/config/regions';
import type { Customer } from '@/common/customers/customer';
import { capitalize } from '@/common/filters/text';

/** The mailing address as on a letter. The country is left out within the US. */
export function addressLines(customer: Customer): string[] {
  const { address1, address2, city, state_province, postal_code, country } = customer;
  const town = [capitalize(city, true), state_province].filter(Boolean).join(', ');
  const abroad = country === 'US' ? undefined : countryOf(country);
  // Changes only the first letter of each word: "SE" and "NW" in a street must stay as they are.
  return [capitalize(address1, true), capitalize(address2, true), town, postal_code, abroad].filter(
    (line): line is string => Boolean(line),
  );
}
