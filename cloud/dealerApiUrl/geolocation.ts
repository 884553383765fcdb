import { notFound, refuse } from '../core/errors';
import { bodyOf, family } from '../access/service';
import { placeOf } from '../world/places/places';

const service = family();

service.post('/api/v1/Geolocation', async (call) => {
  const { Address } = await bodyOf<{ Address: string }>(call);
  if (!Address) throw refuse(422, { Address: ['is missing'] });
  const place = placeOf(String(Address));
  if (!place) throw notFound();
  return call.json({ Latitude: place.latitude, Longitude: place.longitude });
});

export default service;
