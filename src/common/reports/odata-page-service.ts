import { send } from '@/common/api/http';
import type { Page } from '@/common/api/odata';

/** What was gathered so far. Each notice brings a list of its own, which later pages leave as it is. */
export type OnRows<Row> = (rows: Row[]) => void;

export const OdataPageService = {
  /** The whole list, from the pending answer of its first page: `getAllPages(CustomersODataAPI.get({ ... }))`. */
  async getAllPages<Row>(
    first: Promise<Page<Row>>,
    onRows?: OnRows<Row>,
    /** Whether to read on after a page, where not all are wanted. */
    goesOn: (page: readonly Row[]) => boolean = () => true,
  ): Promise<Row[]> {
    let rows: Row[] = [];
    let page = await first;
    for (;;) {
      const { value, '@odata.nextLink': next } = page;
      if (!Array.isArray(value)) throw new Error('The cloud answered something that is no page of a list');
      if (value.length) {
        rows = [...rows, ...value];
        onRows?.(rows);
      }
      if (!next || !goesOn(value)) return rows;
      page = await send<Page<Row>>({ url: next });
    }
  },
};
