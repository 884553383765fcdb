/*
 * Runs the phone front end in a browser as a technician: one test mails a photo to the support,
 * the other walks through the troubleshooting guide of a system. Both steer the device itself, its
 * camera and its Back key, through the `simulator` object of the page.
 */
import { expect, test } from 'vitest';
import { openPhone, useBrowser } from './browser';

useBrowser();

test('a photo is mailed to the support, and without a photo there is no mail', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/support-succinct');
  const send = page.getByRole('button', { name: 'Send a Photo to Support' });
  await send.click();
  const mail = page.getByRole('dialog', { name: 'Mail' });
  await mail.getByAltText('Attached picture').waitFor();
  await mail.getByRole('button', { name: 'Close' }).click();
  await page.getByText('Email Sent').waitFor();

  // The same page is used again, so the first mail has to be closed by now, or the count of 0
  // below could not be reached.
  await page.evaluate('simulator.takesPictures = false');
  await send.click();
  await page.getByText('No Picture Taken').waitFor();
  await expect.poll(() => mail.count()).toBe(0);
});

test('a message of the troubleshooting guide says what to do, and "Back" leads through its list', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2001/controlsystem/5001/troubleshoot');
  await page.getByText('WIRELESS').click();
  await page.getByText('LOW BATTERY < 2.5 V').click();
  await page.getByText('Put in a new battery of the same type.').waitFor();
  // Back has to end at the list of messages and not at the start of the guide, since MISSING is
  // tapped without choosing WIRELESS again.
  await page.evaluate('simulator.back()');
  await page.getByText('MISSING').click();
  await page.getByText('Bring it nearer, or add a receiver.').waitFor();
});
