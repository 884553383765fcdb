import { createGlobalState, useLocalStorage, useMediaQuery } from '@vueuse/core';
import { useQuasar } from 'quasar';
import { computed } from 'vue';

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
