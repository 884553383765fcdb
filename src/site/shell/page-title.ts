import { useCurrentState } from '@/common/router/router';
import { useTitle } from '@vueuse/core';
import { computed } from 'vue';

const PRODUCT = 'Tradewell';

/** Shows the title of the page in the browser's tab. */
export function usePageTitle() {
  const state = useCurrentState();
  const pageTitle = computed(() => `${PRODUCT} - ${state.value.title || 'Velsor Tradewell'}`);
  useTitle(pageTitle, { restoreOnUnmount: () => PRODUCT });
}
