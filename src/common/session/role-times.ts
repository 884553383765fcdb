/*
 * Spreads the one set of hours of a role over a time record for each weekday that is on. For a new
 * role it only builds the records; for an existing one it compares them with the old ones and
 * removes, updates or creates as needed, all at once. The names of days that failed are returned
 * beside the resulting times, so the caller has to look at both.
 */
import { CustomRolesAPI } from '@/common/api/roles';
import type { RoleTime } from '@/common/api/roles';
import { asSaved } from '@/common/api/resource';
import { DAYS_OF_WEEK } from '@/common/config/weekdays';
import { log } from '@/common/lib/log';
import { same } from '@/common/lib/model';
import type { CustomRole } from './custom-role';
import { daysOn, hoursOf, isOn } from './role-forms';

/** The role was saved, but on these days the old hours may still apply. */
export class HoursNotSaved extends Error {
  override name = 'HoursNotSaved';
  readonly days: readonly string[];

  constructor(days: readonly string[]) {
    super(`The role was saved, but not its hours on ${days.join(', ')}. Check them and save again.`);
    this.days = days;
  }
}

const nameOf = (day: number) => Object.keys(DAYS_OF_WEEK)[day - 1];

/** The times of a new role, which are sent together with it. */
export function newTimes(role: CustomRole, template: RoleTime, days = daysOn(role)): RoleTime[] {
  if (!days.length) return [];
  const hours = hoursOf(role);
  return days.map((day_of_week) => ({ ...template, ...hours, user_auth_id: role.id as number, day_of_week }));
}

/** Saves the times of an existing role, day by day. If a day fails, the others are still saved. */
export async function saveTimes(role: CustomRole, getTemplate: () => Promise<RoleTime>) {
  const old = role.user_auth_times;
  const hours = daysOn(role).length ? hoursOf(role) : undefined;
  // With days 1 and 2 on and old records for 2 and 3, day 1 is created here, while the loop below
  // updates day 2 if its hours differ and removes day 3.
  const missing = daysOn(role).filter((day) => !old.some(({ day_of_week }) => day_of_week === day));
  const added = missing.length ? newTimes(role, await getTemplate(), missing) : [];

  const path = { dealer_id: role.dealer_id, role_id: role.id };
  const failed: string[] = [];
  async function attempt(day: number, work: Promise<RoleTime | undefined>, otherwise?: RoleTime) {
    try {
      return await work;
    } catch (failure) {
      log.debug(failure);
      failed.push(nameOf(day));
      // What counts as the day's record after a failure: the old one if removing failed, the new
      // hours if updating failed, nothing if creating failed.
      return otherwise;
    }
  }

  async function remove({ id: data_id }: RoleTime): Promise<undefined> {
    await CustomRolesAPI.destroyTime({ ...path, data_id });
  }

  const changed = old.map((time) => {
    const day = time.day_of_week;
    if (!isOn(role, day)) return attempt(day, remove(time), time);
    const now = { ...time, ...hours };
    if (same(now, time)) return time;
    const updating = CustomRolesAPI.updateTime(now, { ...path, data_id: time.id });
    return attempt(
      day,
      asSaved(updating, async () => now),
      now,
    );
  });
  async function make(time: RoleTime): Promise<RoleTime> {
    const findMade = async () => {
      const { user_auth_times } = await CustomRolesAPI.getRole(path);
      return user_auth_times.find(({ day_of_week }) => day_of_week === time.day_of_week) ?? time;
    };
    return asSaved(CustomRolesAPI.createTime(time, path), findMade);
  }
  const made = added.map((time) => attempt(time.day_of_week, make(time)));
  // Undefined stands for a removed record or one that could not be created.
  const times = (await Promise.all([...changed, ...made])).filter((time) => time !== undefined);
  return { times, failed };
}
