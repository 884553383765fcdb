/*
 * Manages a dealer's custom roles, which limit what staff may do and at which hours, and the
 * claims technicians make on systems. Requests pass through small lookups that answer 404 for
 * anything outside the dealer in the path, then through a check of rights, then through readRole
 * or readTime, which build checked values without touching what is stored. Edits to a role's
 * fields, and hours added or replaced, are written by change, which first compares the role before
 * and after. Logins point to their role by user_auth_id, and null means none.
 */
import { HOUR } from '@/common/lib/time-spans';
import type { CustomRole, RoleTime } from '@/common/api/roles';
import { notFound, refuse } from '../core/errors';
import { atMost, between, check, listOf, matches, oneOf, required, applyFields } from '../core/records';
import { mustNotWiden, mustStayWithin, OWN_LIMITS } from '../access/role-limits';
import { bodyOf, type Call, routeGroup } from '../access/service';
import type { World } from '../core/world';
import { logins } from '../world/people/people';
import { OWN_ZONE, TIME_ZONES } from '../world/places/time-zones';
import { clockAt } from '../world/places/wall-clock';
import { toUser } from '../world/people/permissions';
import { claim, claims, roles, startingRights } from '../world/dealers/roles';

const service = routeGroup();
const ROLES = '/api/v1/dealers/:dealer/roles';

const dealerOf = (call: Call) => call.var.caller.dealer(call.req.param('dealer'));

/**
 * A role of another dealer is answered like one that doesn't exist.
 */
function roleOf(call: Call): CustomRole {
  const role = call.var.world.of(roles).get(call.req.param('role'));
  if (!role || role.dealer_id !== dealerOf(call).id) throw notFound();
  return role;
}

/** The role in the address, if the caller may edit it. Nobody may edit their own role. */
function roleToEdit(call: Call): CustomRole {
  const role = roleOf(call);
  const { login } = call.var.caller.must('canEditPersonnel');
  if (login.user_auth_id === role.id) throw refuse(403, OWN_LIMITS);
  return role;
}

/**
 * The comparison gets the role as it would become and runs before the write, so a refusal leaves
 * the role as it was.
 */
function change(call: Call, role: CustomRole, changes: Partial<CustomRole>): CustomRole {
  mustNotWiden(call.var.world, call.var.caller, role, { ...role, ...changes });
  return Object.assign(role, changes);
}

/** A login of the dealer's personnel. */
function holderOf(call: Call, id: unknown) {
  const login = call.var.world.of(logins).get(id);
  // An unknown id gives undefined here, which is not Dealer either, so it ends in the same 404 as
  // a customer's login or another dealer's.
  if (login?.accessible_type !== 'Dealer' || login.accessible_id !== dealerOf(call).id) throw notFound();
  return login;
}

/**
 * Covers the whole of one day. The id is null only in the template for clients, and the cast hides
 * that from the type.
 */
const newTime = (user_auth_id: number | null = null) => ({
  user_auth_id: user_auth_id as number,
  day_of_week: 1,
  start_time: '00:00:00',
  end_time: '23:59:59',
});

/**
 * Two digits everywhere let readTime compare times as plain text: "06:00:00" sorts before
 * "22:00:00". Were "9:00:00" allowed, it would sort after "17:00:00".
 */
const isClock = matches(/^([01]\d|2[0-3]):[0-5]\d:[0-5]\d$/, 'is no time like 17:00:00');

/**
 * An id that is missing or 0 is replaced by a new serial number. The role's id comes from the
 * caller, as the body can't set it.
 */
function readTime(world: World, role: number, sent: unknown, id?: number): RoleTime {
  const time = applyFields({ id: id || world.serial(), ...newTime(role) }, sent, ['user_auth_id']);
  check(time, {
    day_of_week: [required, between(1, 7)],
    start_time: [required, isClock],
    end_time: [required, isClock],
  });
  // Hours that end before they begin would never apply.
  if (time.end_time <= time.start_time) throw refuse(422, { end_time: ['must be later than the start'] });
  return time;
}

/**
 * The kind is kept as the parent role and also picks the starting rights.
 */
const newRole = (dealer_id: number, kind: 1 | 3): Omit<CustomRole, 'id'> => ({
  dealer_id,
  name: '',
  description: null,
  parent_user_auth_id: kind,
  time_zone: OWN_ZONE,
  use_dst: true,
  limit_entity: false,
  user_auth_permissions: startingRights(kind),
  user_auth_times: [],
});

