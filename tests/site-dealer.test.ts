/*
 * Opens pages of a dealer as several users and compares the first heading with the "not found"
 * text, to see who is let in and who is not.
 */
import { expect, test } from 'vitest';
import { openSite, takeTroubles, useBrowser } from './browser';

useBrowser();

const NOT_FOUND = "The page you were looking for doesn't exist.";

test.each([
  ['admin@example.com', '741/track-my-tech', true],
  ['admin@example.net', '381/track-my-tech', false],
  ['operator@example.com', '741/settings/edit', false],
  ['admin@example.net', '381/integrations', true],
  ['admin@example.com', '741/integrations', false],
])('%s may open %s after a reload: %s', async (email, path, isOpen) => {
  const page = await openSite(email, `/app/dealers/${path}`);
  // Reloading makes the page decide anew, from the address and what the browser kept, and the
  // heading is read once the network is quiet.
  await page.reload({ waitUntil: 'networkidle' });
  const title = page.getByRole('heading').first();
  await expect.poll(async () => (await title.textContent()) !== NOT_FOUND).toBe(isOpen);
  takeTroubles(); // the refusal is logged
});
