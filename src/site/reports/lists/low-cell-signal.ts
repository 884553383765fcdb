import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { dashProperty } from '../../tables/table-cells';
import type { QuickReport } from './quick-report';

type Row = Awaited<ReturnType<typeof DashboardDataService.getPanelsWithLowCellSignal>>[number];

export default {
  title: 'Systems With Low Cell Signal',
  load: DashboardDataService.getPanelsWithLowCellSignal,
  columns: [
    { key: 'customer', label: 'Customer Name', ...dashProperty('control_system.customer.name') },
    { key: 'system', label: 'System Name', ...dashProperty('control_system.name') },
    { key: 'email', label: 'Customer Email', ...dashProperty('control_system.customer.email') },
    { key: 'signal', label: 'Signal', ...dashProperty('panel_statistics[0].weakest_cell_signal') },
    { key: 'postal_code', label: 'Postal Code', ...dashProperty('control_system.postal_code'), hidden: true },
    { key: 'address', label: 'Address', ...dashProperty('control_system.address_1'), hidden: true },
    { key: 'city', label: 'City', ...dashProperty('control_system.city'), hidden: true },
    { key: 'state', label: 'State', ...dashProperty('control_system.state'), hidden: true },
    { key: 'country', label: 'Country', ...dashProperty('control_system.country'), hidden: true },
  ],
  order: ['customer', 'system', 'signal'],
} satisfies QuickReport<Row>;
