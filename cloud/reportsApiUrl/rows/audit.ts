import type { Caller } from '../../access/caller';
import type { Address } from '../../core/odata/address';
import type { World } from '../../core/world';
import type { StoredAudit } from '../../world/audit/row';
import { auditTrail } from '../../world/audit/trail';

const isOfPerson = ({ api, concept }: StoredAudit) => api === 'users' || concept === 'users';

/** The lists of one dealer, by their names after `dealers(741)/`. */
const LISTS: Readonly<Record<string, (row: StoredAudit) => boolean>> = {
  'hv.GetAuditLogs': () => true,
  'hv.GetAuditLogsOfAppUsers': (row) => isOfPerson(row) && row.customer_id !== null,
  'hv.GetAuditLogsOfPersonnel': (row) => isOfPerson(row) && row.customer_id === null,
  'hv.GetAuditLogsOfSystems': ({ control_system }) => control_system !== null,
};

export const isAudit = ({ set, member }: Address): boolean =>
  set === 'audit_logs' || (member !== undefined && Object.hasOwn(LISTS, member));

/** The changes at one dealer, or at all that the caller sees. Users who only sell or pay see none. */
export function auditList(
  world: World,
  caller: Caller,
  name = 'hv.GetAuditLogs',
  dealer?: number,
): StoredAudit[] | undefined {
  if (!Object.hasOwn(LISTS, name)) return undefined;
  if (!caller.isStaff && !['admin', 'operator', 'technician'].includes(caller.login.role ?? '')) return [];
  return auditTrail(world).filter(
    (row) =>
      (dealer ? row.dealer_id === dealer : caller.sees(row.dealer_id)) &&
      (row.control_system === null || caller.opens(row.control_system)) &&
      LISTS[name](row),
  );
}
