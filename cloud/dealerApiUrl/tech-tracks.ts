/*
 * Tells where technicians are or were: their current positions, the one nearest to a system, and
 * one technician's day. The first two start from lastSeen but ask for different rights and send
 * different things. The two day routes each turn their own form of date into times and then share
 * answerDay.
 */
import type { LiveTech } from '@/common/api/field-work';
import { milesBetween } from '../world/places/distance';
import { notFound, refuse } from '../core/errors';
import { type Call, routeGroup } from '../access/service';
import { customers } from '../world/people/customers';
import { systemsNear } from '../world/systems/dealer-systems';
import { logins } from '../world/people/people';
import { toUser } from '../world/people/permissions';
import type { Position } from '../world/places/places';
import { lastSeen, techDay } from '../world/field-work/tech-days';

const service = routeGroup();
const PATH = '/api/v1/TechLocations';
/** In miles. */
const AT_THE_DOOR = 0.25;

const dealerOf = (call: Call) => call.var.caller.dealer(call.req.param('dealer')).id;

/** The current positions of technicians. Their colleagues may not see these. */
service.get(`${PATH}/Live/Dealer/:dealer`, (call) => {
  const { world, caller } = call.var;
  const dealer = dealerOf(call);
  caller.must('canViewTechLocator', dealer);
  return call.json(
    lastSeen(world, dealer).map(({ login, point }): LiveTech => ({
      TechLocation: { UserId: login.id, ...point },
      UserImageUrl: login.user_image_url,
    })),
  );
});

/**
 * The technician seen today who is nearest to a system. Everybody who may send one can ask. If there is none, the
 * record is empty.
 */
service.get(`${PATH}/NearestTech/Dealer/:dealer/Panel/:panel`, (call) => {
  const { world, caller } = call.var;
  const { position } = caller.claimableSystem(call.req.param('panel')).known;
  caller.mustAny('canViewSystems', 'canViewServiceRequests');
  // setHours returns the time in milliseconds, here that of the last local midnight.
  const today = new Date(world.clock.now()).setHours(0, 0, 0, 0);
  // A system without a position leaves nobody after the filter, so the sort never compares with a
  // missing place. The shortest distance comes first, and an empty list leaves nearest undefined.
  const [nearest] = lastSeen(world, dealerOf(call))
    .filter(({ at }) => position && at >= today)
    .toSorted((one, other) => milesBetween(one, position!) - milesBetween(other, position!));
  // The answer is built from the login and not from the position that decided the choice.
  return call.json(nearest ? toUser(world, nearest.login) : {});
});

function answerDay(call: Call, day: number, since?: number) {
  const { world, caller } = call.var;
  const dealer = dealerOf(call);
  const login = world.of(logins).get(call.req.param('user'));
  // An unknown user gives undefined, which is not 'Dealer' either, so a missing person and one of
  // another dealer both end in 404, before the right is tested.
  if (login?.accessible_type !== 'Dealer' || login.accessible_id !== dealer) throw notFound();
  caller.must('canViewTechLocator', dealer);
  // A customer with two systems within a quarter of a mile is named once, because the Set drops
  // the repeated id. The lookup relies on each of these systems having a customer that exists.
  const namesNear = (place: Position) => {
    const near = systemsNear(world, dealer, place, AT_THE_DOOR).map(({ system }) => system.customer_id);
    return [...new Set(near)].map((id) => world.of(customers).get(id)!.name);
  };
  return call.json(techDay(world, login.id, day, namesNear, since));
}

const COMPACT = /^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)Z$/;

/** Today's positions of a technician. `Date` is the time after which they are wanted, or 0. */
service.get(`${PATH}/Dealer/:dealer/User/:user`, (call) => {
  const since = call.req.query('Date') ?? '0';
  // Turns 20260512T150000Z into 2026-05-12T15:00:00Z, which Date.parse can read. The value '0'
  // does not match, and its result is not used below.
  const moment = Date.parse(since.replace(COMPACT, '$1-$2-$3T$4:$5:$6Z'));
  if (since !== '0' && !COMPACT.test(since)) throw refuse(422, { Date: ['is no moment'] });
  const today = new Date(call.var.world.clock.now()).setHours(0, 0, 0, 0);
  // The extra millisecond puts the start after the moment asked for, while '0' starts at midnight
  // itself.
  return answerDay(call, today, since === '0' ? today : moment + 1);
});
service.get(`${PATH}/Date/:date/Dealer/:dealer/User/:user`, (call) => {
  // The order is month, day, year, as in 5-12-2026. Without a match the empty array leaves year
  // undefined.
  const [, month, day, year] = /^(\d\d?)-(\d\d?)-(\d{4})$/.exec(call.req.param('date')) ?? [];
  if (!year) throw refuse(422, { date: ['is no day'] });
  // Months count from 0, so 5 becomes 4 for May. The result is local midnight, like today in the
  // route above.
  return answerDay(call, new Date(Number(year), Number(month) - 1, Number(day)).getTime());
});

export default service;
