/*
 * Checks how typed text outlasts a reload, an update or an ended session, and when a fetched page
 * counts as a new version. The tests of restoring put a `typed` entry in place, call
 * `restoreAfterReload` as the next start would, and look at which drafts, return place or alerts
 * come back. Alerts and the return place outlive a single test, so the tests that rely on them
 * reset them by hand.
 */
import { browserCipher } from '@/common/device/cipher';
import { tabStore } from '@/common/device/tab-store';
import { toText } from '@/common/lib/as-text';
import { isAtWork } from '@/common/lib/hold-page';
import { forgetUser } from '@/common/lib/service';
import { changeHandlers, useRouter } from '@/common/router/current';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved, takeDrafts, waitForScreen } from '@/common/ui/leaving';
import { afterEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { dropStoredDrafts, isOutdated, restoreAfterReload, storeDrafts, storeUntilSignIn } from './new-version';
import { returnPlace, setReturnPlace } from './return-place';
import { UserService } from './user-service';

afterEach(() => {
  vi.unstubAllGlobals();
  tabStore.clear();
});

const pageWith = (file: string) => `<title>Tradewell</title><script type="module" src="./assets/${file}"></script>`;

// A page counts as new only if it has a module script and lacks the name of the running one. The
// gateway's page fails the first condition, and a failed request is taken as no new version.
test.each([
  ['the one that runs', async () => new Response(pageWith('index-1.js')), false],
  ['another one', async () => new Response(pageWith('index-2.js')), true],
  ['a page of the gateway', async () => new Response('<h1>We will be back soon</h1>'), false],
  ['no answer', async () => Promise.reject(new TypeError('Failed to fetch')), false],
])('only another page is a new version: %s', async (_, fetch, isNew) => {
  vi.stubGlobal('document', new DOMParser().parseFromString(pageWith('index-1.js'), 'text/html'));
  vi.stubGlobal('fetch', fetch);
  expect(await isOutdated()).toBe(isNew);
});

// The tab keeps the same email in every row, so the second row fails on the email and the third on
// the address.
test.each([
  ['the same person at the same place', 'tess@example.com', location.href, ['Boat House']],
  ['another person', 'ann@example.com', location.href, []],
  ['another place', 'tess@example.com', `${location.href}#/elsewhere`, []],
])('typed text that outlasts a reload is for its own place: %s', (_, email, address, found) => {
  useRouter({ vueRouter: { isReady: async () => {} } });
  tabStore.set('email', 'tess@example.com');
  tabStore.set('typed', toText({ address, email, typed: [['name', ['Boat House']]] }));
  restoreAfterReload();
  expect(takeDrafts('name')).toEqual(found);
});

test('an app that is closed while its user signs in again still has their text at the next start', async () => {
  vi.useFakeTimers();
  useRouter({ vueRouter: { isReady: async () => {} } });
  // Leaves the text readable, so that it can be moved from `localStorage` to the tab store below.
  vi.spyOn(browserCipher, 'encrypt').mockImplementation(async (text) => text);
  const email = 'tess@example.com';
  setReturnPlace({ next: 'edit', nextParams: {}, typed: [['name', ['Boat House']]], email });
  const storing = storeUntilSignIn();
  await vi.advanceTimersByTimeAsync(1000);
  // An email alone does not end the waiting, as `UserService.user` is still unset. The second
  // pass, after 5000 ms, stores the text again and leaves this email out. With it, the next start,
  // whose tab has no email, would not accept the text.
  tabStore.set('email', email); // the sign-in begins
  await vi.advanceTimersByTimeAsync(9000);
  await storing;
  vi.useRealTimers();
  tabStore.clear();
  setReturnPlace();
  tabStore.set('typed', localStorage.getItem('typed')!);
  restoreAfterReload();
  expect(returnPlace()).toMatchObject({ email, typed: [['name', ['Boat House']]] });
  setReturnPlace();
  localStorage.clear();
});

test('the browser asks about unsaved text until that is stored, whoever looks for running work meanwhile', async () => {
  vi.spyOn(browserCipher, 'encrypt').mockResolvedValue('');
  const screen = effectScope();
  screen.run(() => guardUnsaved({ isUnsaved: () => true, keep: { name: () => 'name', take: () => ['Boat House'] } }));
  // `dispatchEvent` returns false once a listener has called `preventDefault`, which is how a page
  // makes the browser ask.
  const asks = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  // `isAtWork` runs first in each pair, so a side effect of it would show in the second value.
  expect([isAtWork(), asks()]).toEqual([false, true]);
  await storeDrafts();
  expect([isAtWork(), asks()]).toEqual([false, false]);
  dropStoredDrafts();
  expect(asks()).toBe(true);
  screen.stop();
});

test('text that waits for another screen outlasts an update', async () => {
  useRouter({ vueRouter: { isReady: async () => {} } });
  const place = { next: 'edit', nextParams: { id: '7' } };
  waitForScreen({ ...place, typed: [['name', ['Boat House']]] });
  vi.spyOn(browserCipher, 'encrypt').mockResolvedValue('');
  await storeDrafts();
  forgetUser(); // the reload
  restoreAfterReload();
  // Opening the screen with the same `next` and `nextParams` hands over the waiting text.
  changeHandlers.opened({ ...place, current: 'home', currentParams: {}, extra: {} });
  expect(takeDrafts('name')).toEqual(['Boat House']);
});

test.each([
  ['the same person', 41003, ['Mill could not be saved']],
  ['another person', 41004, []],
])('a save has failed, and the sign-in page was updated since: %s signs in and is told %j', (_, id, told) => {
  alerts.length = 0;
  useRouter({ vueRouter: { isReady: async () => {} } });
  const failed = [{ text: 'Mill could not be saved', place: { next: 'customer', nextParams: {}, typed: [] } }];
  tabStore.set('typed', toText({ address: location.href, lastUser: 41003, typed: [], failed }));
  restoreAfterReload();
  // No email was stored, so the failure is held back until it is known who signs in.
  expect(alerts).toEqual([]);
  UserService.setUser({ id, email: 'tess@example.com', accessible_type: 'Dealer', accessible_id: 741 });
  expect(alerts.map(({ text }) => text)).toEqual(told);
});
