import type { CustomerListRow } from '@/common/api/report-rows';
import { UserService } from '@/common/session/user-service';
import {
  asDateTime,
  asFirmwareDate,
  asHardwareModel,
  commCellNumber,
  commIPAddress,
  commType,
  dashProperty,
  hasApp,
  navToCustomerSummary,
  navToSystemView,
} from '../../tables/table-cells';
import type { QuickReport } from './quick-report';

export default (): QuickReport<CustomerListRow> => ({
  title: `${UserService.dealerInfo?.name} Customers`,
  load: async () => (await UserService.dealerInfo!.getDealerCustomerList()).map(({ customer }) => customer),
  failure: 'Error retrieving customer list',
  columns: [
    {
      key: 'customer',
      label: 'Customer Name',
      ...navToCustomerSummary('customer_dealer_id', 'customer_id', 'customer_name'),
    },
    {
      key: 'account',
      label: 'Account',
      ...navToSystemView('customer_id', 'control_system_id', 'panel_account_prefix', 'panel_account_number'),
    },
    { key: 'system', label: 'System Name', ...dashProperty('control_system_name') },
    { key: 'model', label: 'System Type', ...asHardwareModel('panel_hardware_model', 'panel_hardware_model_name') },
    { key: 'version', label: 'System Version', ...dashProperty('panel_software_version') },
    { key: 'software_date', label: 'Software Date', ...asFirmwareDate('panel_software_date'), hidden: true },
    { key: 'connection', label: 'Connection Type', ...commType('panel_comm_type') },
    { key: 'app', label: 'App', ...hasApp() },
    { key: 'address', label: 'Network Address', ...commIPAddress('panel_comm_address'), hidden: true },
    { key: 'last_connection', label: 'Last Connection', ...asDateTime('panel_last_connected_at'), hidden: true },
    { key: 'arming', label: 'Arming Type', ...dashProperty('panel_arming_system'), hidden: true },
    { key: 'serial', label: 'Serial Number', ...dashProperty('panel_serial_number'), hidden: true },
    { key: 'cellular', label: 'Cellular Number', ...commCellNumber('panel_comm_address'), hidden: true },
    { key: 'dealer_account', label: 'Customer Account', ...dashProperty('customer_dealer_account'), hidden: true },
  ],
  order: ['customer', 'account'],
});
