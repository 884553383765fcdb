import { test } from 'vitest';
import { endWork, flip, openPhone, signIn, slowDown, useBrowser } from './browser';

useBrowser();

test('if the phone closes the app during a first connection, the next sign-in leads to the panel', async () => {
  await flip('panel', { id: 5018, state: 'new' });
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2006/controlsystem/5018/summary');
  await page.getByText('Zones', { exact: true }).click();
  await page.getByRole('button', { name: 'Connect Panel' }).click();
  await slowDown();
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByText('Preparing...').waitFor();

  const next = await page.context().newPage();
  await page.close();
  await endWork();
  await next.goto(page.url().replace(/#.*/, ''));
  await signIn(next);
  await next.getByText('It may have only a part of what was to be sent').waitFor();
  await next.getByRole('button', { name: 'Show', exact: true }).click();
  await next.getByRole('heading', { name: 'Reception' }).waitFor();
});
