import { incoming } from '@/common/programming/concepts';
import type { Item } from '@/common/programming/types';
import { watch } from 'vue';

/** Does what follows when the user changes a field; not when it is read from the panel or put back. Answers how to end. */
export function follow(item: Item, consequences: Readonly<Record<string, () => unknown>>): () => void {
  const stops = Object.entries(consequences).map(([field, run]) =>
    watch(
      () => item[field],
      () => {
        if (!incoming.isMerging) run();
      },
      { flush: 'sync' },
    ),
  );
  return () => {
    for (const stop of stops) stop();
  };
}
