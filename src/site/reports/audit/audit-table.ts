import type { Id } from '@/common/api/odata';
import { ODataService } from '@/common/reports/odata-service';
import { UserService } from '@/common/session/user-service';
import { named } from '@/common/ui/failures';
import type { Column } from '@/common/widgets/table/columns';
import { type AuditLog, AuditService } from './audit-service';
import { DEALER_COLUMNS, type Known, mayOpenPeople, personnelColumns, systemColumns } from './columns';

/** What the table is about: one system, one of the dealer's people, or the whole dealer. */
export type AuditType = 'system' | 'personnel' | 'dealer';

export interface Asked {
  /** The id of the system or the person. */
  readonly id?: Id;
  readonly showAll?: boolean;
  /** Only for a dealer. If missing, everything is shown. */
  readonly days?: number | null;
}

/** The logs of a dealer, by the state that shows them. */
const DEALER_LOGS: Readonly<Record<string, typeof AuditService.getAllDealerLogs>> = {
  'app.dealer.app_user_audit': AuditService.getDealerAppUserLogs,
  'app.dealer.personnel_audit': AuditService.getDealerPersonnelLogs,
  'app.dealer.systems_audit': AuditService.getDealerSystemsLogs,
  'app.dealer.activity_audit': AuditService.getAllDealerLogs,
};

const logs = (work: Promise<AuditLog[]>) => named('error getting event logs', work);

interface AuditView {
  readonly columns: readonly Column<AuditLog>[];
  readonly load: (asked: Asked) => Promise<AuditLog[]>;
}

/**
 * The columns and rows of the table in this state. For users who may follow links, first reads which people and systems
 * still exist.
 */
export function auditView(type: AuditType, state: string): AuditView {
  const dealerId = UserService.dealer_id!;
  const known: Known = { personnel: new Set(), customers: new Map() };
  const views: Readonly<Record<AuditType, AuditView>> = {
    system: {
      columns: systemColumns(known),
      async load({ id, showAll }) {
        if (mayOpenPeople()) {
          const people = await named('error getting active personnel', ODataService.getPersonnelIds(dealerId));
          for (const person of people) known.personnel.add(person.id);
        }
        return logs(AuditService.getSystemLogs(id!, showAll));
      },
    },
    personnel: {
      columns: personnelColumns(known),
      async load({ id, showAll }) {
        if (UserService.canViewCustomers() && UserService.canViewSystems()) {
          const reading = ODataService.getCustomerIdsAndControlSystemIds(dealerId);
          const customers = await named('error getting customers', reading);
          for (const { id: customer, control_systems = [] } of customers)
            known.customers.set(customer, new Set(control_systems.map((system) => system.id)));
        }
        return logs(AuditService.getPersonnelLogs(id!, showAll));
      },
    },
    dealer: {
      columns: DEALER_COLUMNS,
      load: async ({ days }) => (DEALER_LOGS[state] ? logs(DEALER_LOGS[state](dealerId, days)) : []),
    },
  };
  return views[type];
}
