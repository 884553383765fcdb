/*
 * Covers how a verifier reaches the cameras of a system in alarm, by signing in or through a link
 * with a token, and what happens to that access across tabs, reloads and the back button. The
 * pages are addressed by the hash, so tests move by replacing it. Tokens come from a real sign-in
 * call made inside the page, and the last test runs the page's timers on a clock it controls.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { flip, openPage, openSite, useBrowser } from './browser';

useBrowser();

const SHOWROOM = '/page/video/5022';

async function signIn(page: Page): Promise<void> {
  await page.getByLabel('Email').fill('verify@example.com');
  await page.getByLabel('Password').first().fill('demo-pass-1');
  await page.getByRole('button', { name: 'Sign In' }).click();
}
const camera = (page: Page, name: string) => page.getByRole('region', { name, exact: true });
/**
 * Waits until playback has really advanced. With no video on the page the value is NaN, which is
 * not above 0.1, so the wait goes on.
 */
const play = (page: Page) => page.waitForFunction(() => Number(document.querySelector('video')?.currentTime) > 0.1);

/** The token in the link of a verifier. */
const tokenIn = (page: Page): Promise<string> =>
  page.evaluate(async () => {
    // The fetch runs inside the page with a relative path, so the page must already be open on the
    // site.
    const body = JSON.stringify({ user: { email: 'verify@example.com', password: 'demo-pass-1' } });
    const answer = await fetch('/cloud/apiUrl/v2/authenticate', { method: 'POST', body });
    return (await answer.json())[0].user.authentication_token;
  });

/** Opens another tab of the same browser. */
async function openTab(beside: Page, hash: string): Promise<Page> {
  // A page of the same context shares cookies and storage with the first, which is why the new tab
  // needs no sign-in.
  const page = await beside.context().newPage();
  // Swaps everything from '#' on for the new hash. An address without '#' would stay as it is.
  await page.goto(beside.url().replace(/#.*/, `#${hash}`));
  return page;
}

test('a verifier signs in once for all tabs, and signs out of all of them', async () => {
  const first = await openPage('site');
  await signIn(first);
  await first.getByRole('button', { name: 'Sign Out' }).waitFor();
  const second = await openTab(first, SHOWROOM);
  await camera(second, 'Front Door').waitFor();
  await expect.poll(() => second.getByRole('region').count()).toBe(2);

  await first.getByRole('button', { name: 'Sign Out' }).click();
  await first.getByLabel('Email').waitFor();
  // Nothing is clicked in the second tab; it has to learn of the sign-out by itself.
  await second.getByText('Your session has ended.').waitFor();
});

test('a verifier who signs in at an expired link gets to its cameras, watches, records and plays a clip', async () => {
  const page = await openPage('site', `${SHOWROOM}?vv=1&email=070073065070&auth_token=gone`);
  // The value of email in the link must not turn up in the sign-in form.
  await expect.poll(() => page.getByLabel('Email').inputValue()).toBe('');
  await signIn(page);
  await camera(page, 'Office Door').getByRole('button', { name: 'View Live Stream' }).click();
  await play(page);
  await page.getByRole('button', { name: 'View Alarm' }).click();
  await play(page);

  await flip('speed', { factor: 0 });
  const clips = page.getByText('Alarm', { exact: true });
  // One clip exists before recording. The count must reach two after the refresh, which shows that
  // the recording was added.
  await expect.poll(() => clips.count()).toBe(1);
  await camera(page, 'Front Door').getByRole('button', { name: 'RECORD' }).click();
  await page.getByRole('button', { name: 'Refresh Clips' }).click();
  await expect.poll(() => clips.count()).toBe(2);
  await clips.first().click();
  await play(page);
});

test('a link signs nobody in: other pages ask for a sign-in, and "Back" leads to the cameras without one', async () => {
  const page = await openPage('site');
  const move = (hash: string) => page.goto(page.url().replace(/#.*/, `#${hash}`));
  await move(`${SHOWROOM}?vv=1&email=070073065070&auth_token=${await tokenIn(page)}`);
  await camera(page, 'Front Door').waitFor();
  await move('/app/dealers/741/dashboard');
  await page.getByLabel('Email').waitFor();
  await page.goBack();
  await camera(page, 'Front Door').waitFor();
});

test('a link opened in another user’s tab counts only for its cameras, and its token leaves the address', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dashboard');
  const token = await tokenIn(page);
  // Collects the token of each call for the camera information. Repeats collapse in the set, and a
  // call without a token would add null, so the final comparison fails if even one call used
  // something else.
  const speakers = new Set<string | null>();
  page.on('request', (call) => {
    if (call.url().includes('video_verification_info'))
      speakers.add(new URL(call.url()).searchParams.get('auth_token'));
  });
  await page.goto(page.url().replace(/#.*/, `#${SHOWROOM}?vv=1&email=070073065070&auth_token=${token}`));
  await camera(page, 'Front Door').waitFor();
  expect(page.url()).toMatch(/5022\?vv=1$/);
  // The token is gone from the address by now, yet a reload, and later going back and forward,
  // must still lead to the cameras.
  await page.reload();
  await camera(page, 'Front Door').waitFor();
  await page.goBack();
  await page.getByRole('heading', { name: 'Customers' }).waitFor();
  await page.goForward();
  await camera(page, 'Front Door').waitFor();
  expect([...speakers]).toEqual([token]);

  // With the verifier's session revoked, the cameras still open, and the other user's own page
  // behind them is unaffected.
  await flip('session', { email: 'verify@example.com', action: 'revoke' });
  await page.reload();
  await camera(page, 'Front Door').waitFor();
  await page.goBack();
  await page.getByRole('heading', { name: 'Customers' }).waitFor();
});

test('the page with the cameras stays while the cloud does not answer, and closes when the alarm ends', async () => {
  const page = await openPage('site', SHOWROOM);
  // Installed before the sign-in, so that the timers of the camera page run on this clock and 30
  // seconds can be skipped at once.
  await page.clock.install();
  await signIn(page);
  await camera(page, 'Front Door').waitFor();
  const asked = () => page.waitForResponse((answer) => answer.url().includes('video_verification_info'));

  await flip('calls', { path: 'video_verification_info', status: 500 });
  // asked() comes first in the list, so it is listening before the clock jumps and sets off the
  // next call.
  await Promise.all([asked(), page.clock.fastForward(30_000)]);
  // Using the page after the failed call proves that it is still there and still works.
  await page.getByText('View All Cameras').click();
  await camera(page, 'Sales Floor').waitFor();
  await flip('alarm', { id: 5022, on: false });
  await Promise.all([asked(), page.clock.fastForward(30_000)]);
  await page.getByText('The selected system is currently not in alarm').waitFor();
});
