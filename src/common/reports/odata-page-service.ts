import { send } from '@/common/api/http';
import type { Page } from '@/common/api/odata';
import { log } from '@/common/lib/log';

/** Called with all rows read so far. Each call gets a new list, which does not change later. */
export type OnRows<Row> = (rows: Row[]) => void;

/** Browsers have six connections to a service. Two more pages are requested, so that no connection is idle. */
const SIDE_BY_SIDE = 8;
/** With HTTP/2 one connection can carry many calls. */
const ON_ONE_LINE = 32;

function mostAt(url: string): number {
  const { origin } = new URL(url, location.href);
  const calls = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  const isOneLine = calls.some((call) => /^h[23]/.test(call.nextHopProtocol) && call.name.startsWith(origin));
  return isOneLine ? ON_ONE_LINE : SIDE_BY_SIDE;
}

const SKIPPED = /\$skip=(\d+)/;

/**
 * Requests the pages after the first one, more at once the longer the list is. The addresses of pages differ in the
 * number of rows to skip. If they don't, each page names the next one.
 */
function pagesFrom<Row>(second: string, most: number): (next: string) => Promise<Page<Row>> {
  const size = Number(SKIPPED.exec(second)?.[1]);
  if (!size || second.includes('$top=')) return (url) => send<Page<Row>>({ url });
  const asked: Promise<Page<Row>>[] = [];
  let [taken, place] = [0, 0];
  /**
   * Pages after the end are requested for nothing. So at most a quarter of the pages read so far is requested at once.
   */
  const atOnce = () => Math.min(taken, most, Math.max(SIDE_BY_SIDE, Math.floor(taken / 4)));
  return () => {
    taken++;
    while (asked.length < atOnce()) {
      const page = send<Page<Row>>({ url: second.replace(SKIPPED, `$skip=${++place * size}`) });
      page.catch(log.debug); // the page may be after the end
      asked.push(page);
    }
    return asked.shift()!;
  };
}

export const OdataPageService = {
  /** Reads a whole list, given the promise of its first page: `getAllPages(CustomersODataAPI.get({ ... }))`. */
  async getAllPages<Row>(
    first: Promise<Page<Row>>,
    onRows?: OnRows<Row>,
    /** Whether to continue after a page, if not all are needed. */
    goesOn?: (page: readonly Row[]) => boolean,
  ): Promise<Row[]> {
    let rows: Row[] = [];
    let page = await first;
    let ask: ReturnType<typeof pagesFrom<Row>> | undefined;
    for (;;) {
      const { value, '@odata.nextLink': next } = page;
      if (!Array.isArray(value)) throw new Error('The cloud answered something that is no page of a list');
      if (value.length) {
        rows = [...rows, ...value];
        onRows?.(rows);
      }
      if (!next || goesOn?.(value) === false) return rows;
      ask ??= pagesFrom(next, goesOn ? 1 : mostAt(next));
      page = await ask(next);
    }
  },
};
