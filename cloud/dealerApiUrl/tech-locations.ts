/*
 * Takes position reports from phones and adds them to techLocations, with the time converted to
 * the phone's local time.
 */
import { MINUTE } from '@/common/lib/time-spans';
import { refuse } from '../core/errors';
import { bodyOf, routeGroup } from '../access/service';
import { techLocations } from '../world/field-work/tracks';

const service = routeGroup();

interface Report {
  latitude: number;
  longitude: number;
  speed: number;
  timestamp: string;
  /** How many minutes the phone's clock is behind UTC. */
  LocalTimeOffset: number;
}

/** Stores the position of a technician's phone. The session tells whose phone it is. */
service.post('/api/v1/TechLocations/Dealer/:dealer', async (call) => {
  const { world, caller } = call.var;
  const { id: DealerId } = caller.dealer(call.req.param('dealer'));
  const sent = await bodyOf<Report>(call);
  // A report of 15:00 UTC with an offset of 420 minutes is stored as 08:00.
  const time = Date.parse(String(sent.timestamp)) - Number(sent.LocalTimeOffset ?? 0) * MINUTE;
  const [Latitude, Longitude] = [Number(sent.latitude), Number(sent.longitude)];
  // Missing or unreadable values have become NaN by now. This must come before toISOString, which
  // throws on such a time.
  if (![time, Latitude, Longitude].every(Number.isFinite)) throw refuse(422, { position: ['is incomplete'] });
  // Cuts off the milliseconds and the Z, since the time is no longer UTC.
  const DeviceLocalTime = new Date(time).toISOString().slice(0, 19);
  world
    .of(techLocations)
    .push({ UserId: caller.login.id, DealerId, Latitude, Longitude, Speed: Number(sent.speed) || 0, DeviceLocalTime });
  return call.json({}, 201);
});

export default service;
