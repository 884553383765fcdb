/*
 * Runs the news editor and its service against a test cloud, whose `fetch` takes the place of the
 * real transport. `open` signs a user in, builds the editor and waits for the first list, so its
 * callers begin with loaded items. Storage, services, alerts and cloud are shared by the tests and
 * therefore reset before each one. A failure is arranged with `turn('calls', …)` before the save
 * that should meet it.
 */
import { transport } from '@/common/api/http';
import { resetServices } from '@/common/lib/service';
import { LoginService } from '@/common/sign-in/login-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { testCloud } from '../../../cloud/core/testing';
import { useNewsItems } from './news-items';
import { NewsItemsService } from './news-items-service';

const { fetch, turn, as } = testCloud();
transport.send = fetch;
/**
 * Lies after the start of 2999, so the editor takes it for no end and shows an empty date. Saving
 * puts the far date back.
 */
const NEVER = '3000-01-01T18:00:00.000Z';

beforeEach(async () => {
  localStorage.clear();
  resetServices();
  alerts.length = 0;
  vi.stubGlobal('scrollTo', () => {});
  await turn('reset');
});
// Two tests fake the date and leave it so. Without this the next test would run at their time.
afterEach(() => void vi.useRealTimers());

async function open(email: string) {
  const { user } = await as(email);
  transport.auth_token = user.authentication_token;
  UserService.setUser(await LoginService.getMyInformation());
  const form = { pristine() {}, set() {}, control() {}, within: () => [], edits: () => [] } as never;
  // No component is mounted here, so the scope owns the watcher and the computed dates instead.
  const news = effectScope().run(() => useNewsItems(form))!;
  await vi.waitFor(() => expect(news.newsItems.value).toBeDefined());
  return news;
}
const ids = (items: readonly { id: number }[] = []) => items.map(({ id }) => id);

test('each current item is offered once, the newest first', async () => {
  transport.auth_token = (await as('admin@example.com')).user.authentication_token;
  // The newest item isn't the one with the highest id: 110001 is offered before 110004.
  for (const id of [110001, 110004]) {
    const item = await NewsItemsService.getNewestUnseenActiveItem();
    expect(item?.id).toBe(id);
    NewsItemsService.addToShownItems(item!);
  }
  expect(await NewsItemsService.getNewestUnseenActiveItem()).toBeNull();
  expect(localStorage.shownNewsItems).toBe('110001,110004');
});

test('items that begin later are still offered to users who have read the news', async () => {
  // Loading the list also marks its items as read, so nothing is left to offer until the date
  // moves on.
  const news = await open('admin@example.com');
  expect(ids(news.newsItems.value)).toEqual([110004, 110001]);
  expect(await NewsItemsService.getNewestUnseenActiveItem()).toBeNull();

  // Only `Date` is faked, so that timers go on in real time. Two days of 86,400,000 ms are enough
  // for 110002 to begin.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 86_400_000 });
  expect((await NewsItemsService.getNewestUnseenActiveItem())?.id).toBe(110002);
});

test('an item without an end is saved without one, and its copy is a new item', async () => {
  const news = await open('kvr.admin@example.org');
  const [endless] = news.newsItems.value!;
  expect(endless).toMatchObject({ id: 110004, end_date: NEVER });

  await news.newsItemClick(endless);
  expect(news).toMatchObject({ state: 'edit', endDate: '' });
  news.curNewsItem.title = 'Mended';
  await news.save();
  expect(await NewsItemsService.read(110004)).toMatchObject({ title: 'Mended', end_date: NEVER });

  // `endless` is still the object from the first list. The copy is titled 'Mended' because
  // `copyNewsItem` reads the item again by its id.
  await news.copyNewsItem(endless);
  await news.save();
  // `save` doesn't wait for the list to be read again, hence the polling: four items and the copy
  // make five.
  await expect.poll(() => news.newsItems.value).toHaveLength(5);
  const [copy] = news.newsItems.value!;
  expect(news.state).toBe('default');
  expect(copy).toMatchObject({ title: 'Mended', end_date: NEVER, alert: true });
  expect(ids(news.newsItems.value)).toEqual([copy.id, 110004, 110003, 110002, 110001]);
});

