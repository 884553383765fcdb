/*
 * Describes the list of systems whose app has not been used lately. The last login is that of the
 * first entry in `panel_users`, and customer and address are read through `control_system`.
 */
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { asDateTime, dashProperty } from '../../tables/table-cells';
import { address, details } from './details';
import type { QuickReport } from './quick-report';

type Row = Awaited<ReturnType<typeof DashboardDataService.getSystemsWithoutAppUse>>[number];

export default {
  title: 'Systems Without App Use Last 30 Days',
  // Only the dealer is passed on. The 30 days in the title are not set here, so the title must
  // follow the service if that period changes.
  load: (dealerId) => DashboardDataService.getSystemsWithoutAppUse(dealerId),
  failure: 'error getting app users',
  columns: [
    { key: 'customer', label: 'Customer Name', ...dashProperty('control_system.customer.name') },
    { key: 'system', label: 'System Name', ...dashProperty('control_system.name') },
    { key: 'last_login', label: 'Last Login', ...asDateTime('panel_users[0].last_sign_in_at') },
    ...details({ 'Customer Email': 'control_system.customer.email' }),
    ...address('control_system.'),
  ],
  order: ['customer', 'system', 'last_login'],
} satisfies QuickReport<Row>;
