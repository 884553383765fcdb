import type { RoleTime, CustomRole as StoredRole } from '@/common/api/roles';
import { copy } from '@/common/lib/model';
import { type CustomRole, WEEKDAY_SWITCHES, type WeekdaySwitch } from './custom-role';
import { toLevels, withLevels } from './role-levels';

export const TECHNICIAN = 1;
export const DAY_START_TIME = '00:00:00';
export const DAY_END_TIME = '23:59:59';

type Hours = Pick<RoleTime, 'start_time' | 'end_time'>;

/** Stored as if it were UTC, so the time is the same in every time zone. */
export const toScreenTime = (clock: string): string => `2000-01-01T${clock}.000Z`;
export const WHOLE_DAY: Hours = { start_time: toScreenTime(DAY_START_TIME), end_time: toScreenTime(DAY_END_TIME) };
const toClock = (time: string) => new Date(time).toISOString().slice(11, 19);

export const isOn = (role: CustomRole, day: number): boolean => role[WEEKDAY_SWITCHES[day - 1]];
export const daysOn = (role: CustomRole): number[] => [1, 2, 3, 4, 5, 6, 7].filter((day) => isOn(role, day));

/** The hours for all days of the role. */
export const hoursOf = ({ all_day, start_time, end_time }: CustomRole): Hours =>
  all_day
    ? { start_time: DAY_START_TIME, end_time: DAY_END_TIME }
    : { start_time: toClock(start_time), end_time: toClock(end_time) };

/** Converts the cloud's role into the form for screens. Without an id it is the template for a new role. */
export function toScreen(stored: Omit<StoredRole, 'id'> & { id?: number }): CustomRole {
  const times = stored.user_auth_times ?? [];
  const hours = times[0]?.start_time && times[0].end_time ? times[0] : undefined;
  const switches = WEEKDAY_SWITCHES.map((name, index) => [
    name,
    hours !== undefined && times.some(({ day_of_week }) => day_of_week === index + 1),
  ]);
  return {
    ...stored,
    ...(Object.fromEntries(switches) as Record<WeekdaySwitch, boolean>),
    all_day: hours?.start_time === DAY_START_TIME && hours.end_time === DAY_END_TIME,
    start_time: hours ? toScreenTime(hours.start_time) : '',
    end_time: hours ? toScreenTime(hours.end_time) : '',
    user_auth_times: times,
    user_auth_permissions: stored.user_auth_permissions ?? {},
    GUIPermissions: stored.user_auth_permissions && toLevels(stored.user_auth_permissions),
  };
}

const ON_SCREEN_ONLY = ['all_day', 'start_time', 'end_time', 'GUIPermissions', 'isNew', ...WEEKDAY_SWITCHES];

/** Converts a role into the cloud's form, with these times. */
export function toStored(role: CustomRole, user_auth_times: RoleTime[]): StoredRole {
  const { programming, ...levels } = role.GUIPermissions ?? {};
  // Only roles for technicians have the list for programming. Others have a switch for it.
  const chosen = role.parent_user_auth_id === TECHNICIAN ? { ...levels, programming } : levels;
  const kept = Object.entries(copy(role)).filter(([name]) => !ON_SCREEN_ONLY.includes(name));
  return {
    ...(Object.fromEntries(kept) as unknown as StoredRole),
    user_auth_permissions: withLevels(role.user_auth_permissions, chosen),
    user_auth_times,
  };
}