test('a copy whose creation failed is created by the next try, and the original keeps its dates', async () => {
  const news = await open('kvr.admin@example.org');
  const original = await NewsItemsService.read(110001);
  await news.copyNewsItem(original);
  await turn('calls', { path: 'NewsItems', method: 'POST', status: 0 });
  await news.save();
  await news.save();
  expect(await NewsItemsService.read(110001)).toEqual(original);
  await expect.poll(() => news.newsItems.value!.filter(({ title }) => title === original.title)).toHaveLength(2);
});

test('a refused item is named, and the item that is open by then stays open', async () => {
  const news = await open('kvr.admin@example.org');
  await news.newsItemClick(news.newsItems.value![0]);
  news.curNewsItem.title = 'Mended';
  await turn('calls', { path: 'NewsItems', method: 'PUT', status: 503 });
  // Not awaited yet, so that the user turns to a new item before the outcome is looked at.
  const saving = news.save();
  await news.newNewsItem();
  await saving;
  expect(alerts.at(-1)).toMatchObject({ text: 'Mended could not be saved', action: { label: 'Show' } });
  expect(news.state).toBe('new');
});

test('news for a single day is shown until the end of that day', async () => {
  const news = await open('kvr.admin@example.org');
  await news.newNewsItem();
  Object.assign(news.curNewsItem, { title: 'Closed today', message: '<p>We are closed.</p>' });
  const year = new Date().getFullYear() + 1;
  const day = `${year}-02-03T00:00:00.000Z`;
  // Both fields get the same text but store different times: the start becomes the beginning of
  // that local day, the end its last moment. The getters cut both back to the day, so they read
  // alike.
  news.startDate = news.endDate = day;
  expect([news.startDate, news.endDate]).toEqual([day, day]);
  await news.save();
  // Months count from 0, so 1 is February, and the time is local: `isShownAt(3, 0, 1)` asks at
  // 00:01 on 3 February. The calls set the same clock and must run one after another.
  const isShownAt = async (...time: [number, number, number]) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(year, 1, ...time) });
    return (await NewsItemsService.getActive()).some(({ title }) => title === 'Closed today');
  };
  expect([await isShownAt(2, 23, 59), await isShownAt(3, 0, 1), await isShownAt(3, 23, 59)]).toEqual([
    false,
    true,
    true,
  ]);
  expect(await isShownAt(4, 0, 0)).toBe(false);
});

test('typed text stays after the cloud has refused it', async () => {
  const news = await open('kvr.admin@example.org');
  await news.newNewsItem();
  Object.assign(news.curNewsItem, { title: 'Holidays', message: '<p>We are closed.</p>' });
  // This end lies long before the start, which is today, so the cloud refuses the item.
  news.endDate = '2001-02-03T00:00:00.000Z';
  await news.save();
  expect(alerts).toMatchObject([{ type: 'error', text: 'Unable to create news item' }]);
  expect(news).toMatchObject({ state: 'new', endDate: '2001-02-03T00:00:00.000Z' });
  // The default picture is added only to what is sent, so the draft still has none after the
  // failure.
  expect(news.curNewsItem).toMatchObject({ title: 'Holidays', image_url: null });
});

test("the link of an item opens only web addresses, in a window that can't access this one", async () => {
  const opened = vi.fn<(...args: unknown[]) => void>();
  vi.stubGlobal('open', opened);
  const news = await open('admin@example.com');
  const [, firmware] = news.newsItems.value!;
  await news.newsItemClick(firmware);
  expect(opened.mock.calls).toEqual([['https://news.example/firmware-214', '_blank', 'noopener,noreferrer']]);
});
