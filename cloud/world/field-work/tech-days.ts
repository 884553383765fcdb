import type { TechDay, TechPoint } from '@/common/api/field-work';
import type { World } from '../../core/world';
import { logins } from '../people/people';
import type { Position } from '../places/places';
import { techLocations } from './tracks';

const MINUTE = 60_000;
const DAY = 1440 * MINUTE;
const [TESS, MILO, PIA] = [41003, 41004, 41005];

/** A moment, and where somebody was then. */
interface Seen extends Position {
  readonly at: number;
}

const midnight = (moment: number) => new Date(moment).setHours(0, 0, 0, 0);
const clockText = (at: number) =>
  new Date(at - new Date(at).getTimezoneOffset() * MINUTE).toISOString().slice(0, 'yyyy-mm-ddThh:mm:ss'.length);
const toPoint = ({ at, latitude, longitude }: Seen): TechPoint => ({
  Latitude: latitude,
  Longitude: longitude,
  DeviceLocalTime: clockText(at),
});

const OFFICE: Position = { latitude: 45.5142, longitude: -122.6826 };
const ONEIL: Position = { latitude: 45.5161, longitude: -122.6842 };
/** Minutes of the day at which Tess arrives, and how long she stays: near nobody, near one customer, near two. */
const VISITS: readonly (readonly [place: Position, arrival: number, stay: number])[] = [
  [OFFICE, 480, 0],
  [{ latitude: 45.39, longitude: -122.2 }, 540, 25],
  [ONEIL, 630, 45],
  [{ latitude: 44.9474, longitude: -123.0271 }, 750, 60],
  [OFFICE, 890, 0],
];

/** A point every other minute on the straight way from visit to visit. */
function pastDay(begin: number): Seen[] {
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
/** Today's stops, in turn. The second is near nobody. */
const HALTS: readonly Position[] = [ONEIL, { latitude: 45.535, longitude: -122.645 }];
const haltOf = (round: number) => HALTS[((round % HALTS.length) + HALTS.length) % HALTS.length];
/** The end of each stay is a minute after the start of the world, so that somebody who watches sees it. */
const firstRound = (world: World) => world.start + MINUTE - STAY;

/** From stop to stop round Portland, half an hour a time. */
function whereNow(world: World, at: number): Seen {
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

/** Today she has been on the road for two hours, or since midnight. */
const setOff = (world: World) => Math.max(midnight(world.start), world.start - 120 * MINUTE);

function wayToday(world: World, from: number, to: number): Seen[] {
  const first = Math.ceil(Math.max(from, setOff(world)) / STEP) * STEP;
  return Array.from({ length: Math.max(0, Math.floor((to - first) / STEP) + 1) }, (_, step) =>
    whereNow(world, first + step * STEP),
  );
}

interface Halt extends Seen {
  readonly id: number;
  readonly stay: number;
}

/** The stops of today that she has left since a moment: before, nobody knows that they are one. */
function haltsToday(world: World, day: number, since: number): Halt[] {
  const [first, now] = [firstRound(world), world.clock.now()];
  const begin = Math.ceil((Math.max(day, setOff(world)) - first) / ROUND);
  const end = Math.floor((Math.min(now, day + DAY) - STAY - first) / ROUND);
  return Array.from({ length: Math.max(0, end - begin + 1) }, (_, place) => {
    const round = begin + place;
    return { id: round - begin, at: first + round * ROUND, stay: STAY, ...haltOf(round) };
  }).filter(({ at, stay }) => at + stay >= since);
}

/** Where a technician was seen between two moments: what the demo world says, and what the phone has reported. */
function seenBetween(world: World, user: number, from: number, to: number): Seen[] {
  const today = midnight(world.start);
  const seen: Seen[] = [];
  if (user === TESS) {
    for (let back = 7; back > 0; back--) seen.push(...pastDay(midnight(today - back * DAY + DAY / 2)));
    // Weeks after the start they are too many to be handed over at once.
    for (const one of wayToday(world, from, Math.min(to, world.clock.now()))) seen.push(one);
  }
  if (user === PIA) seen.push({ at: today + 480 * MINUTE, latitude: 45.5231, longitude: -122.6765 });
  if (user === MILO) {
    const monthAgo = new Date(world.start);
    monthAgo.setMonth(monthAgo.getMonth() - 1);
    seen.push({ at: monthAgo.getTime(), latitude: 45.5587, longitude: -122.6512 });
  }
  for (const { UserId, Latitude, Longitude, DeviceLocalTime } of world.of(techLocations))
    if (UserId === user) seen.push({ at: Date.parse(DeviceLocalTime), latitude: Latitude, longitude: Longitude });
  return seen.filter(({ at }) => at >= from && at <= to).toSorted((one, other) => one.at - other.at);
}

/** The newest position of each of the dealer's technicians who were ever seen. */
export const lastSeen = (world: World, dealerId: number) =>
  world
    .of(logins)
    .filter(({ accessible_type, accessible_id }) => accessible_type === 'Dealer' && accessible_id === dealerId)
    .flatMap((login) => {
      const last = seenBetween(world, login.id, 0, Infinity).at(-1);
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

/** A day's way, from some moment of it on. */
export function techDay(
  world: World,
  user: number,
  day: number,
  namesNear: (place: Position) => string[],
  since = day,
): TechDay {
  const end = midnight(day + DAY * 1.5) - 1;
  return {
    TechLocations: seenBetween(world, user, since, end).map(toPoint),
    Stops: (user === TESS ? haltsOf(world, day, since) : []).map((halt) => ({
      Id: Math.round(day / DAY) * 100 + halt.id,
      ...toPoint(halt),
      Duration: halt.stay,
      CustomerList: namesNear(halt).map((name) => ({ name })),
    })),
  };
}
