import { test } from 'vitest';
import { flip, openSite, useBrowser } from './browser';

useBrowser();

test('once a new panel has connected, its page offers arming and backups', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2002/control_systems/5014');
  await flip('speed', { factor: 0 });
  const press = (label: string) => page.getByRole('button', { name: label, exact: true }).last().click();
  await press('Test Connection');
  await press('Yes');
  await press('Close');
  await page.getByText('Panel Connected').waitFor();
  await press('Done');
  await page.getByRole('button', { name: 'DISARM ALL' }).waitFor();
  await page.getByRole('button', { name: 'Backup Now' }).waitFor();
});