/** Returns the role with the sent fields and hours. */
function readRole(world: World, old: CustomRole, sent: Partial<CustomRole>): CustomRole {
  // The dealer can't be changed, and rights and hours are left out because they are merged
  // separately below.
  const role = applyFields({ ...old }, sent, ['dealer_id', 'user_auth_permissions', 'user_auth_times']);
  check(role, { name: [required, atMost(255)], parent_user_auth_id: [oneOf(1, 3)] });
  // Rights are layered: the starting rights fill gaps, the old role's come over them and the sent
  // ones last. So a right that the body leaves out keeps its old value.
  role.user_auth_permissions = applyFields(
    { ...startingRights(3), ...old.user_auth_permissions },
    sent.user_auth_permissions,
  );
  // Sent hours replace the whole list, while a body without them keeps the old one. An entry that
  // comes with its id keeps it, so clients can still refer to it.
  if (sent.user_auth_times)
    role.user_auth_times = listOf(sent.user_auth_times).map((time) => readTime(world, role.id, time, time.id));
  return role;
}

/** Everybody who is signed in may read the time zones. Clients without a dealer name dealer 1. */
service.get(`${ROLES}/timezones`, (call) => {
  const { world, caller } = call.var;
  // Only for dealer 1 is the check skipped that the caller can reach the dealer.
  if (Number(call.req.param('dealer')) !== 1) caller.dealer(call.req.param('dealer'));
  const now = world.clock.now();
  const zones = Object.entries(TIME_ZONES);
  // The place's clock minus the real time, in hours: a clock that reads five hours behind gives
  // -5. It is worked out for the present moment, so it changes with daylight saving.
  return call.json(zones.map(([name, place]) => ({ name, current_utc_offset: (clockAt(place, now) - now) / HOUR })));
});
service.get(`${ROLES}/times/new`, (call) => {
  dealerOf(call);
  return call.json(newTime());
});
// Whatever is not "1" is taken as kind 3.
service.get(`${ROLES}/new/:kind`, (call) =>
  call.json(newRole(dealerOf(call).id, call.req.param('kind') === '1' ? 1 : 3)),
);

service.get(`${ROLES}/users/:user`, (call) => {
  // A login without a role is a 404 too, not an empty answer.
  const role = call.var.world.of(roles).get(holderOf(call, call.req.param('user')).user_auth_id);
  if (!role) throw notFound();
  return call.json(role);
});
service.get(`${ROLES}/users/:user/panels/claims`, (call) => {
  const { world } = call.var;
  const { id } = holderOf(call, call.req.param('user'));
  // Claims that have run out may still be in the store, so the time has to be checked at every
  // reading.
  const own = [...world.of(claims)].filter(([, { user_id, until }]) => user_id === id && until > world.clock.now());
  return call.json(own.map(([panel_id]) => ({ panel_id })));
});
service.put(`${ROLES}/customers/:customer/panels/:system/claim`, (call) => {
  const { world, caller } = call.var;
  const system = caller.must('canViewSystems').claimableSystem(call.req.param('system'));
  // The customer in the path must own the system; otherwise the address is treated as wrong.
  if (system.customer_id !== Number(call.req.param('customer'))) throw notFound();
  const old = world.of(claims).get(system.id);
  // Only somebody else's running claim stands in the way. Claiming again oneself is allowed, and a
  // claim is over at the very moment it ends.
  if (old && old.user_id !== caller.login.id && old.until > world.clock.now())
    throw refuse(410, 'Another technician has claimed this system.');
  claim(world, system.id, caller.login.id);
  return call.json({});
});

