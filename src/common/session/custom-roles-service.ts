/*
 * Reads and changes the custom roles of a dealer and says which users hold them. Roles pass
 * through `toScreen` on the way in and `toStored` on the way out, because the cloud keeps hours
 * for each day and the screens show one pair. The service caches the list of one dealer at a time;
 * creating, updating or deleting a role marks it as outdated, and the next `getRoles` reads it
 * again. The days of a role are saved by calls of their own, before the role itself, so an update
 * can succeed in part.
 */
import { CustomRolesAPI } from '@/common/api/roles';
import { hasStatus } from '@/common/api/http';
import { asSaved } from '@/common/api/resource';
import type { RoleTime, TimeZone } from '@/common/api/roles';
import type { UserRecord } from '@/common/api/people';
import { copy, sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import type { CustomRole } from './custom-role';
import { DAY_END_TIME, DAY_START_TIME, toScreen, toScreenTime, toStored } from './role-forms';
import { CUSTOM_CHOICES, TECHNICIAN_CHOICES } from './role-levels';
import { HoursNotSaved, newTimes, saveTimes } from './role-times';

/**
 * Ids come as numbers or as strings, so compare them with `sameId`: 741 and "741" are the same
 * dealer.
 */
type Id = number | string;
type Holder = Pick<UserRecord, 'id'>;

/** The custom roles of a dealer. Records from its caches are shared: copy them before changing them. */
class CustomRoles {
  readonly DAY_START_TIME = DAY_START_TIME;
  readonly DAY_END_TIME = DAY_END_TIME;
  readonly dropDownOptionsFieldkit = TECHNICIAN_CHOICES;
  readonly dropDownOptionsCustom = CUSTOM_CHOICES;

  /**
   * May be outdated: after a change the old list stays here until the next one has arrived.
   * `roleCacheUpToDate` tells whether it still counts.
   */
  cachedRoles: CustomRole[] = [];
  roleCacheUpToDate = false;
  /** The dealer to whom the cached roles belong. */
  private cachedDealer?: Id;
  /**
   * Just the last template that was read, for one dealer and one kind of role.
   */
  newRoleTemplate?: CustomRole;
  roleTimeTemplate?: RoleTime;
  cachedTimeZones: TimeZone[] = [];
  /** The state of the personnel screens, to return to from the role editor. */
  breadcrumb?: { personnel: unknown; selectedRoleId?: Id };

  signedOut(): void {
    this.cachedRoles = [];
    this.roleCacheUpToDate = false;
    // Also keeps out a list that is still on its way: when it arrives, its dealer is no longer the
    // one asked for.
    this.cachedDealer = undefined;
    this.newRoleTemplate = undefined;
    this.breadcrumb = undefined;
  }

  /**
   * Decides whether it is worth asking for a user's role at all. An admin with `user_auth_id` 7
   * may have one, an admin without the id may not, and a technician may in either case.
   */
  mayHaveCustomRole(user?: Partial<UserRecord> | null): boolean {
    if (user?.accessible_type?.toLowerCase() !== 'dealer' || !user.role) return false;
    return user.role.toLowerCase() === 'technician' || Boolean(user.user_auth_id);
  }

  getGUIDateString(time: string): string {
    return toScreenTime(time);
  }

  async getRoles(dealer_id: Id): Promise<CustomRole[]> {
    if (!sameId(dealer_id, this.cachedDealer)) {
      // Set before the call, so that an earlier call for another dealer can see on its return that
      // it has been overtaken.
      this.cachedDealer = dealer_id;
      this.cachedRoles = [];
      this.roleCacheUpToDate = false;
    }
    if (this.roleCacheUpToDate) return this.cachedRoles;
    const roles = (await CustomRolesAPI.getRoles({ dealer_id })).map(toScreen);
    // Compared again after the wait. Suppose 741 is asked for, then 381, and 741 answers last: its
    // roles go to its caller, but the cache stays with 381.
    const isStillAsked = sameId(dealer_id, this.cachedDealer);
    if (isStillAsked) {
      this.cachedRoles = roles;
      this.roleCacheUpToDate = true;
    }
    return roles;
  }

  refreshRoles(dealer_id: Id): Promise<CustomRole[]> {
    // The old list remains in `cachedRoles` while the new one is read, so a screen that shows it
    // doesn't become empty.
    this.roleCacheUpToDate = false;
    return this.getRoles(dealer_id);
  }

  /** `auth_id` is the kind of role: 1 for technicians, 3 for any other. */
  async getNewRoleTemplate(dealer_id: Id, auth_id: 1 | 3): Promise<CustomRole> {
    const old = this.newRoleTemplate;
    // The template is reused if it belongs to this dealer, and this dealer is also the one whose
    // roles are cached. Otherwise it is read anew.
    const isKnown = sameId(dealer_id, this.cachedDealer) && sameId(dealer_id, old?.dealer_id);
    if (old && isKnown && old.parent_user_auth_id === auth_id) return old;
    const template = await CustomRolesAPI.new({ dealer_id, auth_id });
    // The kept object itself is returned, so a caller must copy it before filling it in, or the
    // next new role begins with those values.
    return (this.newRoleTemplate = { ...toScreen({ ...template, name: 'New Role', description: '' }), isNew: true });
  }

  async getRole(dealer_id: Id, role_id: Id): Promise<CustomRole> {
    // False if the list is outdated, undefined if the role isn't in it. Both lead to a call, whose
    // result is not added to the cache.
    const known = this.roleCacheUpToDate && this.cachedRoles.find(({ id }) => sameId(id, role_id));
    return known || toScreen(await CustomRolesAPI.getRole({ dealer_id, role_id }));
  }

  async createRole(role: CustomRole): Promise<CustomRole> {
    const { dealer_id } = role;
    // Makes one record for each chosen day from the template. Monday and Friday from 08:00 to
    // 17:00 give `day_of_week` 2 and 6, both with "08:00:00" and "17:00:00".
    const times = newTimes(role, await this.getNewRoleTime(dealer_id));
    const created = await CustomRolesAPI.create(toStored(role, times), { dealer_id });
    this.roleCacheUpToDate = false;
    return toScreen(created);
  }

  /** Rejects with `HoursNotSaved` if some days could not be changed. Call `getRole` then to see what was saved. */
  async updateRole(role: CustomRole): Promise<CustomRole> {
    const { dealer_id, id: role_id } = role;
    const at = { dealer_id, role_id };
    try {
      // Changes the days in the cloud and returns the times to store with the role, along with the
      // days that failed. The template is passed as a function, as it need not be read when no day
      // is added.
      const { times, failed } = await saveTimes(role, () => this.getNewRoleTime(dealer_id));
      const updating = CustomRolesAPI.update(toStored(role, times), at);
      const updated = await asSaved(updating, () => CustomRolesAPI.getRole(at));
      // Thrown only now, so that a day that failed doesn't keep the name and the rights from being
      // saved.
      if (failed.length) throw new HoursNotSaved(failed);
      return toScreen(updated);
    } finally {
      // Also after a refusal, as some days may have been changed.
      this.roleCacheUpToDate = false;
    }
  }

  private async getNewRoleTime(dealer_id: Id): Promise<RoleTime> {
    const isKnown = this.roleTimeTemplate && sameId(dealer_id, this.cachedDealer);
    if (!isKnown) this.roleTimeTemplate = await CustomRolesAPI.newTime({ dealer_id });
    // A copy, so that callers can fill in the day without changing the template.
    return copy(this.roleTimeTemplate as RoleTime);
  }

  async deleteRole({ dealer_id, id }: CustomRole): Promise<void> {
    await CustomRolesAPI.destroy({ dealer_id, role_id: id });
    this.roleCacheUpToDate = false;
  }

  /** The list is the same for all dealers, so it is read only once. */
  async getTimeZones(dealer_id: Id): Promise<TimeZone[]> {
    // An empty list counts as not read yet and is asked for again.
    if (!this.cachedTimeZones.length) this.cachedTimeZones = await CustomRolesAPI.getTimeZones({ dealer_id });
    return this.cachedTimeZones;
  }

  /** Null if the user has none. */
  async getUserRole(dealer_id: Id, user_id: Id): Promise<CustomRole | null> {
    try {
      return toScreen(await CustomRolesAPI.getRoleOfUser({ dealer_id, data_id: user_id }));
    } catch (failure) {
      // A 404 is the normal answer for a user without a custom role. Other failures must reach the
      // caller: `addRole` would take null to mean that no custom role limits the user.
      if (hasStatus(failure, 404)) return null;
      throw failure;
    }
  }

  getRoleAssignees({ dealer_id, id }: CustomRole): Promise<{ user: UserRecord }[]> {
    return CustomRolesAPI.getRoleAssignees({ dealer_id, role_id: id });
  }

  assignRoleToUsers(role: CustomRole, users: Holder | readonly Holder[]): Promise<void> {
    return this.changeHolders('assignRoleToUsers', role, users);
  }
  removeRoleFromUsers(role: CustomRole, users: Holder | readonly Holder[]): Promise<void> {
    return this.changeHolders('removeRoleFromUsers', role, users);
  }
  /**
   * Does the work for both directions. `change` is also the name of the API method, and an empty
   * list of users makes no call.
   */
  private async changeHolders(
    change: 'assignRoleToUsers' | 'removeRoleFromUsers',
    { dealer_id, id: role_id }: CustomRole,
    users: Holder | readonly Holder[],
  ): Promise<void> {
    // A new role has no id until it is saved. The thrown value is a plain string, which callers
    // get as the reason of the rejection.
    if (!dealer_id || !role_id) throw 'Not valid parameters';
    // Accepts one user or a list and sends nothing but the ids, so whole user records can be
    // passed: `{ id: 41008 }` becomes `[{ user: { id: 41008 } }]`.
    const holders = [users].flat().map(({ id }) => ({ user: { id } }));
    if (holders.length) await CustomRolesAPI[change](holders, { dealer_id, role_id });
  }

  /** Claims a system, so that other technicians can't open it. Fails with 410 if another one was first. */
  async claimSystem(dealer_id: Id, customerId: Id, systemId: Id): Promise<void> {
    await CustomRolesAPI.claimSystem({}, { dealer_id, data_id: customerId, data_id_2: systemId });
  }
  claimedSystems(dealer_id: Id, userId: Id): Promise<{ panel_id: number }[]> {
    return CustomRolesAPI.claimedSystems({ dealer_id, data_id: userId });
  }
}

export const CustomRolesService = service(CustomRoles);
