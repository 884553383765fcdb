import { useLocalStorage } from '@vueuse/core';
import { computed, ref, type Ref } from 'vue';

// The layout of a page, which the browser keeps after signing out. Other pages of the site use the same keys.

/** Stored as JSON. Invalid data counts as nothing stored. */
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

/** Whether a card is collapsed: as the user has left it, else as the page wants it. Nothing is stored without an id. */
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
