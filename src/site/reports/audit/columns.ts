/*
 * Defines the columns of the three audit tables: for a system, for one person and for a whole
 * dealer. The first part turns a row into the name, email and role to display, replacing those of
 * automatic jobs and of the maker's staff where needed. The second part builds columns from these
 * texts and adds links. Links depend on the `Known` sets, which the caller creates empty and fills
 * while loading, so a cell must look them up when it is shown and not when its column is built.
 */
import { KVR_EMPLOYEE_PROPERTIES } from '@/common/config/workflow';
import { date } from '@/common/filters/dates';
import { authority_levels } from '@/common/filters/people';
import { UserService } from '@/common/session/user-service';
import { type CellLink, type Column, textOf } from '@/common/widgets/table/columns';
import { h } from 'vue';
import { longText } from '../report-cells';
import type { AuditLog } from './audit-service';
import { detailsOf } from './descriptor';

const { AUDIT_DISPLAY_ROLE, AUTOMATIC_PROGRAMMING, AUTOMATIC_PROGRAMMING_EMAIL } = KVR_EMPLOYEE_PROPERTIES;
const { CACHE_SYNC_DISPLAY_NAME, PROG_ARCHIVE_DISP_NAME, TECH_SUPPORT_EMAIL } = KVR_EMPLOYEE_PROPERTIES;

// ---- Who did it -----------------------------------------------------------------------------------------------------

/** Only the maker's own staff see each other's names. */
const isVeiled = ({ accessible_type }: AuditLog) =>
  accessible_type === 'Supervisor' && !UserService.isSupervisorAccessible();

/**
 * A restoral result always counts as automatic. Other backups do so only if they state a type
 * other than "Manual"; without a type, the person in the row is shown.
 */
function isAutomaticBackup(row: AuditLog): boolean {
  if (row.event_type !== 'PROG_BACKUP') return false;
  const { BackupType } = detailsOf(row);
  return row.action === 'restoralResult' || (!!BackupType && BackupType !== 'Manual');
}

export function nameOf(row: AuditLog): string {
  // Synchronizations and automatic backups come first, as they show a fixed name whoever is in the
  // row.
  if (row.event_type === 'CACHE_SYNC') return CACHE_SYNC_DISPLAY_NAME;
  if (isAutomaticBackup(row)) return PROG_ARCHIVE_DISP_NAME;
  if (row.event_type !== 'PROG_BACKUP' && isVeiled(row)) return '';
  return `${row.first_name ?? ''} ${row.last_name ?? ''}`.trim();
}

function emailOf(row: AuditLog): string {
  if (row.event_type === 'CACHE_SYNC' || isAutomaticBackup(row)) return '';
  if (!isVeiled(row)) return row.email?.trim() ?? '';
  // Dealers get a substitute instead of the staff member's address: a label for automatic
  // programming, otherwise the general support address.
  return row.email === AUTOMATIC_PROGRAMMING_EMAIL ? AUTOMATIC_PROGRAMMING : TECH_SUPPORT_EMAIL;
}

/**
 * Types other than supervisor and dealer are shown as they stand, and a missing type as an empty
 * text. For dealers, the role is looked up in lower case.
 */
export function roleOf({ accessible_type, role }: AuditLog): string {
  const type = accessible_type?.toLowerCase();
  if (type === 'supervisor') return AUDIT_DISPLAY_ROLE;
  return type === 'dealer' ? (authority_levels(role?.toLowerCase() ?? null) ?? '') : (accessible_type ?? '');
}

// ---- Columns --------------------------------------------------------------------------------------------------------

/** Which people and systems exist, so that only cells with a page become links. People who have left have none. */
export interface Known {
  /**
   * Filled in place after the columns exist. Replacing the set would leave the columns with the
   * old, empty one.
   */
  readonly personnel: Set<number>;
  /** The ids of each customer's systems. */
  readonly customers: Map<number, ReadonlySet<number>>;
}

