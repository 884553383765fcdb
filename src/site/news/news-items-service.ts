import { type NewsItem, NewsItems } from '@/common/api/news';
import { log } from '@/common/lib/log';
import { ref } from 'vue';

/** The news item in the banner at the top of every page. */
type Headline = Pick<NewsItem, 'title'> & Partial<NewsItem>;
export const unreadNews = ref<Headline | null>(null);

/** The ids of the items that this browser has shown, whoever the user was. */
const KEY = 'shownNewsItems';
const shown = () => (localStorage.getItem(KEY) || undefined)?.split(',').map(Number) ?? [];

const hasBegun = ({ start_date }: NewsItem) => Date.parse(start_date) < Date.now();
const isCurrent = (item: NewsItem) => hasBegun(item) && Date.parse(item.end_date) > Date.now();

function read(): Promise<NewsItem[]>;
function read(id: number): Promise<NewsItem>;
function read(id?: number) {
  return id === undefined ? NewsItems.getAll() : NewsItems.getItem({ news_item_id: id });
}

/** The maker's announcements to its dealers. */
export const NewsItemsService = {
  read,
  create: (item: Partial<NewsItem>) => NewsItems.post(item),
  update: (item: Partial<NewsItem>) => NewsItems.put(item),
  delete: (id: number) => NewsItems.delete({ news_item_id: id }),

  /** The newest first. */
  async getActive(): Promise<NewsItem[]> {
    const items = await read();
    return items.filter(isCurrent).sort((a, b) => Date.parse(b.created_at) - Date.parse(a.created_at));
  },
  async getNewestUnseenActiveItem(): Promise<NewsItem | null> {
    const active = await NewsItemsService.getActive();
    const seen = shown();
    return active.find(({ id }) => !seen.includes(id)) ?? null;
  },

  addToShownItems({ id }: Pick<NewsItem, 'id'>): void {
    const seen = shown();
    if (!seen.includes(id)) localStorage.setItem(KEY, [...new Set([...seen, id])].join(','));
  },
  /**
   * Marks all items as read that have begun. Later ones will still appear in the banner. `known` saves reading the
   * items.
   */
  async markAllRead(known?: readonly NewsItem[]): Promise<void> {
    const items = known ?? (await read().catch(log.error)) ?? [];
    for (const item of items) if (hasBegun(item)) NewsItemsService.addToShownItems(item);
  },
};
