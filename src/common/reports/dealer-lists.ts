import type { Query } from '@/common/api/http';
import { type Id, idText, type Page } from '@/common/api/odata';
import { OdataPageService, type OnRows } from './odata-page-service';

/** The type of a call that reads a list of the reporting service. */
export type List<Row> = (params?: Query) => Promise<Page<Row>>;

type PartOf<Row> = { readonly [Field in keyof Row]?: unknown };

/**
 * Reads the first page of a dealer's list: `firstPage(DealerODataAPI.getPanels, 741)`. `Asked` is the type of the rows
 * with the fields that `$select` names, and with the relations that `$expand` adds.
 */
export async function firstPage<Row, Asked extends PartOf<Row> = Row>(
  list: List<Row>,
  dealerId: Id,
  options: Query = {},
): Promise<Page<Asked>> {
  return list({ ...options, dealer_id: idText(dealerId) }) as Promise<Page<unknown>> as Promise<Page<Asked>>;
}

export const allPages = <Row, Asked extends PartOf<Row> = Row>(
  list: List<Row>,
  dealerId: Id,
  options?: Query,
  onRows?: OnRows<Asked>,
): Promise<Asked[]> => OdataPageService.getAllPages(firstPage<Row, Asked>(list, dealerId, options), onRows);

/** The number of rows. Reads no rows. */
export async function countOf<Row>(list: List<Row>, dealerId: Id, options?: Query): Promise<number | undefined> {
  const page = await firstPage(list, dealerId, { ...options, $count: true, $top: 0 });
  return page['@odata.count'];
}