type AuditColumn = Column<AuditLog>;
const column = (key: string, label: string, text: (row: AuditLog) => string): AuditColumn => ({
  key,
  label,
  value: text,
  text,
});

const WHEN: AuditColumn = {
  key: 'when',
  label: 'Date/Time',
  // A date rather than the displayed text, so that rows sort by time.
  value: ({ event_at }) => (event_at ? new Date(event_at) : null),
  text: ({ event_at }) => date(event_at, 'short') || '-',
};
const ACTION: AuditColumn = {
  ...column('action', 'Action', ({ descriptor }) => descriptor),
  cell: ({ descriptor }) => longText(descriptor),
  stays: true,
};
const CUSTOMER = column('customer', 'Customer', ({ customer_name }) => customer_name?.trim() ?? '');
const SYSTEM = column('system', 'System', ({ control_system_name }) => control_system_name?.trim() ?? '');

/**
 * Also decides whether the list of people is read at all. Both uses must agree, or links would be
 * allowed while `personnel` is still empty.
 */
export const mayOpenPeople = () => UserService.canViewUsers() && UserService.canViewPersonnel();

/** For the changes to a system: who made them, with links to the dealer's own people. */
export function systemColumns({ personnel }: Known): AuditColumn[] {
  // Drops an empty name or email, so that a row with only one of them gets no blank line.
  const text = (row: AuditLog) => [nameOf(row), emailOf(row)].filter(Boolean).join('\n');
  const link: CellLink<AuditLog> = {
    to: 'app.dealer.personnel_edit',
    // An undefined result means that the name stays plain text, as for people who have left.
    params: ({ user_id }) =>
      user_id && personnel.has(user_id) ? { dealer_id: UserService.dealer_id!, user_id } : undefined,
    right: mayOpenPeople,
  };
  const cell = (row: AuditLog) =>
    h('span', [
      h('b', { class: 'block ellipsis' }, nameOf(row)),
      h('small', { class: 'block ellipsis' }, emailOf(row)),
    ]);
  return [WHEN, { ...column('who', 'Name/Email', text), cell, link }, ACTION];
}

/** For the changes by one person: what was changed, and where. */
export function personnelColumns({ customers }: Known): AuditColumn[] {
  const customerLink: CellLink<AuditLog> = {
    to: 'app.customers.customersummary',
    params: ({ customer_id }) =>
      customer_id && customers.has(customer_id) ? { dealer_id: UserService.dealer_id!, customer_id } : undefined,
    right: () => UserService.canViewCustomers(),
  };
  const systemLink: CellLink<AuditLog> = {
    to: 'app.control_system',
    // The system must still belong to the customer named in the row. If it has since moved to
    // another customer, its id is missing from this set and the cell is no link.
    params: ({ customer_id, control_system }) =>
      customer_id && control_system && customers.get(customer_id)?.has(control_system)
        ? { customer_id, control_system_id: control_system }
        : undefined,
    right: () => UserService.canViewSystems(),
  };
  /** Shows the id on hover, as two customers may have the same name. */
  const customerCell = (row: AuditLog) => {
    const name = textOf(CUSTOMER, row);
    // The id is added only where the cell is a link, for example "Smith - 12" for customer 12.
    const leads = customerLink.right() && customerLink.params(row);
    return h('span', { title: leads ? `${name} - ${row.customer_id}` : name }, name);
  };
  // Copies the shared columns, so that `CUSTOMER` and `SYSTEM` stay without links in the dealer's
  // table.
  return [WHEN, { ...CUSTOMER, cell: customerCell, link: customerLink }, { ...SYSTEM, link: systemLink }, ACTION];
}

export const DEALER_COLUMNS: readonly AuditColumn[] = [
  WHEN,
  column('role', 'Role', roleOf),
  column('name', 'Name', nameOf),
  column('email', 'Email', emailOf),
  CUSTOMER,
  SYSTEM,
  ACTION,
];
