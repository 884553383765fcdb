/*
 * Describes the list of people who use the app of the current dealer's customers. It is a function
 * rather than an object, because its title contains the dealer's name, which has to be read when
 * the report is opened and not when the module is first imported. Email, customer and logins are
 * visible at once, while postal address and phones are hidden columns from `details()`.
 */
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { UserService } from '@/common/session/user-service';
import { asDateTime, dashProperty } from '../../tables/table-cells';
import { details } from './details';
import type { QuickReport } from './quick-report';

type Row = Awaited<ReturnType<typeof DashboardDataService.getDealersCustomerUsers>>[number];

export default (): QuickReport<Row> => ({
  title: `${UserService.dealerInfo?.name} App Users`,
  load: DashboardDataService.getDealersCustomerUsers,
  failure: 'Error retrieving customer list',
  items: 'App Users',
  columns: [
    { key: 'email', label: 'Email', ...dashProperty('email') },
    { key: 'customer', label: 'Customer Name', ...dashProperty('customer.name') },
    { key: 'last_login', label: 'Last Login', ...asDateTime('last_sign_in_at') },
    { key: 'logins', label: 'Times Logged In', value: ({ sign_in_count }) => sign_in_count },
    ...details({
      'Postal Code': 'customer.postal_code',
      'Address 1': 'customer.address1',
      'Address 2': 'customer.address2',
      City: 'customer.city',
      State: 'customer.state_province',
      Country: 'customer.country',
      'Phone 1': 'customer.phone1',
      'Phone 2': 'customer.phone2',
    }),
  ],
});
