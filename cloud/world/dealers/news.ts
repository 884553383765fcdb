/*
 * Fills the news table and stores the two pictures that its items show. The items differ in their
 * dates, so that there is one that is running, one that has yet to start, one that is over and one
 * without an end. All dates but the endless one are relative to the world.
 */
import type { NewsItem } from '@/common/api/news';
import { addressOf, drawing, files } from '../../core/files';
import { Table, type World } from '../../core/world';

/** The end date of a news item without one. */
const NEVER = '3000-01-01T18:00:00.000Z';
/**
 * Each key becomes the file name and, in capitals, the text of the drawing. The items write these
 * paths out, so a renamed key needs the same change there.
 */
const PICTURES = { news: 212, alert: 8 };

export function news(world: World): Table<NewsItem> {
  for (const [name, hue] of Object.entries(PICTURES))
    world.of(files).put(`/Uploads/news/${name}.png`, drawing(name.toUpperCase(), hue, 300, 300));

  // `created` and `starts` count days back, so a negative number lies ahead: -1 starts tomorrow.
  // `fields` is spread last and can replace any default, such as the picture.
  const item = (id: number, created: number, starts: number, end: string, fields: Partial<NewsItem>): NewsItem => ({
    id,
    title: '',
    message: '',
    image_url: addressOf('/Uploads/news/news.png'),
    news_link: null,
    start_date: world.daysAgo(starts),
    end_date: end,
    category: 'NewsItem',
    created_at: world.daysAgo(created),
    alert: false,
    ...fields,
  });
  return new Table<NewsItem>(110001, [
    item(110001, 1, 1, world.daysAgo(-30), {
      title: 'Firmware 214 is ready for all ZN panels',
      message:
        '<p>It brings <b>faster arming</b> over cellular and mends two faults of the keypad bus.</p><ul><li>Update from "Tools", "Bulk Remote Update".</li><li>Panels older than 2014 stay on 202.</li></ul>',
      news_link: 'https://news.example/firmware-214',
    }),
    item(110002, 0, -1, world.daysAgo(-60), {
      title: 'Training dates for the new season',
      message: '<p>Places are given in the order of application.</p>',
    }),
    item(110003, 40, 40, world.daysAgo(10), {
      title: 'The portal moves to another address',
      message: '<p>Please change your bookmarks.</p>',
      news_link: 'https://news.example/new-address',
    }),
    item(110004, 20, 20, NEVER, {
      title:
        'Service of the 3G network ends: communicators that are affected, what becomes of them and where to find the list of yours',
      message:
        '<p>All communicators of that kind stop reporting. The list is under <i onclick="alert(1)">Cellular Sunset</i>.</p>',
      image_url: addressOf('/Uploads/news/alert.png'),
      alert: true,
    }),
  ]);
}
