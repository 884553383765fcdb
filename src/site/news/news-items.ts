import { createOnce } from '@/common/api/create-once';
import type { NewsItem } from '@/common/api/news';
import { saveEdits } from '@/common/api/save-edits';
import { setting } from '@/common/config/environment';
import { NEWS_ITEMS } from '@/common/config/features';
import { PROPS } from '@/common/config/props';
import { trusted } from '@/common/filters/links';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { whileSaving } from '@/common/forms/while-saving';
import { lastRun } from '@/common/lib/last-run';
import { noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named, showFailure } from '@/common/ui/failures';
import { keepDraft, hasDraft, takeDrafts } from '@/common/ui/leaving';
import { openDialog } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { endOf, lastDays, localTimeOf, type Range } from '@/common/widgets/local-days';
import { computed, reactive, ref, watch } from 'vue';
import NewsItemView from './news-item-view.vue';
import { NewsItemsService, unreadNews } from './news-items-service';

const PICTURES = {
  news: setting('newsPictureUrl', `${PROPS.imageApiUrl}/Uploads/news/news.png`),
  alert: setting('newsAlertPictureUrl', `${PROPS.imageApiUrl}/Uploads/news/alert.png`),
};

/** An item in the editor. An empty `end_date` means that it has no end. */
export type Draft = Partial<NewsItem> & Pick<NewsItem, 'title' | 'message' | 'start_date' | 'end_date'>;

/** The beginning of today, in local time. */
const today = () => lastDays(1).from;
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
const toDraft = (item: NewsItem): Draft => ({ ...item, end_date: hasNoEnd(item) ? '' : item.end_date });
const toSend = ({ end_date, ...item }: Draft) => ({
  ...item,
  end_date: end_date || new Date(NEWS_ITEMS.NO_END_DATE_EPOCH).toISOString(),
});
const isSameTime = (one: string, other: string) => Date.parse(one) === Date.parse(other);
const startOfDay = (localTime: string) => localTime && `${localTime.slice(0, 10)}T00:00:00.000Z`;
/** The days are compared, too, as a copy may differ from its original only in these. */
const isSame = (one: Draft, other: Draft) =>
  one.title === other.title &&
  one.message === other.message &&
  isSameTime(one.start_date, other.start_date) &&
  isSameTime(one.end_date, other.end_date);

/** A new item is kept as a whole, because a copied one contains more than was typed. */
const BEGUN = 'new news item';

