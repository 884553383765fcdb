/*
 * Describes the list of systems with a weak cell signal, whose value comes from the first entry in
 * `panel_statistics`. Customer and system are nested in `control_system`. The report on systems
 * that are not LTE takes over these columns and their order, so a change here affects both, and
 * both loaders must return rows of this shape.
 */
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { dashProperty } from '../../tables/table-cells';
import { address } from './details';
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
    ...address('control_system.'),
  ],
  order: ['customer', 'system', 'signal'],
} satisfies QuickReport<Row>;
