/*
 * Checks that an address is located by a customer's postal code or by the town in its text.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

test.each([
  ['by its postal code', { Address: '2301 Ranch Road 12', PostalCode: '78701', Country: 'US' }, 30],
  ['by its town', { Address: '88 Wayne Avenue, Dayton, OH' }, 39],
  ['nowhere', { Address: '1 Far Away', PostalCode: '00000' }, undefined],
])('an address is found %s', async (_, address, latitude) => {
  const ada = await testCloud().as('admin@example.com');
  const { data } = await ada('POST', 'dealerApiUrl/api/v1/Geolocation', address);
  // Passes undefined through when nothing was found; otherwise only the whole degrees are
  // compared.
  expect(data.Latitude && Math.floor(data.Latitude)).toBe(latitude);
});
