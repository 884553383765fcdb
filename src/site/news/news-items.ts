import { createOnce } from '@/common/api/create-once';
import type { NewsItem } from '@/common/api/news';
import { setting } from '@/common/config/environment';
import { NEWS_ITEMS } from '@/common/config/features';
import { PROPS } from '@/common/config/props';
import { trusted } from '@/common/filters/links';
import type { Form } from '@/common/forms/form';
import { dateTimeForceUTC, dateTimeStringToISOString } from '@/common/lib/dates';
import { lastRun } from '@/common/lib/last-run';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { mayLeave } from '@/common/ui/leaving';
import { openDialog } from '@/common/ui/popups';
import { computed, reactive, ref, shallowRef } from 'vue';
import NewsItemView from './news-item-view.vue';
import { NewsItemsService, unreadNews } from './news-items-service';

const PICTURES = {
  news: setting('newsPictureUrl', `${PROPS.imageApiUrl}/Uploads/news/news.png`),
  alert: setting('newsAlertPictureUrl', `${PROPS.imageApiUrl}/Uploads/news/alert.png`),
};

/** An item in the editor. An empty end means none. */
export type Draft = Partial<NewsItem> & Pick<NewsItem, 'title' | 'message' | 'start_date' | 'end_date'>;

/** The day that it is in UTC, from its first moment here. */
function today(): string {
  const now = new Date();
  return new Date(now.getUTCFullYear(), now.getUTCMonth(), now.getUTCDate()).toISOString();
}
const blank = (): Draft => ({
  title: '',
  message: '',
  image_url: null,
  news_link: null,
  start_date: today(),
  end_date: '',
  category: 'NewsItem',
});

const hasNoEnd = ({ end_date }: NewsItem) => new Date(end_date) > new Date(2999, 0, 1);
const toSend = ({ end_date, ...item }: Draft) => ({
  ...item,
  end_date: end_date || new Date(NEWS_ITEMS.NO_END_DATE_EPOCH).toISOString(),
});

const tell = (text: string) => (failure: unknown) => void alerts.push({ type: 'error', text, json: failure });

/** The maker's announcements: to read for everybody, to write for its news editors. */
export function useNewsItems(form: Form) {
  const isEditor = UserService.canEditNewsItems();
  /** Nothing until they are there. */
  const newsItems = shallowRef<NewsItem[]>();
  const hasFailed = ref(false);
  const curNewsItem = ref(blank());
  const state = ref<'default' | 'new' | 'edit'>('default');
  /** Counts what was opened: each item has fields of its own, so nothing of one stands in the next. */
  const opened = ref(0);
  const beginLoad = lastRun();
  const beginOpen = lastRun();
  const isUnsaved = () => form.dirty;

  async function getNewsItems(isFirstLoad = false): Promise<void> {
    const isLate = beginLoad();
    hasFailed.value = false;
    try {
      const items = await (isEditor ? NewsItemsService.read() : NewsItemsService.getActive());
      if (isLate()) return;
      newsItems.value = items.toSorted((a, b) => b.id - a.id);
      if (isFirstLoad) await NewsItemsService.markAllRead(items);
    } catch (failure) {
      if (isLate()) return;
      newsItems.value = undefined;
      hasFailed.value = true;
      tell('Unable to retrieve news.')(failure);
    }
  }

  function edit(item: Draft, as: typeof state.value): void {
    curNewsItem.value = item;
    state.value = as;
    opened.value++;
    beginOpen();
    form.pristine();
  }
  const close = () => edit(blank(), 'default');
  const reset = () => {
    close();
    return getNewsItems();
  };

  /** Opens the item as it is now, not as the list has it. */
  async function fetchInto(id: number, as: 'new' | 'edit', draft: (item: NewsItem) => Draft): Promise<void> {
    if (!(await mayLeave(isUnsaved))) return;
    const isLate = beginOpen();
    try {
      const item = await NewsItemsService.read(id);
      if (isLate()) return;
      edit(draft(item), as);
      scrollTo(0, 0);
    } catch (failure) {
      if (isLate()) return;
      close();
      tell('Unable to get news item')(failure);
    }
  }

  /** What was typed stays when the cloud refuses it. Who has opened another item meanwhile keeps that. */
  async function write(work: Promise<unknown>, done: string, failed: string): Promise<void> {
    const written = opened.value;
    form.isReadonly = true;
    try {
      await work;
    } catch (failure) {
      tell(failed)(failure);
      return;
    } finally {
      form.isReadonly = false;
    }
    alerts.push({ type: 'success', text: done });
    if (opened.value === written) close();
    await getNewsItems();
  }

  const openNewsItemView = (item: NewsItem) => openDialog(NewsItemView, { item });

  /** A day as its field has it: a text that reads the same everywhere. The item holds the moment it begins here. */
  const day = (field: 'start_date' | 'end_date') =>
    computed({
      get: () => curNewsItem.value[field] && dateTimeStringToISOString(new Date(curNewsItem.value[field])),
      set: (face) => {
        curNewsItem.value[field] = face && dateTimeForceUTC(new Date(face)).toISOString();
      },
    });

  return reactive({
    isEditor,
    newsItems,
    hasFailed,
    curNewsItem,
    state,
    opened,
    startDate: day('start_date'),
    endDate: day('end_date'),
    getNewsItems,
    openNewsItemView,
    disableNewsItemsFields: () => !isEditor || state.value === 'default' || form.isReadonly,

    async newsItemClick(item: NewsItem): Promise<void> {
      const link = trusted(item.news_link);
      if (isEditor)
        await fetchInto(item.id, 'edit', (now) => ({ ...now, end_date: hasNoEnd(now) ? '' : now.end_date }));
      else if (link) open(link, '_blank', 'noopener,noreferrer');
      else await openNewsItemView(item);
    },
    copyNewsItem: ({ id }: NewsItem) =>
      fetchInto(id, 'new', (now) => {
        const { id: _, ...rest } = now;
        return { ...rest, start_date: today(), end_date: '' };
      }),
    async newNewsItem(): Promise<void> {
      if (await mayLeave(isUnsaved)) edit(blank(), 'new');
    },
    cancelNewsItemEdit: reset,

    createNewsItem(): Promise<void> {
      const { value: draft } = curNewsItem;
      const sent = { ...toSend(draft), image_url: draft.image_url || PICTURES.news };
      const creating = createOnce(draft, sent, {
        create: NewsItemsService.create,
        find: async ({ title, message }) =>
          (await NewsItemsService.read()).find((item) => item.title === title && item.message === message),
        update: ({ id }) => NewsItemsService.update({ ...sent, id }),
      });
      return write(creating, 'Successfully created news item', 'Unable to create news item');
    },
    saveNewsItem: () =>
      write(
        NewsItemsService.update(toSend(curNewsItem.value)),
        'Successfully saved news item',
        'Unable to save news item',
      ),
    deleteNewsItem: () =>
      write(
        NewsItemsService.delete(curNewsItem.value.id!),
        'Successfully deleted news item',
        'Unable to delete news item',
      ),

    toggleAlertGraphic() {
      curNewsItem.value.image_url = PICTURES.alert;
    },
    /** As every page will show it. */
    viewPopOver() {
      const { start_date, title, message } = curNewsItem.value;
      unreadNews.value = { start_date, title, message };
    },
  });
}
