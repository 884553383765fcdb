import { send } from '@/common/api/http';
import type { Page } from '@/common/api/odata';
import { log } from '@/common/lib/log';

/** What was gathered so far. Each notice brings a list of its own, which later pages leave as it is. */
export type OnRows<Row> = (rows: Row[]) => void;

/** A browser has six connections to a service. Two pages more wait, so that none of them idles. */
const SIDE_BY_SIDE = 8;
/** Since HTTP/2 one connection carries many. */
const ON_ONE_LINE = 32;

function mostAt(url: string): number {
  const { origin } = new URL(url, location.href);
  const calls = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  const isOneLine = calls.some((call) => /^h[23]/.test(call.nextHopProtocol) && call.name.startsWith(origin));
  return isOneLine ? ON_ONE_LINE : SIDE_BY_SIDE;
}

const SKIPPED = /\$skip=(\d+)/;

/**
 * Asks for the pages after the first, the more at once the longer the list turns out to be. Their addresses differ in
 * the rows that they skip; where they don't, each page tells of the next.
 */
function pagesFrom<Row>(second: string, most: number): (next: string) => Promise<Page<Row>> {
  const size = Number(SKIPPED.exec(second)?.[1]);
  if (!size || second.includes('$top=')) return (url) => send<Page<Row>>({ url });
  const asked: Promise<Page<Row>>[] = [];
  let [taken, place] = [0, 0];
  /** Those behind the end are asked in vain: never more than a quarter of a long list. */
  const atOnce = () => Math.min(taken, most, Math.max(SIDE_BY_SIDE, Math.floor(taken / 4)));
  return () => {
    taken++;
    while (asked.length < atOnce()) {
      const page = send<Page<Row>>({ url: second.replace(SKIPPED, `$skip=${++place * size}`) });
      page.catch(log.debug); // it may lie behind the end
      asked.push(page);
    }
    return asked.shift()!;
  };
}

export const OdataPageService = {
  /** The whole list, from the pending answer of its first page: `getAllPages(CustomersODataAPI.get({ ... }))`. */
  async getAllPages<Row>(
    first: Promise<Page<Row>>,
    onRows?: OnRows<Row>,
    /** Whether to read on after a page, where not all are wanted. */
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
