/*
 * Lets clients read, write and delete news items, which form one list that is not divided by
 * dealer. Reading is open to every login that is not a customer's, while changes need
 * canEditNewsItems. POST and PUT share written, which fills in and checks an item, and the
 * handlers then store the result.
 */
import type { NewsItem } from '@/common/api/news';
import { notFound, refuse } from '../core/errors';
import { check, required, applyFields } from '../core/records';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { news } from '../world/dealers/news';

const service = routeGroup();
const PATH = '/api/v1/NewsItems';

function itemOf(call: Call): NewsItem {
  const item = call.var.world.of(news).get(call.req.param('id'));
  if (!item) throw notFound();
  return item;
}

/** Everybody but app users may read the news. They get all items, and choose the current ones themselves. */
function reader(call: Call): void {
  if (call.var.caller.login.accessible_type === 'Customer') throw refuse(403, 'You are not allowed to do this.');
}
service.get(PATH, (call) => {
  reader(call);
  return call.json([...call.var.world.of(news)]);
});
service.get(`${PATH}/:id`, (call) => {
  reader(call);
  return call.json(itemOf(call));
});

/**
 * Changes the item it is given, so callers must pass a fresh or copied one.
 */
async function written(call: Call, item: NewsItem): Promise<NewsItem> {
  applyFields(item, await bodyOf(call), ['created_at']);
  const isNoDate = (value: unknown) => Number.isNaN(Date.parse(String(value))) && 'is no date';
  // The fields are applied before this, so the end is compared with the new start. It must be
  // later: the same moment for both is refused. If the start is no date, that comparison with NaN
  // is false and only the start is reported.
  check(item, {
    title: [required],
    message: [required],
    image_url: [required],
    start_date: [required, isNoDate],
    end_date: [required, isNoDate, (end) => Date.parse(String(end)) <= Date.parse(item.start_date) && 'is too early'],
  });
  return item;
}

service.post(PATH, async (call) => {
  call.var.caller.must('canEditNewsItems');
  const blank: NewsItem = {
    id: 0,
    title: '',
    message: '',
    image_url: null,
    news_link: null,
    start_date: '',
    end_date: '',
    category: 'NewsItem',
    created_at: new Date(call.var.world.clock.now()).toISOString(),
    alert: false,
  };
  // The placeholder id is dropped, along with any the client sent, before the item is added.
  const { id: _, ...item } = await written(call, blank);
  return call.json(call.var.world.of(news).add(item), 201);
});
service.put(`${PATH}/:id`, async (call) => {
  call.var.caller.must('canEditNewsItems');
  // Works on a copy, since a body that fails the check would otherwise leave the stored item half
  // changed.
  return call.json(call.var.world.of(news).put(await written(call, { ...itemOf(call) })));
});
service.delete(`${PATH}/:id`, (call) => {
  call.var.caller.must('canEditNewsItems');
  call.var.world.of(news).delete(itemOf(call).id);
  return call.json({});
});

export default service;
