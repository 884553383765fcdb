import { log } from '@/common/lib/log';
import { useCurrentState } from '@/common/router/router';
import { useCurrentRights } from '@/common/session/use-current-rights';
import { UserService } from '@/common/session/user-service';
import { toggleStateService } from '@/common/widgets/toggle-state-service';
import { useEventListener } from '@vueuse/core';
import { ref, watch } from 'vue';
import { mayUseSite } from '../guard';
import { goHome } from '../login/home';
import { roleAllowsPanel } from '../login/limits';
import { NewsItemsService, unreadNews } from '../news/news-items-service';
import { usePageTitle } from './page-title';

/**
 * Whether the phone app has opened the site for a single task. The first address decides this for the whole session.
 */
export const headless = ref(false);

/** The user to whom news was offered since the page was loaded. */
let reader: unknown;

/** Shows an item in the banner only until the page is loaded again. After that it counts as seen. */
async function offerNews(): Promise<void> {
  const item = await NewsItemsService.getNewestUnseenActiveItem();
  if (!item) return;
  unreadNews.value = item;
  NewsItemsService.addToShownItems(item);
}

/**
 * Ignores the second click of a double click if the first one has changed the page or the button below the mouse. It
 * would start something that the user did not choose.
 */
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

/** What the frame does for all pages. */
export function useApp() {
  const state = useCurrentState();
  dropLateClicks();
  useCurrentRights({ mayStay: (name) => mayUseSite(name) && roleAllowsPanel(name), goHome: () => goHome() });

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
