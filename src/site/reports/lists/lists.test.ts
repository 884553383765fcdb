import { wire } from '@/common/api/http';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { expect, test } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import notLte from './not-lte';

const { fetch, as } = testCloud();
wire.send = fetch;

test('the systems whose modem loses its network are listed once each, with their latest signal', async () => {
  wire.auth_token = (await as('admin@example.com')).user.authentication_token;
  const rows = await notLte.load(741);
  expect(rows).toHaveLength(11);
  const [signal] = notLte.columns.filter(({ key }) => key === 'signal');
  expect(signal.value(rows.find(({ control_system }) => control_system.name === 'Cabin 3')!)).toBeGreaterThan(0);

  const ids = (await DashboardDataService.getPanelsForDealer(741)).map(({ id }) => id);
  expect(await DashboardDataService.getPanelsWithSignal(741, ids)).toHaveLength(ids.length);
});
