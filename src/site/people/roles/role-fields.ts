/*
 * Holds the tables of what each kind of custom role can grant, and derives from them what the
 * editor warns about and what a reader is shown. An area sets rights through one choice, which
 * `withLevels` turns into single rights, while a switch sets exactly one right. `hintsFor` and
 * `factsOf` both start from `kindOf`, so a field added to `KINDS` is found by both. `faultOf`
 * stands apart from the tables: it looks only at the applications, the days and the hours.
 */
import type { RoleKey } from '@/common/api/role-keys';
import { custRoleType } from '@/common/filters/people';
import { showTime } from '@/common/forms/time-text';
import { type CustomRole, WEEKDAY_SWITCHES } from '@/common/session/custom-role';
import { CUSTOM_CHOICES as CUSTOM, TECHNICIAN_CHOICES as TECHNICIAN, withLevels } from '@/common/session/role-levels';

/** A group of rights that one choice sets. */
interface Area {
  /**
   * The key of the area in `role.GUIPermissions` and in the object given to `withLevels`, so it
   * has to match the names used there.
   */
  readonly area: string;
  readonly label: string;
  readonly choices: readonly string[];
  readonly placeholder: string;
}
/**
 * Maps a switch's label to the one right it sets. As the label is the key, two switches of one
 * group can't share a label.
 */
type Switches = Readonly<Record<string, RoleKey>>;

interface Kind {
  /**
   * `factsOf` lists the areas in this order, after the general facts and before the switches.
   */
  readonly areas: readonly Area[];
  /** The switches by their headings. */
  readonly switches: Readonly<Record<string, Switches>>;
  /** The text of the switch `limit_entity`. */
  readonly limit: string;
}

/**
 * The default placeholder serves all areas of technicians and `cellular` of kind 3; the other
 * areas name their own.
 */
const pick = (area: string, label: string, choices: readonly string[], placeholder = 'Select Authority'): Area => ({
  area,
  label,
  choices,
  placeholder,
});

/** The heading of the areas, and of the switches that stand with them. */
export const PERMISSIONS = 'Permissions';

/** What each kind of role can allow, besides the applications. */
const KINDS: Readonly<Record<CustomRole['parent_user_auth_id'], Kind>> = {
  1: {
    areas: [
      pick('customers', 'Customers', TECHNICIAN.customers),
      pick('app_users', 'App Users', TECHNICIAN.app_users),
      pick('systems', 'Systems', TECHNICIAN.systems),
      pick('included_features', 'HV Services - Included Features', TECHNICIAN.features),
      pick('add_on_features', 'HV Services - Add-On Features', TECHNICIAN.features),
      pick('cellular', 'Cellular', TECHNICIAN.cellular),
      pick('programming', 'Programming', TECHNICIAN.programming),
    ],
    switches: { [PERMISSIONS]: { 'Tech Tools': 'tech_tools' } },
    limit: 'Only Show Systems that have Performed a System Test',
  },
  3: {
    areas: [
      pick('customers', 'Customers', CUSTOM.customers, 'Select Customers'),
      pick('systems', 'Systems', CUSTOM.systems, 'Select Systems'),
      pick('app_users', 'App Users', CUSTOM.app_users, 'Select App Users'),
      pick('personnel', 'Personnel', CUSTOM.personnel, 'Select Personnel'),
      pick('user_codes', 'Users', CUSTOM.user_codes, 'Select Users'),
      pick('schedules', 'Schedules', CUSTOM.schedules, 'Select Schedules'),
      pick('profiles', 'Profiles', CUSTOM.profiles, 'Select Profiles'),
      pick('cellular', 'Cellular', CUSTOM.cellular),
    ],
    switches: {
      Administrative: {
        'Customer List': 'customers_list_view',
        'Dealer Settings': 'dealer_settings_view',
        Receivers: 'receivers_view',
        'Login As Customer': 'temp_customer_user_view',
        'Sensor Reset': 'sensor_reset_view',
        'Service Requests': 'service_request_dashboard_view',
        'Move Systems': 'move_systems',
      },
      'Firmware Updates': {
        'Remote Update': 'remote_update_view',
        'Bulk Remote Updating': 'bulk_update_view',
        'Remote Update Dashboard': 'remote_update_dashboard_view',
      },
      Reports: {
        'Dealer Dashboard': 'business_analytics_view',
        'Reports & Analytics': 'reporting_analytics_view',
        'Promo Depot': 'promo_depot_view',
        'Billing & Pricing': 'billing_view',
        'System Analytics': 'system_analytics_view',
        'Cellular Sunset': 'cellular_sunset_view',
      },
      'System Programming': {
        'Full / Fast Programming': 'programming_view',
        'Print Programming': 'print_programming_view',
        'Default Programming': 'default_programming_view',
        'Mass Programming': 'mass_programming_view',
        Automation: 'automation_view',
        'View User Codes': 'user_codes_reveal',
        'Tech Tools': 'tech_tools',
        Arming: 'arming',
      },
    },
    limit: 'Only show systems in the Fieldkit that have performed a system test',
  },
};
/**
 * There is no fallback: a role whose `parent_user_auth_id` is neither 1 nor 3 gives undefined at
 * run time, and the functions that destructure the result would throw.
 */
