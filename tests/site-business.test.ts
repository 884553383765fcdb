/*
 * Switches the graphs of the dealer dashboard between their views, by mouse and by keyboard. Each
 * test narrows its search to one named region, since the same kinds of buttons and graphs can
 * occur in several, and tells from headings, cells and labels which view is shown.
 */
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

test('a click on a carrier shows its year, and a click on a month leads back', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dealer-dashboard');
  const cellular = page.getByRole('region', { name: 'Cellular (LTE)' });
  // Matches any image whose name contains a colon and a space. As it is looked up at each use, it
  // serves for the carriers as well as for the year of one carrier.
  const graph = cellular.getByRole('img', { name: ': ' });
  await graph.scrollIntoViewIfNeeded();
  await graph.getByText('Verizon').waitFor();
  const { width, height } = (await graph.boundingBox())!;
  // The position counts from the corner of the graph, so only its size is needed: the middle,
  // slightly below half the height.
  await graph.click({ position: { x: width / 2, y: height * 0.52 } });
  await cellular.getByRole('heading', { name: 'Verizon Activations YTD' }).waitFor();
  await graph.click();
  await cellular.getByRole('button', { name: 'View Graph' }).click();
  await graph.getByText('AT&T').waitFor();

  // The same with the keyboard alone
  await page.keyboard.press('Enter');
  await cellular.getByRole('button', { name: 'AT&T' }).press('Enter');
  await cellular.getByRole('heading', { name: 'AT&T Activations YTD' }).waitFor();
  // Goes to whatever has the focus, with no locator to help. The step works only if the page moved
  // the focus along when the view changed.
  await page.keyboard.press('Enter');
  await cellular.getByRole('cell', { name: 'AT&T' }).waitFor();
  await page.keyboard.press('Enter');
  await expect.poll(() => graph.getByText('Verizon').count()).toBe(1);
});

test('a graph that comes back from its table still names every feature', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dealer-dashboard');
  const features = page.getByRole('region', { name: 'Hearthview' });
  const graph = features.getByRole('img', { name: ': ' });
  await features.getByRole('button', { name: 'View Graph' }).click();
  await graph.getByText('Traffic').waitFor();
  await features.getByRole('button', { name: 'View Table' }).click();
  await features.getByRole('button', { name: 'View Graph' }).click();
  await graph.getByText('OpenEye').waitFor();
  // Exactly one label: none would mean it was lost on the way through the table, two that it was
  // drawn twice.
  await expect.poll(() => graph.getByText('Traffic').count()).toBe(1);
});
