/*
 * Adds, renames and deletes Z-Wave devices on the phone, where the panel needs time and reports
 * its steps. `slowDown` makes the steps long enough to be seen, `passed` lets some of the work go
 * by, and `endWork` brings it to its end. The tests look at the moments in between: a name that is
 * refused, an answer that never comes, and a tap too many while the panel is waiting.
 */
import { expect, test } from 'vitest';
import { endWork, flip, openPhone, passed, slowDown, useBrowser } from './browser';

useBrowser();

test('a device is added while the panel tells its steps, and a refused name changes nothing', async () => {
  await slowDown();
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2002/controlsystem/5013/zwave');
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const name = page.getByRole('textbox', { name: 'Name' });
  const devices = page.getByRole('list', { name: 'Z-Wave Devices' });

  await press('Add or Delete Device');
  await press('Add');
  await name.fill('DESK LAMP');
  // The button is looked for inside the dialog, since the page behind it has a button with "Add"
  // in its name as well.
  await page.getByRole('dialog', { name: 'Add Device' }).getByRole('button', { name: 'Add' }).click();
  await passed(5);
  await page.getByRole('heading', { name: 'Device found' }).waitFor();
  await endWork();
  await devices.getByText('DESK LAMP').waitFor();
  await page.keyboard.press('Escape'); // else the dialog closes after a while

  await devices.getByText('DESK LAMP').click();
  await name.fill('REFUSE');
  await press('Save');
  await page.getByText('Refused by the Panel').waitFor();
  // The list must show the old name again after the refusal. REFUSE may stand there for a moment,
  // which is why the text is polled.
  await expect.poll(() => devices.getByRole('listitem').last().innerText()).toContain('DESK LAMP');
});

test('a device whose adding got no answer is not added a second time', async () => {
  await flip('speed', { factor: 0 });
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2002/controlsystem/5013/zwave');
  await page.getByRole('button', { name: 'Add or Delete Device' }).click();
  await page.getByText('Add', { exact: true }).click();
  const dialog = page.getByRole('dialog', { name: 'Add Device' });
  await dialog.getByLabel('Name').fill('Porch Lamp');
  // Status 0 stands for a call without an answer, and `done` lets its work happen all the same. So
  // the device exists although the dialog says that no answer came.
  await flip('calls', { path: 'zwave_setups', method: 'POST', status: 0, done: true });
  await dialog.getByRole('button', { name: 'Add' }).click();
  await page.getByText('No Answer Came').waitFor();
  await dialog.getByRole('button', { name: 'Add' }).click();
  // `hasText` ignores upper and lower case, so the device is found however its name is written in
  // the list. A second Add that was carried out would make the count 2.
  await expect.poll(() => page.getByRole('listitem').filter({ hasText: 'Porch Lamp' }).count()).toBe(1);
});

// Both actions share one course, but only Add has a name to fill in, which its title then repeats.
test.each([
  ['Add', 'Adding FAN'],
  ['Delete', 'Deleting a Device'],
])('a second tap on "%s" does not close the dialog in which the panel waits for a device', async (action, title) => {
  await slowDown();
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2002/controlsystem/5013/zwave');
  await page.getByRole('button', { name: 'Add or Delete Device' }).click();
  await page.getByText(action, { exact: true }).click();
  const dialog = page.getByRole('dialog', { name: `${action} Device` });
  if (action === 'Add') await dialog.getByLabel('Name').fill('FAN');
  // The second click comes at once and at the same place. It hits whatever is there by then, such
  // as a button for closing that has replaced the first one.
  await dialog.getByRole('button', { name: action, exact: true }).dblclick();
  await dialog.getByText(title).waitFor();
  await endWork();
  // One deliberate tap on Close still works after the panel is done, so the protection against the
  // second click does not lock the dialog.
  await dialog.getByRole('button', { name: 'Close' }).click();
  await dialog.waitFor({ state: 'detached' });
});
