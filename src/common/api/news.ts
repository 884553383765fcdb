import { del, get, type Open, post, put, resource } from './resource';

/** An announcement of the maker to all dealers. */
export interface NewsItem {
  id: number;
  title: string;
  /** Markup. */
  message: string;
  image_url: string | null;
  news_link: string | null;
  /** It is current between the two. */
  start_date: string;
  end_date: string;
  category: string;
  created_at: string;
  /** It is shown as a warning. */
  alert: boolean;
}

export const NewsItems = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/NewsItems/:news_item_id',
  actions: {
    post: post<Open, Partial<NewsItem>>(),
    getAll: get<NewsItem[]>(undefined, { list: true }),
    getItem: get<NewsItem>(),
    put: put<Open, Partial<NewsItem>>({ news_item_id: '@id' }),
    delete: del(),
  },
});
