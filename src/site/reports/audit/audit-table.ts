import type { Id } from '@/common/api/odata';
import { ODataService } from '@/common/reports/odata-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import type { Column } from '@/common/widgets/columns';
import { type AuditLog, AuditService } from './audit-service';
import { DEALER_COLUMNS, type Known, mayOpenPeople, personnelColumns, systemColumns } from './columns';

/** What the table is about: one system, one of the dealer's people, or the whole dealer. */
export type AuditType = 'system' | 'personnel' | 'dealer';

export interface Asked {
  /** The system or the person. */
  readonly id?: Id;
  readonly showAll?: boolean;
  /** For a dealer: nothing is all time. */
  readonly days?: number | null;
}

/** The logs of a dealer, by the state that shows them. */
const DEALER_LOGS: Readonly<Record<string, (days?: number | null) => Promise<AuditLog[]>>> = {
  'app.dealer.app_user_audit': AuditService.getDealerAppUserLogs,
  'app.dealer.personnel_audit': AuditService.getDealerPersonnelLogs,
  'app.dealer.systems_audit': AuditService.getDealerSystemsLogs,
  'app.dealer.activity_audit': AuditService.getAllDealerLogs,
};

async function told<T>(work: Promise<T>, text: string): Promise<T> {
  try {
    return await work;
  } catch (failure) {
    alerts.push({ type: 'error', text, json: failure });
    throw failure;
  }
}
const logs = (work: Promise<AuditLog[]>) => told(work, 'error getting event logs');

interface AuditView {
  readonly columns: readonly Column<AuditLog>[];
  readonly load: (asked: Asked) => Promise<AuditLog[]>;
}

/** Columns and rows of a table in that state. Who may follow links first learns which there are. */
export function auditView(type: AuditType, state: string): AuditView {
  const known: Known = { personnel: new Set(), customers: new Map() };
  const views: Readonly<Record<AuditType, AuditView>> = {
    system: {
      columns: systemColumns(known),
      async load({ id, showAll }) {
        if (mayOpenPeople()) {
          const people = await told(ODataService.getPersonnelIds(), 'error getting active personnel');
          for (const person of people) known.personnel.add(person.id);
        }
        return logs(AuditService.getSystemLogs(id!, showAll));
      },
    },
    personnel: {
      columns: personnelColumns(known),
      async load({ id, showAll }) {
        if (UserService.canViewCustomers() && UserService.canViewSystems()) {
          const customers = await told(ODataService.getCustomerIdsAndControlSystemIds(), 'error getting customers');
          for (const { id: customer, control_systems = [] } of customers)
            known.customers.set(customer, new Set(control_systems.map((system) => system.id)));
        }
        return logs(AuditService.getPersonnelLogs(id!, showAll));
      },
    },
    dealer: {
      columns: DEALER_COLUMNS,
      load: async ({ days }) => (DEALER_LOGS[state] ? logs(DEALER_LOGS[state](days)) : []),
    },
  };
  return views[type];
}
