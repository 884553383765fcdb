import { lastRun } from '@/common/lib/last-run';
import { shallowRef } from 'vue';
import type { OnRows } from '@/common/reports/odata-page-service';

/** Drawing a list that grows with every page would hold the screen for as long as the list takes. */
const BETWEEN_DRAWINGS = 500;

/**
 * What a screen has found. Only its newest search counts: an older one asks for no further pages, and what it still
 * brings is dropped, its failure too. So it is when the screen is left.
 *
 *     await found.search((onRows) => SearchDataService.customerSearch(dealerId, text, onRows));
 */
export function useSearch<Row>() {
  /** Grows while pages arrive; nothing before the first answer. */
  const rows = shallowRef<readonly Row[]>();
  const begin = lastRun();

  /** Tells whether it was still the newest when it ended. */
  async function search(ask: (onRows: OnRows<Row>) => Promise<readonly Row[]>): Promise<boolean> {
    const isLate = begin();
    let drawn = -Infinity;
    const onRows = (found: readonly Row[]) => {
      if (isLate()) throw new Error('Nobody waits for this search any more'); // ends it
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

  /** Forgets what was found and what is under way. */
  function clear(): void {
    begin();
    rows.value = undefined;
  }

  return { rows, search, clear };
}
