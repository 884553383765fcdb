import type { Grants, Permission, UserRecord } from '@/common/api/people';
import { Table, type World } from '../../core/world';
import { type Login, logins, TENANTS } from './people';
import { systems } from '../systems/systems';

export interface StoredPermission extends Permission {
  user_id: number;
}

export const NO_GRANTS: Grants = {
  reports_enabled: false,
  multi_panel_user_codes_enabled: false,
  multi_panel_schedules_enabled: false,
  view_stored_user_codes: false,
  arming_enabled: false,
  remote_panic_police_enabled: false,
  remote_panic_fire_enabled: false,
  remote_panic_emergency_enabled: false,
  multi_panel_profiles_enabled: false,
};

const LODGE_DESK = 41204;
const USUAL: Grants = {
  ...NO_GRANTS,
  reports_enabled: true,
  arming_enabled: true,
  multi_panel_user_codes_enabled: true,
};
/** These rights differ between systems, so that a lost one is noticed. */
const mixed = (panel: number) =>
  Object.fromEntries(Object.keys(NO_GRANTS).map((name, index) => [name, (panel + index) % 3 > 0])) as unknown as Grants;

function firstRights(user: number, panel: number): Grants | undefined {
  if (user === LODGE_DESK) return mixed(panel);
  const tenant = user - TENANTS.first;
  if (tenant < 0 || tenant >= TENANTS.count) return USUAL;
  return panel === TENANTS.firstUnit + tenant ? { ...NO_GRANTS, reports_enabled: true } : undefined;
}

/** The rights of app users, with a row for each system that they may use. */
export function permissions(world: World): Table<StoredPermission> {
  const table = new Table<StoredPermission>(113001);
  const appUsers = world.of(logins).filter(({ accessible_type }) => accessible_type === 'Customer');
  for (const { id: panel_id, customer_id } of world.of(systems))
    for (const { id: user_id } of appUsers.filter(({ accessible_id }) => accessible_id === customer_id)) {
      const rights = firstRights(user_id, panel_id);
      if (rights) table.add({ user_id, panel_id, ...rights });
    }
  return table;
}

/** Removes all app users from a system that is new, deleted or moved to another customer. */
export function revokeAll(world: World, panelId: number): void {
  const table = world.of(permissions);
  for (const { id } of table.filter(({ panel_id }) => panel_id === panelId)) table.delete(id);
}

function withoutUser(row: StoredPermission): Permission {
  const { user_id: _, ...permission } = row;
  return permission;
}

/** A login as it is answered. App users have their rights on each system with them. */
export function toUser(world: World, login: Login): UserRecord {
  if (login.accessible_type !== 'Customer') return login;
  const own = world.of(permissions).filter(({ user_id }) => user_id === login.id);
  return { ...login, user_permissions: own.map(withoutUser) };
}
