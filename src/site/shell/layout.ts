import {
  createGlobalState,
  type MaybeComputedElementRef,
  useCssVar,
  useElementSize,
  useLocalStorage,
  useMediaQuery,
} from '@vueuse/core';
import { useQuasar } from 'quasar';
import { computed, watch } from 'vue';

/** How the user has arranged the frame. */
interface Layout {
  /** The menu is reduced to its icons. */
  isCollapsed: boolean;
  /** On a small screen: the menu is called in. */
  isToggled: boolean;
  isFixed: boolean;
  isBoxed: boolean;
  isRTL: boolean;
}

/** The browser remembers it, whoever signs in. */
export const useLayout = createGlobalState(() =>
  useLocalStorage<Layout>(
    'tradewell.layout',
    { isFixed: true, isCollapsed: false, isBoxed: false, isRTL: false, isToggled: false },
    { listenToStorageChanges: false }, // each tab keeps its own until it is loaded anew
  ),
);

/** There is room for the menu beside the page. Else it comes when called. */
export function useIsWide() {
  const { screen } = useQuasar();
  return computed(() => screen.gt.sm);
}

/** There is no room for anything that stays while the page scrolls: see the end of site.scss. */
export const useIsLow = () => useMediaQuery('(height < 30rem)');

/** What a jump leads to stands below what stays in view: the styles know how high that is, with all its lines. */
export function useCover(name: '--top' | '--page-head', element: MaybeComputedElementRef) {
  const { height } = useElementSize(element, undefined, { box: 'border-box' });
  const covered = useCssVar(name, document.documentElement);
  watch(height, (pixels) => (covered.value = `${pixels}px`));
}
