/*
 * Builds the reports on installs, which differ in the field that must be known, the title and the
 * leading columns. The files for installers, salespersons and types pick these leading columns
 * from the constants here and pass them to `installsBy`, which appends the columns that all three
 * share. Data about the panel comes from the first entry of a system's `panels`.
 */
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import type { Column } from '@/common/widgets/table/columns';
import { asDateTime, asHardwareModel, commType, dashProperty } from '../../tables/table-cells';
import { details } from './details';
import type { QuickReport } from './quick-report';

type Row = Awaited<ReturnType<typeof DashboardDataService.getInstalls>>[number];

export const INSTALLER: Column<Row> = {
  key: 'installer',
  label: 'Installer',
  ...dashProperty('primary_installer_full_name'),
};
export const SALESPERSON: Column<Row> = {
  key: 'salesperson',
  label: 'Salesperson',
  ...dashProperty('sales_person_full_name'),
};
export const TYPE: Column<Row> = { key: 'type', label: 'Installation Type', ...dashProperty('installation_type') };
/**
 * `details()` returns its columns in the order of the entries, so the names on the left must stand
 * in the same order. If they were swapped, the installer's email would appear as the
 * salesperson's.
 */
export const [INSTALLER_EMAIL, SALESPERSON_EMAIL] = details({
  'Installer Email': 'primary_installer_email_address',
  'Salesperson Email': 'sales_person_email_address',
});

/** The reports on systems that were installed recently, and for which `field` is known. `columns` come first. */
export const installsBy = (
  field: Parameters<typeof DashboardDataService.getInstalls>[1],
  title: string,
  columns: Column<Row>[],
): QuickReport<Row> => ({
  title,
  // A report's `load` gets no more than the dealer's id, so the field is bound here.
  load: (dealerId) => DashboardDataService.getInstalls(dealerId, field),
  columns: [
    ...columns,
    { key: 'system', label: 'System Name', ...dashProperty('name') },
    {
      key: 'model',
      label: 'System Type',
      ...asHardwareModel('panels[0].hardware_model', 'panels[0].hardware_model_name'),
    },
    { key: 'connection', label: 'Connection Type', ...commType('panels[0].comm_type') },
    { key: 'customer', label: 'Customer', ...dashProperty('customer.name') },
    { key: 'account', label: 'Account Number', ...dashProperty('panels[0].account_number') },
    ...details({ Serial: 'panels[0].serial_number' }),
    { key: 'created_at', label: 'Created', ...asDateTime('created_at'), hidden: true },
    ...details({
      'Postal Code': 'postal_code',
      Address: 'address_1',
      'Address 2': 'address_2',
      City: 'city',
      State: 'state',
      Country: 'country',
    }),
  ],
});
