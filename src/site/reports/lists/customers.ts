/*
 * Describes the list of the dealer's customers and their systems. Two sources are read and merged:
 * the rows with systems, and the plain customer records, which add the customers who have no
 * system. Such rows lack all fields of a system, so columns that compute something from these must
 * cope with their absence.
 */
import type { CustomerListRow } from '@/common/api/report-rows';
import { DealerODataAPI } from '@/common/api/reporting';
import type { DealerService } from '@/common/customers/dealer-service';
import { versionIn } from '@/common/filters/systems';
import { allPages } from '@/common/reports/dealer-lists';
import { withAllCustomers } from '@/common/reports/with-all-customers';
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

/** The row of a customer without a system lacks the system's fields. */
type ListedRow = Partial<CustomerListRow>;

/**
 * Each item of the dealer's list wraps its row in `customer`, and the columns expect the bare row.
 */
const systemsOf = async (dealer: DealerService) =>
  (await dealer.getDealerCustomerList()).map(({ customer }) => customer);

/**
 * Only the text function is taken from the cell, so that `connectionOf` can decide first whether
 * there is a system at all.
 */
const { text: connection } = commType<ListedRow>('panel_comm_type');
/**
 * A row without a system gets a dash before its connection type is looked at.
 */
const connectionOf = (row: ListedRow) => (row.control_system_id ? connection!(row) : '-');

export default (): QuickReport<ListedRow> => ({
  title: `${UserService.dealerInfo?.name} Customers`,
  // Both readings start at once. The first depends on the current dealer in `UserService` and the
  // second on `dealerId`, so the dealer's info must be set before, and both must mean the same
  // dealer. The second asks for just the four fields that it needs.
  load: (dealerId) =>
    withAllCustomers(
      systemsOf(UserService.dealerInfo!),
      allPages(DealerODataAPI.getCustomers, dealerId, { $select: 'id,dealer_id,name,dealer_account' }),
    ),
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
    { key: 'version', label: 'System Version', value: versionIn, text: (row) => String(versionIn(row) ?? '-') },
    { key: 'software_date', label: 'Software Date', ...asFirmwareDate('panel_software_date'), hidden: true },
    { key: 'connection', label: 'Connection Type', value: connectionOf },
    { key: 'app', label: 'App', ...hasApp() },
    { key: 'address', label: 'Network Address', ...commIPAddress('panel_comm_address'), hidden: true },
    { key: 'last_connection', label: 'Last Connection', ...asDateTime('panel_last_connected_at'), hidden: true },
    { key: 'arming', label: 'Arming Type', ...dashProperty('panel_arming_system'), hidden: true },
    { key: 'serial', label: 'Serial Number', ...dashProperty('panel_serial_number'), hidden: true },
    { key: 'cellular', label: 'Cellular Number', ...commCellNumber('panel_comm_address'), hidden: true },
    { key: 'dealer_account', label: 'Customer Account', ...dashProperty('customer_dealer_account'), hidden: true },
  ],
  order: ['customer', 'account'],
  items: 'Customers & Systems',
});
