/*
 * Makes the list of cameras for the `report_type` in the address, which selects title and loader.
 * Columns, order and the name of the items are the same for each kind. The system and its customer
 * are nested in the camera's row, hence the prefix for the address columns.
 */
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { asBoolean, asDateTime, dashProperty } from '../../tables/table-cells';
import { address, details } from './details';
import type { QuickReport } from './quick-report';

type Row = Awaited<ReturnType<typeof DashboardDataService.getVideoDevicesForDealer>>[number];

const KINDS: Record<string, Pick<QuickReport<Row>, 'title' | 'load'>> = {
  all: { title: 'All Cameras', load: DashboardDataService.getVideoDevicesForDealer },
  offline: { title: 'Cameras Not Online', load: DashboardDataService.camerasNotOnlineNow },
  online: { title: 'Cameras Online', load: DashboardDataService.camerasOnlineNow },
};
/**
 * For an unknown `report_type`: an empty list without a title, and no request.
 */
const NONE = { title: '', load: async () => [] };

/**
 * `Object.hasOwn` keeps out inherited names. With a plain lookup, `toString` would find a function
 * of `Object.prototype` instead of falling back to `NONE`.
 */
export default ({ report_type }: Record<string, string>): QuickReport<Row> => ({
  ...(Object.hasOwn(KINDS, report_type) ? KINDS[report_type] : NONE),
  items: 'Cameras',
  columns: [
    { key: 'customer', label: 'Customer', ...dashProperty('control_system.customer.name') },
    { key: 'system', label: 'System', ...dashProperty('control_system.name') },
    { key: 'name', label: 'Camera Name', ...dashProperty('name') },
    ...details({ 'Customer Email': 'control_system.customer.email' }),
    { key: 'ready', label: 'Network Ready', ...asBoolean('network_ready') },
    { key: 'mac', label: 'MAC Address', ...dashProperty('mac_address') },
    { key: 'model', label: 'Model', ...dashProperty('model') },
    { key: 'checked_in', label: 'Last Checked In', ...asDateTime('checked_in_at') },
    ...address('control_system.'),
  ],
  order: ['customer', '-system'],
});
