/*
 * Tests what surrounds the single pages: menu, quick search, news, the chosen dealer and the guard
 * against stray double clicks. Most tests enter through signIn, which fills in the real form and
 * returns once the menu can be used; the last two open their page directly. Many steps use the
 * keyboard or bare mouse events, because where the focus or the pointer ends up is the thing being
 * tested.
 */
import { expect, test } from 'vitest';
import { openPage, openSite, useBrowser } from './browser';

useBrowser();

/**
 * Signs in through the form in a window of the given width and waits until the frame is shown. A
 * wide window shows the links themselves, a narrow one just the "Menu" button, so either of them
 * ends the wait.
 */
async function signIn(email: string, width = 1280) {
  const page = await openPage('site', '', { viewport: { width, height: 900 } });
  await page.getByLabel('Email').first().fill(email);
  await page.getByLabel('Password').first().fill('demo-pass-1');
  await page.getByRole('button', { name: 'Sign In' }).click();
  await page
    .getByRole('link', { name: /^(Customers|KVR Search Home)/ })
    .or(page.getByRole('button', { name: 'Menu' }))
    .waitFor();
  return page;
}

test('on a small screen the keyboard goes into the menu, and back to its button', async () => {
  const page = await signIn('admin@example.com', 768);
  const button = page.getByRole('button', { name: 'Menu' });
  const customers = page.getByRole('link', { name: 'Customers' });
  await expect.poll(() => customers.isVisible()).toBe(false);
  await button.press('Enter');
  await customers.waitFor();
  // Asks for the navigation around the focused element: it is not enough that the menu is visible,
  // the focus has to be inside it.
  await expect.poll(() => page.evaluate(() => document.activeElement?.closest('nav')?.ariaLabel)).toBe('Main');
  await page.keyboard.press('Escape');
  await customers.waitFor({ state: 'hidden' });
  // Compares with the focused element itself, as after Escape the keyboard must go on from the
  // button that opened the menu.
  await expect.poll(() => button.evaluate((it) => it === document.activeElement)).toBe(true);

  // The menu also has to close when a link in it is followed, not only on Escape.
  await button.press('Enter');
  await page.getByRole('link', { name: 'News Items' }).click();
  await page.getByRole('heading', { name: 'Current News Items' }).waitFor();
  await customers.waitFor({ state: 'hidden' });
});

test('the quick search starts after a category was chosen and three letters were typed', async () => {
  const page = await signIn('admin@example.com');
  await page.getByRole('button', { name: 'Search' }).press('Enter');
  const search = page.getByRole('group', { name: 'Search' });
  await search.getByRole('combobox').click();
  await expect.poll(() => page.getByRole('option').allTextContents()).not.toContain('Dealers');
  await page.getByRole('option', { name: 'Customers' }).click();
  const text = search.getByRole('searchbox');
  await text.fill('an');
  // Two letters are one too few, so Enter brings the hint and no search.
  await text.press('Enter');
  await search.getByText('Needs at least 3 characters').waitFor();
  await text.fill('ann lee');
  await text.press('Enter');
  // The space typed between the two words arrives in the address as %20.
  await page.waitForURL('**/#/app/dealers/741/search/Customers/ann%20lee');
});

test('news items open only once, stay closed, and no script in them runs', async () => {
  const page = await signIn('admin@example.com');
  const banner = page.getByRole('link', { name: 'Firmware 214 is ready' });
  await banner.waitFor();
  await page.getByRole('button', { name: 'Close news' }).click();
  await banner.waitFor({ state: 'hidden' });
  // Closing the banner must not count as a click on its link, which would have left the dashboard.
  expect(page.url()).toContain('/dashboard');

  await page.reload();
  // After the reload another item has taken the place of the closed one.
  await page.getByRole('link', { name: 'Service of the 3G network ends' }).click();
  const list = page.getByRole('main').getByRole('listitem');
  await list.first().waitFor();
  // The formatting of an item survives while its event attributes do not, which the next check
  // shows for the whole page.
  await expect.poll(() => list.locator('i').first().textContent()).toBe('Cellular Sunset');
  await expect.poll(() => page.locator('[onclick]').count()).toBe(0);

  await page.reload();
  await list.first().waitFor();
  // Stands after the list has appeared, since a page still loading would have no such button
  // either.
  await expect.poll(() => page.getByRole('button', { name: 'Close news' }).count()).toBe(0);
});

test("the maker's staff see which dealer they work for, and leave it", async () => {
  const page = await signIn('kvr.admin@example.org');
  await page.getByText('No dealer selected.').waitFor();
  // Replaces all from the # on, which opens a dealer without going through the search.
  await page.goto(page.url().replace(/#.*/, '#/app/dealers/741/dashboard'));
  await page.getByRole('banner').getByText('Northstar Alarm').waitFor();
  await page.getByRole('button', { name: 'Deselect' }).click();
  await page.getByText('No dealer selected.').waitFor();
  await page.waitForURL('**/#/app/dealers/1/search/Dealers/');
});

test('a news editor writes an item with its formats, and sees it as others will', async () => {
  const page = await signIn('kvr.admin@example.org');
  await page.getByRole('link', { name: 'News Items' }).click();
  await page.getByRole('button', { name: 'New', exact: true }).click();
  await page.getByLabel('News Item Title').fill('Office closed on Friday');
  await page.getByRole('textbox', { name: 'Body' }).pressSequentially('See you on Monday');
  await page.getByRole('button', { name: 'Use Velsor™ Alert Image' }).click();
  await page.getByRole('button', { name: 'Preview Alert' }).click();
  // The preview shows the title in the banner before anything is saved.
  await page.getByRole('banner').getByText('Office closed on Friday').waitFor();
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('listitem').filter({ hasText: 'See you on Monday' }).waitFor();
});

test('a double click on "Save" does not click anything on the list that follows', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/personnel/41002/edit');
  // Measured while the form is open, because the second half of the double click has to hit the
  // same spot on the next page.
  const save = (await page.getByRole('button', { name: 'Save' }).boundingBox())!;
  await page.evaluate(() => {
    // Listens on the window in the capture phase, before any listener further down. It notes true
    // only if an earlier listener has already prevented the click, and keeps that on the body,
    // where the test can read it.
    const note = (event: Event) => (document.body.dataset.dropped = String(event.defaultPrevented));
    addEventListener('click', note, { capture: true });
  });
  // Clicks 9 pixels inside the corner of the button and leaves the pointer there. A click through
  // the locator would look for the button again.
  await page.mouse.click(save.x + 9, save.y + 9);
  await page.getByRole('button', { name: 'Add Personnel' }).waitFor();
  // Completes the double click once the list is shown, so it falls on whatever now lies where
  // "Save" was.
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  await expect.poll(() => page.evaluate(() => document.body.dataset.dropped)).toBe('true');
});

test('a double click on "Mark Complete" does not complete the next lead, which moves up', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/customer-referrals');
  const complete = page.getByRole('button', { name: 'Mark Complete' });
  const place = (await complete.first().boundingBox())!;
  await page.mouse.click(place.x + 9, place.y + 9);
  // The next lead has to move up under the pointer before the second half of the double click
  // follows.
  await page.getByText('Open Referrals: 2').waitFor();
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  // A second completion would leave one button instead of two.
  expect(await complete.count()).toBe(2);
});