export const kindOf = (role: CustomRole): Kind => KINDS[role.parent_user_auth_id];
/**
 * The applications of this kind are not a matter of choice: `hasApplication` accepts such a role
 * at once, and `factsOf` leaves the line "Applications" out.
 */
export const isForTechnicians = (role: CustomRole): boolean => role.parent_user_auth_id === 1;

/**
 * `satisfies` checks that each value is a known right but keeps the literal types, which an
 * annotation with `Switches` would widen.
 */
export const APPLICATIONS = { Tradewell: 'tradewell', Fieldkit: 'fieldkit' } as const satisfies Switches;
export const DAYLIGHT = 'Observe Daylight Savings Time';
/**
 * Describes the right `enforce_ip_whitelist`, which no switch in `KINDS` sets.
 */
export const LIMITED_PLACES = 'Only allow access to Tradewell from whitelist IP addresses';

/** What the first right allows only together with the second one. */
const TOGETHER: readonly [right: RoleKey, needed: RoleKey, what: string][] = [
  ['systems_view', 'customers_view', 'open systems'],
  ['systems_edit', 'programming_view', 'change the account of a connected panel or replace it'],
  ['systems_edit', 'programming_delete', 'replace a connected panel'],
  ['systems_edit', 'user_codes_edit', 'replace a connected panel'],
  ['systems_edit', 'schedules_edit', 'replace a connected panel'],
  ['systems_edit', 'profiles_edit', 'replace a connected panel'],
  ['included_features_edit', 'systems_edit', 'change included features'],
  ['add_on_features_edit', 'systems_edit', 'change add-on features'],
  ['cellular_activate', 'systems_edit', 'activate SIMs'],
  ['customers_list_view', 'customers_view', 'see the list of customers'],
  ['automation_view', 'programming_view', 'see automations'],
  ['user_codes_reveal', 'user_codes_view', 'see user codes'],
  ['tech_tools', 'fieldkit', 'use tech tools'],
];

/** The field that grants a right: its heading, and its label with the first choice that is enough. */
function fieldOf(role: CustomRole, right: RoleKey): { heading: string; label: string } | undefined {
  const { areas, switches } = kindOf(role);
  // The applications are added here because `KINDS` leaves them out. Through this entry the hint
  // for `tech_tools` can name "Fieldkit" as the missing field.
  for (const [heading, group] of Object.entries({ Applications: APPLICATIONS, ...switches })) {
    const label = Object.keys(group).find((one) => (group as Switches)[one] === right);
    // Switches win over areas. For kind 3, `programming_view` is thus "Full / Fast Programming"
    // under "System Programming"; kind 1 has no such switch, so the search goes on in its areas.
    if (label) return { heading, label };
  }
  for (const { area, label, choices } of areas) {
    // Each choice is tried on its own, without other rights, and the first that grants the right
    // is taken. For `user_codes_view` in kind 3, "Hidden" doesn't grant it but "View Only" does,
    // which gives "Users: View Only".
    const choice = choices.find((one) => withLevels({}, { [area]: one })[right]);
    if (choice) return { heading: PERMISSIONS, label: `${label}: ${choice}` };
  }
  return undefined;
}

