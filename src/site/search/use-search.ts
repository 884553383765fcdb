import { lastRun } from '@/common/lib/last-run';
import { shallowRef } from 'vue';
import type { OnRows } from '@/common/reports/odata-page-service';

/** Milliseconds between two updates of the list. To draw it with every page would block the screen. */
const BETWEEN_DRAWINGS = 500;

/**
 * The results of a search. Only the newest search of a screen counts: an older one reads no further pages, and its
 * results and failures are dropped. The same happens when the user leaves the screen.
 *
 *     await found.search((onRows) => SearchDataService.customerSearch(dealerId, text, onRows));
 */
export function useSearch<Row>() {
  /** Grows while pages arrive. Undefined before the first answer. */
  const rows = shallowRef<readonly Row[]>();
  const begin = lastRun();

  /** Returns whether this was still the newest search when it ended. */
  async function search(ask: (onRows: OnRows<Row>) => Promise<readonly Row[]>): Promise<boolean> {
    const isLate = begin();
    let drawn = -Infinity;
    const onRows = (found: readonly Row[]) => {
      if (isLate()) throw new Error('Nobody waits for this search any more'); // this ends the old search
      if (performance.now() - drawn < BETWEEN_DRAWINGS) return;
      drawn = performance.now();
      rows.value = found;
    };
    try {
      const found = await ask(onRows);
      if (!isLate()) rows.value = found;
    } catch (failure) {
      if (!isLate()) throw failure;
    }
    return !isLate();
  }

  /** Drops the results, and the search that is running. */
  function clear(): void {
    begin();
    rows.value = undefined;
  }

  return { rows, search, clear };
}
