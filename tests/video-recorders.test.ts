/*
 * Edits and deletes recorders and converters along with the cameras on their channels, on the site
 * and on the phone. Failures are set with flip right before the click that should meet them. The
 * tests then look at both sides: what the page shows afterwards, and what the next request
 * contains.
 */
import { expect, test } from 'vitest';
import { flip, openPhone, openSite, useBrowser } from './browser';

useBrowser();

const SHOWROOM = '/app/customers/2008/control_systems/5022';

test('a converter gets no more cameras than its system takes', async () => {
  const page = await openSite('admin@example.com', `${SHOWROOM}/nvr/21005`);
  const free = page.getByRole('button', { name: 'Add Channel' });
  await free.first().click();
  // isDisabled needs a single match, so this passes once just one Add Channel button is left and
  // it is disabled.
  await expect.poll(() => free.isDisabled()).toBe(true);

  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Converter Saved').waitFor();
  // Opens the converter again, so that the three cameras are counted from what was saved and not
  // from the form as it was left.
  await page.evaluate((hash) => void (location.hash = hash), `${SHOWROOM}/nvr/21005`);
  await page.getByRole('heading', { name: 'Channel 1' }).waitFor();
  await expect.poll(() => page.getByLabel('Camera Name').count()).toBe(3);
});

test('a camera that could not be removed is shown again, and the next save does not remove it', async () => {
  const page = await openSite('admin@example.com', `${SHOWROOM}/nvr/21006`);
  const wine = page.getByRole('region', { name: 'Wine' });
  await wine.getByRole('button', { name: 'Delete' }).click();
  // Set after Delete but before OK, because the removal is sent when the question is confirmed.
  await flip('calls', { path: 'video_devices/21006', status: 503 });
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByText('An error occurred while saving the nvr.').waitFor();
  await wine.waitFor();

  // The new name gives the next save something to send; its body must no longer carry the mark for
  // removal.
  await page.getByLabel('NVR Name').fill('Cellar');
  const sent = page.waitForRequest((request) => request.method() === 'PUT');
  await page.getByRole('button', { name: 'Save' }).click();
  expect((await sent).postData()).not.toContain('_destroy');
});

test('changes to one camera on the phone can be cancelled, or are saved with the recorder', async () => {
  const programming = '/dealer/741/customer/2008/controlsystem/5022/programming/5022';
  const page = await openPhone(undefined, `${programming}/videonvr/2008/control_systems/5022/nvr/21007/edit`);
  // Finds the camera by its old name on each call. The second call therefore works only if Cancel
  // has dropped 'Cellar' and brought 'Office Door' back. Waiting for the dialog to go keeps the
  // next step from acting on the old one.
  const rename = async (name: string, end: string) => {
    await page.getByText('Office Door').click();
    const camera = page.getByRole('dialog', { name: 'Office Door' });
    await camera.getByLabel('Camera Name').fill(name);
    await camera.getByRole('button', { name: end }).click();
    await camera.waitFor({ state: 'detached' });
  };
  await rename('Cellar', 'Cancel');
  await rename('Entrance', 'Done');

  const sent = page.waitForRequest((request) => request.method() === 'PUT');
  await page.getByRole('button', { name: 'Save' }).click();
  const { video_device, tz_sync } = (await sent).postDataJSON();
  expect(video_device.channels_attributes[0].name).toBe('Entrance');
  expect(tz_sync).toBe(false); // setting the clock would make the recorder unreachable for a while
  await page.waitForURL(`**${programming}/video`);
});

test('a remote camera whose adding got no answer is not added a second time', async () => {
  await flip('speed', { factor: 0 });
  // Ends in 'video' without a slash, so `${place}nvr/2008` becomes
  // 'programming/5022/videonvr/2008'.
  const place = '/dealer/741/customer/2008/controlsystem/5022/programming/5022/video';
  const recorder = `${place}nvr/2008/control_systems/5022/nvr/21006/edit`;
  const page = await openPhone('tech@example.com', recorder);
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByText('Add ONVIF Camera').click();
  const dialog = page.getByRole('dialog', { name: 'New ONVIF Camera' });
  // Without exact, 'Name' would also match any label that merely contains the word.
  await dialog.getByLabel('Name', { exact: true }).fill('Yard');
  await dialog.locator('[name=ip_address]').fill('203.0.113.60');
  await dialog.locator('[name=port]').fill('80');
  await dialog.getByRole('combobox').click();
  await page.getByRole('option').last().click();
  await dialog.locator('[name=username]').fill('gate');
  await dialog.locator('[name=password]').fill('demo-pass-1');
  // The camera is added, but the answer is lost. The second Save has to notice this and close the
  // dialog, which leaves one 'Yard' and not two.
  await flip('calls', { path: 'add_remote_channel', status: 0, done: true });
  await dialog.getByRole('button', { name: 'Save' }).click();
  await page.getByText('The Cloud Did Not Answer').waitFor();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.waitFor({ state: 'detached' });
  await expect.poll(() => page.getByText('Yard', { exact: true }).count()).toBe(1);
});

test('deleting a recorder always resets it, unless the user chooses to delete it only', async () => {
  await flip('video', { id: 21007, reachable: false });
  const place = '/dealer/741/customer/2008/controlsystem/5022/programming/5022/video';
  const page = await openPhone('admin@example.com', `${place}nvr/2008/control_systems/5022/nvr/21007/edit`);
  // Chooses a way in the menu and returns the address of the DELETE. It waits for the response and
  // not just the request, so the next attempt starts after the last one was answered.
  async function remove(way: string): Promise<string> {
    await page.getByRole('button', { name: 'More' }).click();
    await page.getByText('Delete NVR').click();
    const answer = page.waitForResponse((response) => response.request().method() === 'DELETE');
    await page.getByText(way).click();
    return (await answer).url();
  }
  // The recorder is unreachable, so a reset is tried twice. Neither try may turn into a forced
  // deletion by itself; force=true is sent after the user picks 'Only Delete the NVR'.
  for (const _ of ['first try', 'second try']) expect(await remove('Reset the NVR')).not.toContain('force');
  expect(await remove('Only Delete the NVR')).toContain('force=true');
  const recorders = page.getByRole('listitem').filter({ hasText: 'Recorder' });
  await expect.poll(() => recorders.count()).toBe(1);
});