service.get(ROLES, (call) => {
  const { id } = dealerOf(call);
  return call.json(call.var.world.of(roles).filter(({ dealer_id }) => dealer_id === id));
});
service.post(ROLES, async (call) => {
  const { world, caller } = call.var;
  const { id } = dealerOf(call);
  caller.must('canEditPersonnel');
  const sent = await bodyOf<CustomRole>(call);
  // The role has no id yet, so 0 stands in while it is read and is dropped before storing.
  const { id: _, ...role } = readRole(world, { id: 0, ...newRole(id, sent.parent_user_auth_id === 1 ? 1 : 3) }, sent);
  const stored = world.of(roles).add(role);
  // The hours were read with role id 0, so they get the real one now that the store has given it.
  for (const time of stored.user_auth_times) time.user_auth_id = stored.id;
  return call.json(stored, 201);
});
// The path timezones would fit this pattern as well, so that route is registered further up.
service.get(`${ROLES}/:role`, (call) => call.json(roleOf(call)));
service.put(`${ROLES}/:role`, async (call) => {
  const role = roleToEdit(call);
  return call.json(change(call, role, readRole(call.var.world, role, await bodyOf<CustomRole>(call))));
});
/** A role that somebody has can't be deleted, else its limits would no longer apply to them. */
service.delete(`${ROLES}/:role`, (call) => {
  const { id } = roleOf(call);
  call.var.caller.must('canDeletePersonnel');
  // This also covers the caller's own role, since the caller is then one of its holders.
  if (call.var.world.of(logins).find(({ user_auth_id }) => user_auth_id === id))
    throw refuse(422, { role: ['is still held by somebody'] });
  call.var.world.of(roles).delete(id);
  return call.json({});
});

service.get(`${ROLES}/:role/list/users`, (call) => {
  const { id } = roleOf(call);
  const { world, caller } = call.var;
  caller.must('canViewPersonnel');
  const holders = world.of(logins).filter(({ user_auth_id }) => user_auth_id === id);
  return call.json(holders.map((login) => ({ user: toUser(world, login) })));
});
service.put(`${ROLES}/:role/:action{add|remove}/users`, async (call) => {
  const { id, parent_user_auth_id } = roleOf(call);
  const { world, caller } = call.var;
  caller.must('canEditPersonnel');
  const sent = await bodyOf<{ user: { id: number } }[]>(call);
  if (!Array.isArray(sent)) throw refuse(400, 'A list was expected.');
  // Everybody in the list is looked up before any login changes, so one unknown user stops the
  // whole request.
  const holders = sent.map((one) => holderOf(call, one?.user?.id));
  // Nobody may leave their own role, as its limits would no longer apply.
  if (holders.includes(caller.login)) throw refuse(403, OWN_LIMITS);
  const isAdded = call.req.param('action') === 'add';
  // When removing, users who don't hold this role are passed over, or they would lose a different
  // one.
  const changed = isAdded ? holders : holders.filter(({ user_auth_id }) => user_auth_id === id);
  const user_auth_id = isAdded ? id : null;
  // A role of this kind makes its users administrators.
  const next = isAdded && parent_user_auth_id === 3 ? { user_auth_id, role: 'admin' } : { user_auth_id };
  // Two loops, because all logins must pass before the first is changed; with a single loop a
  // refusal could leave half the list changed. The administrator role in next serves only this
  // check, as the second loop writes nothing but the role id.
  for (const login of changed) mustStayWithin(world, caller, { ...login, ...next });
  for (const login of changed) login.user_auth_id = user_auth_id;
  return call.json({});
});

service.post(`${ROLES}/:role/times`, async (call) => {
  const role = roleToEdit(call);
  const time = readTime(call.var.world, role.id, await bodyOf(call));
  // Passes a new list instead of pushing to the old one, which would change the role before the
  // comparison in change.
  change(call, role, { user_auth_times: [...role.user_auth_times, time] });
  return call.json(time, 201);
});
function timeOf(call: Call) {
  const role = roleToEdit(call);
  // The path gives text and the ids are numbers, hence the conversion. Text that is no number
  // becomes NaN, which equals no id and leads to the 404.
  const time = role.user_auth_times.find(({ id }) => id === Number(call.req.param('time')));
  if (!time) throw notFound();
  return { role, time };
}
service.put(`${ROLES}/:role/times/:time`, async (call) => {
  const { role, time } = timeOf(call);
  // Hands over the old id, so the changed hours stay reachable under the same address.
  const next = readTime(call.var.world, role.id, await bodyOf(call), time.id);
  // Replaces the entry where it stands, which keeps the order of the others.
  change(call, role, { user_auth_times: role.user_auth_times.map((one) => (one === time ? next : one)) });
  return call.json(next);
});
service.delete(`${ROLES}/:role/times/:time`, (call) => {
  const { role, time } = timeOf(call);
  role.user_auth_times.splice(role.user_auth_times.indexOf(time), 1);
  return call.json({});
});

export default service;