/** The maker's announcements. Everybody can read them, the maker's news editors can write them. */
export function useNewsItems(form: Form) {
  const isEditor = UserService.canEditNewsItems();
  const curNewsItem = ref(blank());
  const state = ref<'default' | 'new' | 'edit'>('default');
  /** Counts the opened items. Each gets new fields, so that no text of one item appears in the next. */
  const opened = ref(0);
  const beginOpen = lastRun();

  const newsItems = useReading(
    'news items',
    async () => {
      const items = await (isEditor ? NewsItemsService.read() : NewsItemsService.getActive());
      return items.toSorted((a, b) => b.id - a.id);
    },
    { failed: 'Unable to retrieve news.' },
  );
  watch(
    () => newsItems.value!,
    (items) => {
      void NewsItemsService.markAllRead(items);
      // Opens the item whose unsaved text was kept when the last session ended.
      const awaited = items.find(({ id }) => hasDraft(id));
      if (awaited) void editNewsItem(awaited);
    },
    { once: true },
  );

  function edit(item: Draft, as: typeof state.value): void {
    noteRead(item);
    curNewsItem.value = item;
    state.value = as;
    opened.value++;
    beginOpen();
    form.pristine();
  }
  const close = () => edit(blank(), 'default');
  function reset(): Promise<void> {
    close();
    return newsItems.read();
  }

  let what = '';
  let saving: Promise<unknown> | undefined;
  const editor = useEditor(form, {
    mayEdit: isEditor,
    async write() {
      const isNew = state.value === 'new';
      what = isNew ? 'created' : 'saved';
      saving = isNew ? named('Unable to create news item', create()) : update(curNewsItem.value);
      await saving;
      void newsItems.read();
    },
    name: () => curNewsItem.value.title || 'The news item',
    of: () => curNewsItem.value.id ?? state.value,
    failed: 'Unable to save news item',
    saved: () => `Successfully ${what} news item`,
    leave: close,
  });

  const [begun] = takeDrafts<Draft>(BEGUN);
  if (begun) edit(begun, 'new');
  const take = () => (state.value === 'new' ? [curNewsItem.value] : []);
  keepDraft(BEGUN, take);

  const update = (draft: Draft) =>
    saveEdits(`news ${draft.id}`, draft, {
      read: async () => toDraft(await NewsItemsService.read(draft.id!)),
      write: async (next) => {
        await NewsItemsService.update(toSend(next));
      },
    });
  function create(): Promise<unknown> {
    const { value: draft } = curNewsItem;
    const sent = { ...toSend(draft), image_url: draft.image_url || PICTURES.news };
    return createOnce(draft, sent, {
      like: ['news item', draft.title],
      create: NewsItemsService.create,
      find: async (before) => (await NewsItemsService.read()).find((item) => isSame(before, item)),
      update: ({ id }) => NewsItemsService.update({ ...sent, id }),
    });
  }

  /** Reads the item again before it opens, as the list may be outdated. */
  async function fetchInto(id: number, as: 'new' | 'edit', draft: (item: NewsItem) => Draft): Promise<void> {
    if (!(await editor.mayLeave())) return;
    const isLate = beginOpen();
    try {
      await Promise.allSettled([saving]); // it may be about this item
      const item = await NewsItemsService.read(id);
      if (isLate()) return;
      edit(draft(item), as);
      scrollTo(0, 0);
    } catch (failure) {
      if (isLate()) return;
      close();
      showFailure(failure, 'Unable to get news item');
    }
  }

  const editNewsItem = ({ id }: NewsItem) => fetchInto(id, 'edit', toDraft);
  const openNewsItemView = (item: NewsItem) => openDialog(NewsItemView, { item });

  /**
   * A date as its field needs it. An item is shown from the beginning of its first day to the end of its last, in local
   * time.
   */
  const day = (field: 'start_date' | 'end_date', end: keyof Range) =>
    computed({
      get: () => startOfDay(localTimeOf(curNewsItem.value[field])),
      set: (localTime) => {
        curNewsItem.value[field] = endOf(localTime, end);
      },
    });

  return reactive({
    isEditor,
    newsItems,
    curNewsItem,
    state,
    opened,
    startDate: day('start_date', 'from'),
    endDate: day('end_date', 'to'),
    openNewsItemView,
    disableNewsItemsFields: () => !isEditor || state.value === 'default' || form.isReadonly,

    async newsItemClick(item: NewsItem): Promise<void> {
      const link = trusted(item.news_link);
      if (isEditor) await editNewsItem(item);
      else if (link) open(link, '_blank', 'noopener,noreferrer');
      else await openNewsItemView(item);
    },
    copyNewsItem: ({ id }: NewsItem) =>
      fetchInto(id, 'new', (now) => {
        const { id: _, ...rest } = now;
        return { ...rest, start_date: today(), end_date: '' };
      }),
    async newNewsItem(): Promise<void> {
      if (await editor.mayLeave()) edit(blank(), 'new');
    },
    cancelNewsItemEdit: reset,

    save: () => editor.save(),
    deleteNewsItem: () =>
      whileSaving(form, async () => {
        await named('Unable to delete news item', NewsItemsService.delete(curNewsItem.value.id!));
        alerts.push({ type: 'success', text: 'Successfully deleted news item' });
        await reset();
      }),

    toggleAlertGraphic: () => form.control('image_url')?.change(PICTURES.alert),
    /** Shows the item in the banner, for a preview. */
    viewPopOver() {
      const { start_date, title, message } = curNewsItem.value;
      unreadNews.value = { start_date, title, message };
    },
  });
}
