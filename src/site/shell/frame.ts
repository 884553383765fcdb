import { log } from '@/common/lib/log';
import { useCurrentState } from '@/common/router/router';
import { useNewHours } from '@/common/session/use-new-hours';
import { UserService } from '@/common/session/user-service';
import { toggleStateService } from '@/common/widgets/toggle-state-service';
import { useEventListener } from '@vueuse/core';
import { ref, watch } from 'vue';
import { NewsItemsService, unreadNews } from '../news/news-items-service';
import { usePageTitle } from './page-title';

/** The phone has opened the site for one piece of work. Known from the first address to the end of the session. */
export const headless = ref(false);

/** Who was offered news since the page was loaded. */
let reader: unknown;

/** An item gets one page load of this browser to be seen in. */
async function offerNews(): Promise<void> {
  const item = await NewsItemsService.getNewestUnseenActiveItem();
  if (!item) return;
  unreadNews.value = item;
  NewsItemsService.addToShownItems(item);
}

/** The second click of a double click belongs to what the first one hit. Where that is gone, it would begin something. */
function dropLateClicks(): void {
  const state = useCurrentState();
  let page = state.value.name;
  let button: Element | null = null;
  function judge(event: MouseEvent): void {
    const hit = (event.target as Element).closest('a, button');
    const isLate = event.detail > 1 && (state.value.name !== page || (hit && hit !== button));
    if (isLate) {
      event.preventDefault();
      event.stopPropagation();
      return;
    }
    page = state.value.name;
    button = hit;
  }
  useEventListener('click', judge, { capture: true });
}

/** What the frame does for every page in it. */
export function useApp() {
  const state = useCurrentState();
  dropLateClicks();
  useNewHours();

  usePageTitle();
  watch(state, () => scrollTo(0, 0), { flush: 'post' });
  toggleStateService.restoreState(document.body);
  headless.value = state.value.extra.headless !== undefined;
  const showsAllNews = state.value.name === 'app.newsitems';
  const me = UserService.user?.id;
  if (me !== reader) unreadNews.value = null;
  if (me !== reader && !headless.value && !showsAllNews) {
    reader = me;
    offerNews().catch(log.error);
  }

  return { state };
}
