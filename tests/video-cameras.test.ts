/*
 * Checks what the camera pages send to the backend as well as what they show. Edits are judged by
 * the body of the PUT, and deletions by the address of the DELETE. The waits for these requests
 * are set up before the click that causes them, since an earlier request would be missed.
 */
import { expect, test } from 'vitest';
import { flip, openPhone, openSite, useBrowser } from './browser';

useBrowser();

test('a technician sees the live picture of a camera, and sets its clock', async () => {
  const programming = '/dealer/741/customer/2008/controlsystem/5022/programming/5022';
  const camera = `${programming}/videocamera/2008/control_systems/5022/camera/21003/edit`;
  const page = await openPhone('tech@example.com', camera);
  // The named picture contains img elements of its own; the visible one is read, and its src has
  // to change for the picture to count as live.
  const picture = page.getByRole('img', { name: 'Live picture of Back Room' }).locator('img:visible');
  const first = await picture.getAttribute('src');
  await expect.poll(() => picture.getAttribute('src')).not.toBe(first);
  await expect.poll(() => page.getByRole('button', { name: 'More' }).count()).toBe(0); // only for who may delete it

  // Returns the JSON body of the PUT, but not before the page has gone back to the video list, so
  // a caller can open the camera again straight away.
  const save = async () => {
    const sent = page.waitForRequest((request) => request.method() === 'PUT');
    await page.getByRole('button', { name: 'Save' }).click();
    await page.waitForURL(`**${programming}/video`);
    return (await sent).postDataJSON();
  };
  await page.getByText('Pacific Time').click();
  await page.getByText('Hawaii', { exact: true }).click();
  // A new time zone asks for the clock to be set, with tz_sync true. The later save changes just
  // the flipped image and must send false.
  expect(await save()).toMatchObject({ video_device: { time_zone: 'Hawaii' }, tz_sync: true });

  // Changing the hash moves within the running app without loading the page anew. The void keeps
  // evaluate from returning the assigned value.
  await page.evaluate((hash) => void (location.hash = hash), camera);
  await page.getByText('Hawaii').waitFor();
  await page.getByLabel('Flip Image').click();
  expect(await save()).toMatchObject({ tz_sync: false });
});

test('a camera whose deletion failed can be deleted the next time', async () => {
  const system = '/app/customers/2008/control_systems/5022';
  const page = await openSite('admin@example.com', `${system}/camera/21001/view`);
  const remove = async (name: string) => {
    await page.getByRole('button', { name, exact: true }).click();
    await page.getByRole('button', { name: 'OK' }).click();
  };
  await page.getByText('CAM21001').waitFor();
  await flip('calls', { path: 'video_devices/21001', method: 'DELETE', status: 503, times: 2 });
  await remove('Delete');
  await page.getByText('An error occurred while deleting the camera.').waitFor();
  const sent = page.waitForRequest((request) => request.method() === 'DELETE');
  await remove('Force Delete');
  expect((await sent).url()).toContain('force=true');
  await page.getByText('Removing Camera').waitFor();
  // The pattern ends with $, so an address still below the system, such as the camera's own view,
  // does not match.
  expect(page.url()).toMatch(new RegExp(`${system}$`));
});
