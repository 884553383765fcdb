import type { Grants } from '@/common/api/people';
import { isVideoOnly, isZQ580Family } from '@/common/config/panel-models';
import type { ODataService } from '@/common/reports/odata-service';
import { GRANTS, type PermissionEntry } from '../base-user';

export type Systems = Awaited<ReturnType<typeof ODataService.getControlSystems>>;

interface GrantKind {
  readonly field: keyof Grants;
  readonly label: string;
  /** Only app users who are administrators can have this permission. */
  readonly isAdmins?: boolean;
  /** Whether the panel supports it. */
  readonly fits: (row: PermissionEntry) => boolean;
}

export const hasPanel = ({ hardware_model }: PermissionEntry): boolean => !isVideoOnly(hardware_model);

/**
 * 600 to 692 are international versions without it. The phone, which asks `supportsRemotePanic` for a single row, also
 * accepts 193, 600 and 692.
 */
function panelVersionSupportsRemotePanic(version: unknown): boolean {
  const number = Number.parseInt(String(version), 10);
  return (number > 193 && number < 600) || number > 692;
}
const canPanic = ({ software_version }: PermissionEntry) => panelVersionSupportsRemotePanic(software_version);

const hasProfiles = ({ hardware_model }: PermissionEntry) => isZQ580Family(hardware_model);

export const GRANT_KINDS: readonly GrantKind[] = [
  { field: 'view_stored_user_codes', label: 'View User Codes', fits: hasPanel },
  { field: 'reports_enabled', label: 'Enable Reports', fits: hasPanel },
  { field: 'multi_panel_user_codes_enabled', label: 'Users', isAdmins: true, fits: hasPanel },
  { field: 'multi_panel_schedules_enabled', label: 'Schedules', isAdmins: true, fits: hasPanel },
  { field: 'arming_enabled', label: 'Arming', isAdmins: true, fits: hasPanel },
  { field: 'remote_panic_police_enabled', label: 'Police Panic', fits: canPanic },
  { field: 'remote_panic_fire_enabled', label: 'Fire Panic', fits: canPanic },
  { field: 'remote_panic_emergency_enabled', label: 'Emergency Panic', fits: canPanic },
  { field: 'multi_panel_profiles_enabled', label: 'Admin Profiles', isAdmins: true, fits: hasProfiles },
];

export const ADMIN_GRANTS = GRANT_KINDS.filter(({ isAdmins }) => isAdmins).map(({ field }) => field);

export const noGrants = (names: readonly (keyof Grants)[] = GRANTS) =>
  Object.fromEntries(names.map((name) => [name, false])) as unknown as Grants;

const { compare } = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/**
 * One row for each system with a panel, sorted by name, with the app user's access. A stored row whose panel no longer
 * belongs to the customer has no name, and loses its access with the next save.
 */
export function prepareRows(stored: readonly PermissionEntry[], systems: Systems): PermissionEntry[] {
  const facts = new Map(
    systems.flatMap(({ name, panels }) =>
      panels.map(({ id, hardware_model, software_version }) => [
        id,
        { panel_id: id, system_name: name, hardware_model, software_version },
      ]),
    ),
  );
  const known = stored.map((row) => ({
    ...row,
    system_name: undefined, // it may have been read before the system was moved
    ...facts.get(row.panel_id),
    panel_access: facts.has(row.panel_id) && row.panel_access !== false,
  }));
  const panels = new Set(known.map(({ panel_id }) => panel_id));
  const others = systems
    .flatMap((system) => system.panels.slice(0, 1))
    .filter(({ id }) => !panels.has(id))
    .map(({ id }) => ({ ...facts.get(id)!, ...noGrants(), panel_access: false }));
  return [...known, ...others].toSorted((a, b) => compare(a.system_name ?? '', b.system_name ?? ''));
}

/** Sets a permission for all systems that the app user may use, if their panels support it. */
export function setGrant(rows: readonly PermissionEntry[], field: keyof Grants, isOn: boolean): void {
  const { fits } = GRANT_KINDS.find((kind) => kind.field === field)!;
  for (const row of rows) if (row.panel_access && hasPanel(row)) row[field] = isOn && fits(row);
}
