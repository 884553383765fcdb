import { shallowRef } from 'vue';
import type { OnRows } from './odata-page-service';

/**
 * What a screen has found. Only its newest search counts: whatever an older one still brings is dropped, its failure
 * too.
 *
 *     await found.search((onRows) => SearchDataService.customerSearch(dealerId, text, onRows));
 */
export function useSearch<Row>() {
  /** Grows while pages arrive; nothing before the first answer. */
  const rows = shallowRef<readonly Row[]>();
  let newest = 0;

  /** Tells whether it was still the newest when it ended. */
  async function search(ask: (onRows: OnRows<Row>) => Promise<readonly Row[]>): Promise<boolean> {
    const own = ++newest;
    const show = (found: readonly Row[]) => {
      if (own === newest) rows.value = found;
    };
    try {
      show(await ask(show));
    } catch (failure) {
      if (own === newest) throw failure;
    }
    return own === newest;
  }

  /** Forgets what was found and what is under way. */
  function clear(): void {
    newest++;
    rows.value = undefined;
  }

  return { rows, search, clear };
}
