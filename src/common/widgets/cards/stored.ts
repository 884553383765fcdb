import { useLocalStorage } from '@vueuse/core';
import { computed, ref, type Ref } from 'vue';

// What the browser remembers of a page's layout, after sign-out, too. The keys are known to other pages of the site.

/** JSON text under a bare key. What something else wrote there reads as nothing stored. */
const record = <T>(key: string) =>
  useLocalStorage<Record<string, T>>(
    key,
    {},
    {
      writeDefaults: false,
      serializer: {
        read(text) {
          try {
            const held: unknown = JSON.parse(text);
            return typeof held === 'object' && held !== null && !Array.isArray(held) ? (held as Record<string, T>) : {};
          } catch {
            return {};
          }
        },
        write: JSON.stringify,
      },
    },
  );

/** Whether a card is collapsed: as the user left it, else as the page wants it. Without an id nothing is remembered. */
export function useCollapsed(id: string | undefined, initial = false): Ref<boolean> {
  if (!id) return ref(initial);
  const states = record<boolean>('panelCollapseState');
  return computed({
    get: () => states.value[id] ?? initial,
    set: (now) => {
      states.value = { ...states.value, [id]: now };
    },
  });
}

/** The ids of the cards in each list, by the list's id. */
export const usePortletOrder = () => record<string[]>('portletState');
