/*
 * Defines the custom roles of dealer 741, decides whether a role permits something at a given
 * moment, and records which user has claimed a system. A role combines a full set of rights with
 * hours for each weekday, and `allows` checks the hours before the rights. Claims are kept apart
 * from the roles, by system. Loading the module also registers two switches, which change claims
 * and hours in a running world.
 */
import type { CustomRole } from '@/common/api/roles';
import { ROLE_KEYS, type RoleKey } from '@/common/api/role-keys';
import { refuse } from '../../core/errors';
import { makeSwitch, switches } from '../../core/switches';
import { Table, type World } from '../../core/world';
import { logins } from '../people/people';
import { OWN_ZONE, TIME_ZONES } from '../places/time-zones';
import { clockAt } from '../places/wall-clock';

/**
 * 1 is Sunday and 7 is Saturday, as `allows` counts them, so [2, 3, 4, 5, 6] means Monday to
 * Friday.
 */
const DAYS = [1, 2, 3, 4, 5, 6, 7];
/**
 * Matches whole keys: `customers_edit` fits but `customers_delete` doesn't, while anything after
 * `programming_` does.
 */
const TECHNICIANS_START_WITH =
  /^(fieldkit|tech_tools|automation_view|user_codes_reveal|(customers|systems)_(add|view|edit)|(app_users|programming|included_features|add_on_features|cellular|user_codes|schedules|profiles)_.*)$/;

type Rights = Record<RoleKey, boolean>;
/**
 * Goes through all known keys, so each right is set to true or false and none is left out.
 */
const rights = (isAllowed: (key: RoleKey) => boolean) =>
  Object.fromEntries(ROLE_KEYS.map((key) => [key, isAllowed(key)])) as Rights;

/**
 * Roles for technicians choose these rights separately. All others have them, and choose which screens open: for
 * example schedules, but not all programming.
 */
const FOR_ALL_OTHERS = /^(programming_(add|edit|delete)|(included|add_on)_features_edit)$/;

/** The rights that a new role of this kind has at first. */
export const startingRights = (kind: 1 | 3): Rights =>
  rights((key) => (kind === 1 ? TECHNICIANS_START_WITH.test(key) : key.endsWith('_view') || FOR_ALL_OTHERS.test(key)));

/**
 * Together with `DAY_END` this marks a whole day. `allows` compares with these exact strings.
 */
const DAY_START = '00:00:00';
const DAY_END = '23:59:59';

/**
 * What is left out falls back to all days, or to the start or end of the day. The same span holds
 * for each chosen day.
 */
interface Hours {
  days?: number[];
  from?: string;
  to?: string;
}

export function roles(world: World): Table<CustomRole> {
  const role = (
    id: number,
    name: string,
    allowed: Rights,
    hours: Hours = {},
    more?: Partial<CustomRole>,
  ): CustomRole => ({
    id,
    dealer_id: 741,
    name,
    description: null,
    parent_user_auth_id: 3,
    time_zone: OWN_ZONE,
    use_dst: true,
    limit_entity: false,
    user_auth_permissions: allowed,
    user_auth_times: (hours.days ?? DAYS).map((day_of_week) => ({
      id: world.serial(),
      user_auth_id: id,
      day_of_week,
      start_time: hours.from ?? DAY_START,
      end_time: hours.to ?? DAY_END,
    })),
    ...more,
  });
  const technician = { parent_user_auth_id: 1 } as const;
  const printing = ['fieldkit', 'customers_view', 'systems_view', 'programming_view', 'print_programming_view'];
  // All rights except the named ones; with no names, simply all.
  const without = (...keys: RoleKey[]) => rights((key) => !keys.includes(key));
  const soon = new Date(world.start + 15 * 60_000);
  // Fifteen minutes after the start may already be tomorrow. A start at 14:10 gives an end of
  // 14:25:00, but 23:50 would give 00:05:00, which is before the day's start, so 23:59:00 is used
  // instead.
  const isToday = soon.getDate() === new Date(world.start).getDate();
  return new Table<CustomRole>(1101, [
    role(1101, 'Check-in Crew', startingRights(1), {}, { ...technician, limit_entity: true }),
    role(
      1102,
      'Print Only',
      rights((key) => printing.includes(key)),
      { days: [2, 3, 4, 5, 6], from: '08:00:00', to: '17:00:00' },
      technician,
    ),
    role(1103, 'Office', without('fieldkit', 'reporting_analytics_view', 'user_codes_reveal')),
    role(1104, 'Ends Soon', without('enforce_ip_whitelist'), {
      to: isToday ? `${soon.toTimeString().slice(0, 5)}:00` : '23:59:00',
    }),
    role(1105, 'View Only', { ...startingRights(3), tradewell: true, fieldkit: true, programming_view: false }),
    role(1106, 'Road and Office', without()),
    // This role has the same name as a standard one. No form offers viewing and editing without adding.
    role(
      1107,
      'Operator',
      rights((key) => ['tradewell', 'customers_view', 'customers_edit'].includes(key) || FOR_ALL_OTHERS.test(key)),
      { days: [2, 3], from: '09:00:00', to: '17:00:00' },
    ),
  ]);
}

