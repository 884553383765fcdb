/*
 * Checks the queries of custom reports in two ways. The first table compares the decoded filter
 * with the exact text expected for given settings. The second test sends the query of each report
 * type to the test cloud and looks at the returned rows through the report's own columns, which
 * catches a column whose field is misspelt or not selected.
 */
import { testCloud } from '../../../cloud/core/testing';
import { textOf } from '@/common/widgets/table/columns';
import { expect, test } from 'vitest';
import { openFilters, type ReportConfig, reportQuery } from './custom-report-query';
import { reportColumns } from './report-columns';

const ada = await testCloud().as('admin@example.com');

const { services, troubles } = openFilters();
/**
 * Starts from open filters, so a case names just what it changes. The spread is shallow: services
 * or troubles in a case replace the whole record, which is why the cases spread the defaults
 * themselves. Without a filter the split has no second part, and the result is undefined.
 */
const filterOf = (config: ReportConfig) =>
  decodeURI(reportQuery({ ...openFilters(), ...config }, 741)!.OdataQuery).split('&$filter=')[1];

// The texts are compared exactly, including the doubled spaces that come from conditions starting
// with a blank.
test.each<[ReportConfig, string | undefined]>([
  [{ report_type: 'new_systems', days_ago: '0' }, undefined],
  [
    { report_type: 'new_systems', days_ago: '7', start_date: '2024-03-01', hardware_model: 'ZN20', comm_type: 'cell' },
    "created_at gt now(-7) and hardware_model eq 'ZN20' and comm_type eq 'cell'",
  ],
  [{ report_type: 'new_systems', days_ago: '0', start_date: '2024-03-01' }, 'created_at gt 2024-03-01T00:00:00.000Z'],
  [
    {
      report_type: 'hearthview_services',
      days_ago: '14',
      services: {
        ...services,
        premium_video: { include: true, enabled: true, title: 'Video' },
        door_edit: { include: true, enabled: null, title: 'Door Control' },
      },
    },
    'created_at gt now(-14) and  control_system/services_managers/any(sm:sm/premium_video_enabled eq true)',
  ],
  [
    { report_type: 'troubles', days_ago: '1', troubles: { ...troubles, zone_trouble: true, ac_power: true } },
    "event_created_at gt now(-1) and subcategory_group eq 'Troubles' and (  subcategory_id eq 23 or  subcategory_id eq 31)",
  ],
  [{ report_type: 'installs', days_ago: '0', installer: 31003, install_type: '' }, 'primary_installer_id eq 31003'],
  [
    {
      report_type: 'installs',
      days_ago: '28',
      use_install_date: true,
      hardware_model: 'ZN40',
      install_type: 'commercial',
    },
    "installed_at gt now(-28) and panels/any(p:p/hardware_model eq 'ZN40') and " +
      "installation_type eq Velsor.Models.Enums.installation_type'commercial'",
  ],
])('%j asks for just that', (config, filter) => {
  expect(filterOf(config)).toBe(filter);
});

test.each(['new_systems', 'hearthview_services', 'troubles', 'installs'] as const)(
  'the cloud answers a report on %s, and every column says something',
  async (report_type) => {
    // Gives the services report one service column to check. The other types ignore it.
    const lights = { ...services, light_control: { ...services.light_control, include: true } };
    const { OdataQuery, HeaderMap } = reportQuery({ report_type, days_ago: '28', services: lights }, 741)!;
    const { data } = await ada('GET', OdataQuery.split('/cloud/')[1]);
    const columns = reportColumns(HeaderMap);
    // A column is silent if its text is empty or "-" in every row.
    const silent = columns.filter((column) =>
      data.value.every((row: object) => ['', '-'].includes(textOf(column, row))),
    );
    // With no rows, every column would count as silent, so the check below needs a reasonable
    // number of them.
    expect(data.value.length).toBeGreaterThan(5);
    expect(silent.map(({ label }) => label)).toEqual(['Address 2']); // nobody has one
  },
);
