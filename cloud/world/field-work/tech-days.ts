import { MINUTE, DAY } from '@/common/lib/time-spans';
import type { TechDay, TechPoint } from '@/common/api/field-work';
import type { World } from '../../core/world';
import { logins } from '../people/people';
import type { Position } from '../places/places';
import { techLocations } from './tracks';

const [TESS, MILO, PIA] = [41003, 41004, 41005];

/** A position at a moment. */
interface Sighting extends Position {
  readonly at: number;
}

const midnight = (moment: number) => new Date(moment).setHours(0, 0, 0, 0);
const clockText = (at: number) =>
  new Date(at - new Date(at).getTimezoneOffset() * MINUTE).toISOString().slice(0, 'yyyy-mm-ddThh:mm:ss'.length);
const toPoint = ({ at, latitude, longitude }: Sighting): TechPoint => ({
  Latitude: latitude,
  Longitude: longitude,
  DeviceLocalTime: clockText(at),
});

const OFFICE: Position = { latitude: 45.5142, longitude: -122.6826 };
const ONEIL: Position = { latitude: 45.5161, longitude: -122.6842 };
/**
 * The stops of technician Tess on past days: the minute of the day when she arrives, and how many minutes she stays.
 * They are near no customer, near one and near two.
 */
const VISITS: readonly (readonly [place: Position, arrival: number, stay: number])[] = [
  [OFFICE, 480, 0],
  [{ latitude: 45.39, longitude: -122.2 }, 540, 25],
  [ONEIL, 630, 45],
  [{ latitude: 44.9474, longitude: -123.0271 }, 750, 60],
  [OFFICE, 890, 0],
];

/** The positions on a past day, one every two minutes on a straight line from stop to stop. */
function pastDay(begin: number): Sighting[] {
  return VISITS.slice(1).flatMap(([to, arrival], place) => {
    const [from, came, stay] = VISITS[place];
    const left = came + stay;
    return Array.from({ length: Math.floor((arrival - left) / 2) + 1 }, (_, step) => {
      const part = (step * 2) / (arrival - left);
      return {
        at: begin + (left + step * 2) * MINUTE,
        latitude: from.latitude + (to.latitude - from.latitude) * part,
        longitude: from.longitude + (to.longitude - from.longitude) * part,
      };
    });
  });
}

const STEP = MINUTE / 6;
const ROUND = 30 * MINUTE;
const STAY = 3 * MINUTE;
/** Today's stops, one after another. The second is near no customer. */
const HALTS: readonly Position[] = [ONEIL, { latitude: 45.535, longitude: -122.645 }];
const haltOf = (round: number) => HALTS[((round % HALTS.length) + HALTS.length) % HALTS.length];
/** The first stay ends a minute after the start, so that somebody who watches can see it. */
const firstRound = (world: World) => world.start + MINUTE - STAY;

/** The position today: from stop to stop around Portland, half an hour for each. */
function whereNow(world: World, at: number): Sighting {
  const since = at - firstRound(world);
  const round = Math.floor(since / ROUND);
  const [from, to] = [haltOf(round), haltOf(round + 1)];
  const part = Math.max(0, (since - round * ROUND - STAY) / (ROUND - STAY));
  const angle = part * 2 * Math.PI;
  return {
    at,
    latitude: from.latitude + (to.latitude - from.latitude) * part + 0.03 * Math.sin(angle),
    longitude: from.longitude + (to.longitude - from.longitude) * part + 0.04 * (1 - Math.cos(angle)),
  };
}

/** Today she has been on the way since two hours before the start, or since midnight if that was later. */
const setOff = (world: World) => Math.max(midnight(world.start), world.start - 120 * MINUTE);

function wayToday(world: World, from: number, to: number): Sighting[] {
  const first = Math.ceil(Math.max(from, setOff(world)) / STEP) * STEP;
  return Array.from({ length: Math.max(0, Math.floor((to - first) / STEP) + 1) }, (_, step) =>
    whereNow(world, first + step * STEP),
  );
}

interface Halt extends Sighting {
  readonly id: number;
  readonly stay: number;
}

/** The stops that she has left today, after a given moment. A stop is known only once it was left. */
function haltsToday(world: World, day: number, since: number): Halt[] {
  const [first, now] = [firstRound(world), world.clock.now()];
  const begin = Math.ceil((Math.max(day, setOff(world)) - first) / ROUND);
  const end = Math.floor((Math.min(now, day + DAY) - STAY - first) / ROUND);
  return Array.from({ length: Math.max(0, end - begin + 1) }, (_, place) => {
    const round = begin + place;
    return { id: round - begin, at: first + round * ROUND, stay: STAY, ...haltOf(round) };
  }).filter(({ at, stay }) => at + stay >= since);
}

/** Where a technician was between two moments: from the data of the demo world, and from the phone's reports. */
function positionsBetween(world: World, user: number, from: number, to: number): Sighting[] {
  const today = midnight(world.start);
  const sightings: Sighting[] = [];
  if (user === TESS) {
    for (let back = 7; back > 0; back--) sightings.push(...pastDay(midnight(today - back * DAY + DAY / 2)));
    // Weeks after the start, there are too many of them for a single `push`.
    for (const one of wayToday(world, from, Math.min(to, world.clock.now()))) sightings.push(one);
  }
  if (user === PIA) sightings.push({ at: today + 480 * MINUTE, latitude: 45.5231, longitude: -122.6765 });
  if (user === MILO) {
    const monthAgo = new Date(world.start);
    monthAgo.setMonth(monthAgo.getMonth() - 1);
    sightings.push({ at: monthAgo.getTime(), latitude: 45.5587, longitude: -122.6512 });
  }
  for (const { UserId, Latitude, Longitude, DeviceLocalTime } of world.of(techLocations))
    if (UserId === user) sightings.push({ at: Date.parse(DeviceLocalTime), latitude: Latitude, longitude: Longitude });
  return sightings.filter(({ at }) => at >= from && at <= to).toSorted((one, other) => one.at - other.at);
}

/** The latest position of each of the dealer's technicians. Those without one are left out. */
export const lastSeen = (world: World, dealerId: number) =>
  world
    .of(logins)
    .filter(({ accessible_type, accessible_id }) => accessible_type === 'Dealer' && accessible_id === dealerId)
    .flatMap((login) => {
      const last = positionsBetween(world, login.id, 0, Infinity).at(-1);
      return last ? [{ login, ...last, point: toPoint(last) }] : [];
    });

function haltsOf(world: World, day: number, since: number): Halt[] {
  const today = midnight(world.start);
  if (day >= today) return haltsToday(world, day, since);
  if (day < today - 7.5 * DAY) return [];
  return VISITS.filter(([, , stay]) => stay).map(([place, arrival, stay], id) => ({
    id,
    at: day + arrival * MINUTE,
    stay: stay * MINUTE,
    ...place,
  }));
}

/** The positions and stops of a technician on one day, optionally only after a given moment. */
export function techDay(
  world: World,
  user: number,
  day: number,
  namesNear: (place: Position) => string[],
  since = day,
): TechDay {
  const end = midnight(day + DAY * 1.5) - 1;
  return {
    TechLocations: positionsBetween(world, user, since, end).map(toPoint),
    Stops: (user === TESS ? haltsOf(world, day, since) : []).map((halt) => ({
      Id: Math.round(day / DAY) * 100 + halt.id,
      ...toPoint(halt),
      Duration: halt.stay,
      CustomerList: namesNear(halt).map((name) => ({ name })),
    })),
  };
}