/** Whether a role allows all of this, on this day and at this hour of the clock in its time zone. */
export function allows(role: CustomRole, keys: readonly RoleKey[], now: number): boolean {
  const place = TIME_ZONES[role.time_zone ?? OWN_ZONE] ?? 'Etc/UTC';
  // The clock of the role's zone is carried in the UTC fields of this date. Read it only with UTC
  // methods; local ones would shift it again.
  const moment = new Date(clockAt(place, now, role.use_dst));
  const clock = moment.toISOString().slice(11, 19);
  const today = role.user_auth_times.find(({ day_of_week }) => day_of_week === moment.getUTCDay() + 1);
  // A weekday without an entry is closed entirely.
  if (!today) return false;
  const isWholeDay = today.start_time === DAY_START && today.end_time === DAY_END;
  // Times of the form HH:MM:SS sort correctly as text. Both ends are excluded: with 08:00:00 to
  // 17:00:00, access runs from 08:00:01 to 16:59:59. Whole days skip this test, or their first and
  // last second would be refused.
  if (!isWholeDay && (clock <= today.start_time || clock >= today.end_time)) return false;
  // An empty list of keys passes, so it asks about the hours alone.
  return keys.every((key) => role.user_auth_permissions[key]);
}

export interface Claim {
  readonly user_id: number;
  readonly until: number;
}

const CLAIM_HOURS = 8;

/** Who has claimed a system, by the system's id. Some roles must do so before they can open it. */
export const claims = (world: World) =>
  new Map<number, Claim>([[5013, { user_id: 41005, until: world.start + CLAIM_HOURS * 3_600_000 }]]);

/**
 * Replaces an earlier claim on the system, even one of another user that is still running. The
 * eight hours count from the world's clock.
 */
export function claim(world: World, system: number, user_id: number): void {
  world.of(claims).set(system, { user_id, until: world.clock.now() + CLAIM_HOURS * 3_600_000 });
}

switches.claim = makeSwitch(
  'Claims a system for a technician.',
  { id: 'number', email: 'text' },
  (world, { id, email }) => {
    const login = world.of(logins).find((one) => one.email === email);
    if (!login || !id) throw refuse(404, 'There is no such system or technician.');
    claim(world, id, login.id);
  },
);

switches.role = makeSwitch(
  'Sets the time at which the hours of a custom role end each day, like 17:00.',
  { id: 'number', end: 'text' },
  (world, { id, end = '' }) => {
    const role = world.of(roles).get(id);
    if (!role) throw refuse(404, 'There is no such role.');
    // A missing end becomes an empty text and fails here too, as do 9:00 and 24:00.
    if (!/^([01]\d|2[0-3]):[0-5]\d$/.test(end)) throw refuse(422, { end: ['is no time like 17:00'] });
    // Changes the stored role in place, for all its days. The seconds are added because `allows`
    // compares text of that length.
    for (const time of role.user_auth_times) time.end_time = `${end}:00`;
  },
);
