/*
 * Describes the list of systems without apps. Its rows are flat: customer and system are fields
 * such as `customer_name`, not nested objects, so `address()` does not fit and the paths are given
 * one by one. The report on the arm only app spreads this object, so changes to the columns, the
 * order or the failure text show there as well.
 */
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { dashProperty } from '../../tables/table-cells';
import { details } from './details';
import type { QuickReport } from './quick-report';

type Row = Awaited<ReturnType<typeof DashboardDataService.getSystemsWithoutApps>>[number];

export default {
  title: 'Systems Without Apps',
  load: DashboardDataService.getSystemsWithoutApps,
  failure: 'error getting systems',
  columns: [
    { key: 'customer', label: 'Customer Name', ...dashProperty('customer_name') },
    { key: 'system', label: 'System Name', ...dashProperty('control_system_name') },
    { key: 'email', label: 'Customer Email', ...dashProperty('customer_email') },
    ...details({
      'Postal Code': 'customer_postal_code',
      Address: 'customer_address1',
      City: 'customer_city',
      State: 'customer_state_province',
      Country: 'customer_country',
    }),
  ],
  order: ['customer', 'system', 'email'],
} satisfies QuickReport<Row>;
