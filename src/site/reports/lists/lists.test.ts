import { wire } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { UserService } from '@/common/session/user-service';
import { textOf } from '@/common/widgets/columns';
import { beforeAll, expect, test } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import addedToday from './added-today';
import appUsers from './app-users';
import cameras from './cameras';
import customers from './customers';
import installsByType from './installs-by-type';
import lowCellSignal from './low-cell-signal';
import notLte from './not-lte';
import type { QuickReport } from './quick-report';
import withoutAppUse from './without-app-use';
import withoutApps from './without-apps';

const { fetch, as } = testCloud();
wire.send = fetch;

beforeAll(async () => {
  wire.auth_token = (await as('admin@example.com')).user.authentication_token;
  await UserService.setDealerInfo(new DealerService({ dealer_id: 741 }));
});

/** What each row says, by the labels of the columns. */
async function read<Row extends object>({ load, columns }: QuickReport<Row>): Promise<Record<string, string>[]> {
  const rows = await load(741);
  return rows.map((row) => Object.fromEntries(columns.map((column) => [column.label, textOf(column, row)])));
}

/** Nobody in the demo world has these. */
const UNUSED = ['Address 2', 'Phone 2'];

test.each([
  ['app users', () => read(appUsers())],
  ['cameras', () => read(cameras({ report_type: 'all' }))],
  ['customers', () => read(customers())],
  ['installs', () => read(installsByType)],
  ['systems added today', () => read(addedToday)],
  ['systems with a weak signal', () => read(lowCellSignal)],
  ['systems without app use', () => read(withoutAppUse)],
  ['systems without apps', () => read(withoutApps)],
])('the list of %s has something to say in each column', async (_, load) => {
  const rows = await load();
  const silent = Object.keys(rows[0]).filter((label) => rows.every((row) => ['', '-'].includes(row[label])));
  expect(silent.filter((label) => !UNUSED.includes(label))).toEqual([]);
});

test('the address says which cameras are listed', async () => {
  const names = async (report_type: string) =>
    (await read(cameras({ report_type }))).map((camera) => camera['Camera Name']);
  expect(await names('offline')).toEqual(['Loading Dock']);
  expect(await names('online')).not.toContain('Loading Dock');
  expect(await names('toString')).toEqual([]);
});

test('the systems whose modem loses its network are listed once each, with their latest signal', async () => {
  const rows = await notLte.load(741);
  expect(rows).toHaveLength(11);
  const [signal] = notLte.columns.filter(({ key }) => key === 'signal');
  expect(signal.value(rows.find(({ control_system }) => control_system.name === 'Cabin 3')!)).toBeGreaterThan(0);

  const ids = (await DashboardDataService.getPanelsForDealer(741)).map(({ id }) => id);
  expect(await DashboardDataService.getPanelsWithSignal(741, ids)).toHaveLength(ids.length);
});
