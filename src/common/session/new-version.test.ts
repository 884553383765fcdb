import { tabStore } from '@/common/device/tab-store';
import { toText } from '@/common/lib/as-text';
import { useRouter } from '@/common/router/current';
import { takeDrafts } from '@/common/ui/leaving';
import { afterEach, expect, test, vi } from 'vitest';
import { isOutdated, restoreAfterReload } from './new-version';

afterEach(() => {
  vi.unstubAllGlobals();
  tabStore.clear();
});

const pageWith = (file: string) => `<title>Tradewell</title><script type="module" src="./assets/${file}"></script>`;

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
