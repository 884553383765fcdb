/*
 * Turns an address into a position, helped by the city of a customer with the same postal code.
 */
import { notFound, refuse } from '../core/errors';
import { bodyOf, routeGroup } from '../access/service';
import { customers } from '../world/people/customers';
import { placeOf } from '../world/places/places';

const service = routeGroup();

service.post('/api/v1/Geolocation', async (call) => {
  const { Address, PostalCode } = await bodyOf<{ Address: string; PostalCode: string }>(call);
  if (!Address) throw refuse(422, { Address: ['is missing'] });
  // Without such a customer the text just ends in a comma, as in "1 Far Away, ", and placeOf has
  // only the address to go by.
  const neighbour = PostalCode && call.var.world.of(customers).find(({ postal_code }) => postal_code === PostalCode);
  const place = placeOf([Address, neighbour && neighbour.city].join(', '));
  if (!place) throw notFound();
  return call.json({ Latitude: place.latitude, Longitude: place.longitude });
});

export default service;