/** Tells which other rights the role needs for what was chosen under this heading. */
export function hintsFor(role: CustomRole, heading: string): string[] {
  const chosen = kindOf(role).areas.map(({ area }) => [area, role.GUIPermissions?.[area] ?? '']);
  // The choices are laid over the stored rights, so a choice just changed in `GUIPermissions`
  // counts at once, even while `user_auth_permissions` still has the rights of the former one.
  const rights = withLevels(role.user_auth_permissions, Object.fromEntries(chosen));
  return TOGETHER.flatMap(([right, needed, what]) => {
    // A hint belongs under the heading of the field that grants the first right, not of the one
    // that is missing. Without `programming_view`, `automation_view` is explained under "System
    // Programming" but `systems_edit` under "Permissions".
    const isLacking = rights[right] && !rights[needed] && fieldOf(role, right)?.heading === heading;
    // A needed right that no field of this kind can grant gives no hint, as the user couldn't
    // follow it. Kind 3 has no field for `programming_delete`, so `systems_edit` stays silent
    // about that one.
    const field = isLacking && fieldOf(role, needed);
    return field ? [`To ${what}, this role also needs "${field.label}".`] : [];
  });
}

export const hasApplication = (role: CustomRole): boolean =>
  isForTechnicians(role) || Object.values(APPLICATIONS).some((key) => role.user_auth_permissions[key]);
export const isEveryDay = (role: CustomRole): boolean => WEEKDAY_SWITCHES.every((day) => role[day]);
/**
 * Compares the times as texts, as both are on the same day. A role whose hours end before they begin would never be
 * valid.
 */
export const endsAfterStart = ({ start_time, end_time }: CustomRole): boolean =>
  !start_time || !end_time || start_time < end_time;

/** Why the role can't be given to anybody. Empty if it can. */
export function faultOf(role: CustomRole): string {
  // Only the first fault is told. A role with neither an application nor a day is reported for the
  // application.
  if (!hasApplication(role)) return 'At least 1 Application is required';
  if (!WEEKDAY_SWITCHES.some((day) => role[day])) return 'No day selected';
  // `endsAfterStart` lets a missing time pass, so both times must be tested for presence before
  // it. It compares strictly, so 09:00 to 09:00 is a fault. With `all_day` the times don't matter.
  const hasHours = role.all_day || (role.start_time && role.end_time && endsAfterStart(role));
  return hasHours ? '' : 'The start and end time are not valid';
}

/**
 * Takes the first three letters: "monday" becomes "M" and "on", thus "Mon".
 */
export const dayName = (day: string): string => day.slice(0, 1).toUpperCase() + day.slice(1, 3);

/**
 * An empty text means that this part doesn't apply to the role; `factsOf` removes it.
 */
type Fact = readonly [name: string, texts: readonly string[]];

/** Everything that a role says, for reading: names with their values. */
export function factsOf(role: CustomRole): readonly Fact[] {
  const { areas, switches, limit } = kindOf(role);
  const rights = role.user_auth_permissions;
  const on = (group: Switches) => Object.keys(group).filter((label) => rights[group[label]]);
  // A time zone makes no difference to a role that is valid at all hours of every day, so its line
  // is left out then. Roles for technicians keep the line in any case.
  const isAlways = role.all_day && isEveryDay(role) && !isForTechnicians(role);
  const days = isEveryDay(role) ? ['Every Day'] : WEEKDAY_SWITCHES.filter((day) => role[day]).map(dayName);
  const facts: Fact[] = [
    ['Description', [role.description ?? '']],
    ['Type', [custRoleType(role.parent_user_auth_id) ?? '']],
    ['Applications', isForTechnicians(role) ? [] : on(APPLICATIONS)],
    ['Time', [role.all_day ? 'All Day' : `${showTime(role.start_time)} to ${showTime(role.end_time)}`]],
    ['Time Zone', isAlways ? [] : [role.time_zone ?? '', role.use_dst ? DAYLIGHT : '']],
    ['Days', [days.join(', ')]],
    ['Limit Access', [role.limit_entity ? limit : '', rights.enforce_ip_whitelist ? LIMITED_PLACES : '']],
    // "-" stands for rights that match none of the area's choices.
    ...areas.map(({ area, label }): Fact => [label, [role.GUIPermissions?.[area] || '-']]),
    ...Object.entries(switches).map(([heading, group]): Fact => [heading, on(group)]),
  ];
  // Empty texts go first, then the facts that have no text left. In the other order, "Limit
  // Access" with two empty texts would remain as a name without a value.
  return facts.map(([name, texts]): Fact => [name, texts.filter(Boolean)]).filter(([, texts]) => texts.length);
}
