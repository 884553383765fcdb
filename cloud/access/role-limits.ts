import { ROLE_KEYS, type RoleKey } from '@/common/api/role-keys';
import type { CustomRole } from '@/common/api/roles';
import { refuse } from '../core/errors';
import type { World } from '../core/world';
import { roles } from '../world/dealers/roles';
import { type Login, logins } from '../world/people/people';
import type { Caller } from './caller';

// Somebody with a custom role who manages personnel could get around its limits: with a second login, or with that of
// an administrator without limits. This prevents it. The rights of other roles are fixed, so their logins can be
// created freely.

/** Whether a role allows no more than another one: in rights, hours and network addresses. */
function isWithin(role: CustomRole, other: CustomRole): boolean {
  const [allowed, most] = [role.user_auth_permissions, other.user_auth_permissions];
  const isAllowed = (key: RoleKey) =>
    key === 'enforce_ip_whitelist' ? allowed[key] || !most[key] : most[key] || !allowed[key];
  const areHoursAllowed = role.user_auth_times.every((hours) =>
    other.user_auth_times.some(
      ({ day_of_week, start_time, end_time }) =>
        day_of_week === hours.day_of_week && start_time <= hours.start_time && end_time >= hours.end_time,
    ),
  );
  return ROLE_KEYS.every(isAllowed) && areHoursAllowed && (role.limit_entity || !other.limit_entity);
}

const limitsOf = (world: World, { login }: Caller) => world.of(roles).get(login.user_auth_id);

/** Whether this login would allow more than the caller's own custom role. */
export function allowsMoreThanCaller(world: World, caller: Caller, login: Omit<Login, 'id'>): boolean {
  const limits = limitsOf(world, caller);
  const isOwn = login.person_id === caller.login.person_id;
  if (!limits || login.accessible_type !== 'Dealer' || (login.role !== 'admin' && !isOwn)) return false;
  const role = world.of(roles).get(login.user_auth_id);
  return !role || !isWithin(role, limits);
}

export const OWN_LIMITS = 'Somebody else must change what you may do.';
const TOO_MUCH = { role: ['must be a custom role that allows no more than yours'] };

/** Refuses to save a login that would allow more than the caller's own custom role. */
export function mustStayWithin(world: World, caller: Caller, login: Omit<Login, 'id'>): void {
  if (!allowsMoreThanCaller(world, caller, login)) return;
  throw login.person_id === caller.login.person_id ? refuse(403, OWN_LIMITS) : refuse(422, TOO_MUCH);
}

/** Refuses a change of a custom role that would give administrators more rights than the caller has. */
export function mustNotWiden(world: World, caller: Caller, before: CustomRole, after: CustomRole): void {
  const limits = limitsOf(world, caller);
  if (!limits || isWithin(after, limits) || isWithin(after, before)) return;
  if (world.of(logins).find(({ role, user_auth_id }) => role === 'admin' && user_auth_id === before.id))
    throw refuse(422, TOO_MUCH);
}
