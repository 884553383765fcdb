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
  /** The menu shows only icons. */
  isCollapsed: boolean;
  /** Only on small screens: the menu is open. */
  isToggled: boolean;
  isFixed: boolean;
  isBoxed: boolean;
  isRTL: boolean;
}

/** Stored in the browser, for everybody who uses it. */
export const useLayout = createGlobalState(() =>
  useLocalStorage<Layout>(
    'tradewell.layout',
    { isFixed: true, isCollapsed: false, isBoxed: false, isRTL: false, isToggled: false },
    { listenToStorageChanges: false }, // other tabs change only after a reload
  ),
);

/** Whether the menu fits beside the page. If not, a button opens it. */
export function useIsWide() {
  const { screen } = useQuasar();
  return computed(() => screen.gt.sm);
}

/** Whether the window is too low for anything that stays in view while the page scrolls: see the end of site.scss. */
export const useIsLow = () => useMediaQuery('(height < 30rem)');

/** Tells the styles the height of a fixed head, with all its lines, so that jumps within the page end below it. */
export function useCover(name: '--top' | '--page-head', element: MaybeComputedElementRef) {
  const { height } = useElementSize(element, undefined, { box: 'border-box' });
  const covered = useCssVar(name, document.documentElement);
  watch(height, (pixels) => (covered.value = `${pixels}px`));
}
