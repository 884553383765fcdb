import type { RoleKey } from '@/common/api/role-keys';
import { same } from '@/common/lib/model';

type Rights = Partial<Record<RoleKey, boolean>>;

/** The choices in the role editor, each with the rights that it sets. */
const RECORDS = {
  Hidden: [],
  'View Only': ['view'],
  'View & Edit': ['add', 'view', 'edit'],
  'View, Edit & Delete': ['add', 'view', 'edit', 'delete'],
};
const FEATURES = {
  'View Only': ['view'],
  'View & Edit': ['view', 'edit'],
};
const CELLULAR = {
  'View Only': ['view'],
  'View & Activate': ['view', 'activate'],
  'View, Activate & Deactivate': ['view', 'activate', 'deactivate'],
};

const GROUPS: Record<string, Record<string, readonly string[]>> = {
  customers: RECORDS,
  app_users: RECORDS,
  systems: RECORDS,
  included_features: FEATURES,
  add_on_features: FEATURES,
  cellular: CELLULAR,
  programming: RECORDS,
  personnel: RECORDS,
  user_codes: RECORDS,
  schedules: RECORDS,
  profiles: RECORDS,
};
/** For these groups the right to add is not checked anywhere. It is set together with the right to delete. */
const ADD_FOLLOWS_DELETE = ['personnel', 'user_codes', 'schedules', 'profiles'];

const keyOf = (group: string, part: string) => `${group}_${part}` as RoleKey;
/** The last choice allows everything. */
const partsOf = (group: string) => Object.values(GROUPS[group]).at(-1) as readonly string[];

/** The choice that matches a group's rights. Empty if none does. */
function levelOf(group: string, rights: Rights): string {
  const may = (part: string) => rights[keyOf(group, part)] === true;
  const granted = partsOf(group).filter((part) =>
    part === 'add' ? may('delete') || (may('add') && !ADD_FOLLOWS_DELETE.includes(group)) : may(part),
  );
  return Object.entries(GROUPS[group]).find(([, parts]) => same(parts, granted))?.[0] ?? '';
}

export const toLevels = (rights: Rights): Record<string, string> =>
  Object.fromEntries(Object.keys(GROUPS).map((group) => [group, levelOf(group, rights)]));

/** Applies the choices to the rights. Groups without a valid choice keep their rights. */
export function withLevels(rights: Rights, levels: Record<string, string>): Rights {
  const changed = { ...rights };
  for (const [group, level] of Object.entries(levels)) {
    const allowed = GROUPS[group]?.[level];
    if (allowed) for (const part of partsOf(group)) changed[keyOf(group, part)] = allowed.includes(part);
  }
  return changed;
}

const [HIDDEN, VIEW, EDIT, DELETE] = Object.keys(RECORDS);

/** The choices in the editor for a technician's role. */
export const TECHNICIAN_CHOICES = {
  customers: [VIEW, EDIT],
  systems: [VIEW, EDIT],
  app_users: [VIEW, EDIT, DELETE],
  features: [VIEW, EDIT],
  cellular: Object.keys(CELLULAR),
  programming: [HIDDEN, VIEW, EDIT, DELETE],
};
/** The choices for any other role. */
export const CUSTOM_CHOICES = {
  customers: [HIDDEN, VIEW, EDIT, DELETE],
  systems: [VIEW, EDIT, DELETE],
  app_users: [HIDDEN, VIEW, DELETE],
  cellular: Object.keys(CELLULAR),
  personnel: [HIDDEN, VIEW, DELETE],
  user_codes: [HIDDEN, VIEW, DELETE],
  schedules: [HIDDEN, VIEW, DELETE],
  profiles: [HIDDEN, VIEW, DELETE],
};
