/*
 * Adds a fourth communication path, drags it to the top and then moves it down two places with the
 * arrow key, comparing the numbered titles after both ways of moving.
 */
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

test('the communication paths are moved by their handles and by the keyboard', async () => {
  const at = '/app/customers/2001/control_systems/5001/panels/5001/programming/programming_full';
  const page = await openSite('admin@example.com', at);
  const card = page.locator('#communication_paths_panel');
  const titles = card.locator('.entry .title');
  // Number and title are joined without a space in textContent, hence "#01Primary".
  const order = () => titles.evaluateAll((all) => all.map(({ textContent }) => textContent.trim()));
  await card.getByRole('button', { name: 'Add Communication Path' }).click();
  await titles.nth(3).click();

  await card.getByRole('button', { name: 'Move path 04' }).dragTo(titles.first(), { targetPosition: { x: 9, y: 3 } });
  await expect.poll(order).toEqual(['#01Primary - DD', '#02Primary - NET', '#03Backup - CELL', '#04Backup - NET']);

  // The first press moves DD behind NET, the second behind CELL, into third place.
  await card.getByRole('button', { name: 'Move path 01' }).press('ArrowDown');
  await page.keyboard.press('ArrowDown'); // the focus has moved along with the path
  // It was primary only because the first path always is.
  await expect.poll(order).toEqual(['#01Primary - NET', '#02Backup - CELL', '#03Backup - DD', '#04Backup - NET']);
});
