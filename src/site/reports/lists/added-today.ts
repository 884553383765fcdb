/*
 * Describes the list of systems that were added today: the service loads the rows, and the columns
 * read customer and system from them by path. The address columns come from `address()` without a
 * prefix, as each row is itself the system.
 */
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { dashProperty } from '../../tables/table-cells';
import { address } from './details';
import type { QuickReport } from './quick-report';

type Row = Awaited<ReturnType<typeof DashboardDataService.getSystemsAddedForDay>>[number];

export default {
  title: 'Systems Added Today',
  load: DashboardDataService.getSystemsAddedForDay,
  columns: [
    { key: 'customer', label: 'Customer', ...dashProperty('customer.name') },
    { key: 'system', label: 'System Name', ...dashProperty('name') },
    { key: 'email', label: 'Customer Email', ...dashProperty('customer.email') },
    ...address(),
  ],
} satisfies QuickReport<Row>;
