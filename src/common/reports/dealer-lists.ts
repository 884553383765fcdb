import type { Query } from '@/common/api/http';
import { type Id, idText, type Page } from '@/common/api/odata';
import { OdataPageService, type OnRows } from './odata-page-service';

/** A list of the reporting service, as a resource offers it. */
export type List<Row> = (params?: Query) => Promise<Page<Row>>;

/**
 * The first page of a list that the reporting service has of a dealer: `firstPage(DealerODataAPI.getPanels, 741)`.
 * `Asked` is the row as `$expand` makes it.
 */
export async function firstPage<Row, Asked extends Row = Row>(
  list: List<Row>,
  dealerId: Id,
  options: Query = {},
): Promise<Page<Asked>> {
  return list({ ...options, dealer_id: idText(dealerId) }) as Promise<Page<Asked>>;
}

export const allPages = <Row, Asked extends Row = Row>(
  list: List<Row>,
  dealerId: Id,
  options?: Query,
  onRows?: OnRows<Asked>,
): Promise<Asked[]> => OdataPageService.getAllPages(firstPage<Row, Asked>(list, dealerId, options), onRows);

/** How many rows there are; none of them travels. */
export async function countOf<Row>(list: List<Row>, dealerId: Id, options?: Query): Promise<number | undefined> {
  const page = await firstPage(list, dealerId, { ...options, $count: true, $top: 0 });
  return page['@odata.count'];
}
