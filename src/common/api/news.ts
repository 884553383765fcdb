import { del, get, type UntypedRecord, post, put, resource } from './resource';

/** An announcement of the maker to all dealers. */
export interface NewsItem {
  id: number;
  title: string;
  /** Markup. */
  message: string;
  image_url: string | null;
  news_link: string | null;
  /** The item is shown between these dates. */
  start_date: string;
  end_date: string;
  category: string;
  created_at: string;
  /** Shown as a warning. */
  alert: boolean;
}

export const NewsItems = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/NewsItems/:news_item_id',
  actions: {
    post: post<UntypedRecord, Partial<NewsItem>>(),
    getAll: get<NewsItem[]>(undefined, { list: true }),
    getItem: get<NewsItem>(),
    put: put<UntypedRecord, Partial<NewsItem>>({ news_item_id: '@id' }),
    delete: del(),
  },
});
