import type { Id } from '@/common/api/odata';
import { ControlSystemODataAPI } from '@/common/api/reporting';
import { log } from '@/common/lib/log';
import { OdataPageService } from '@/common/reports/odata-page-service';

/** The names of a customer's systems, by their panels. Empty if they can't be read. */
export async function systemNames(customer_id: Id | null | undefined): Promise<ReadonlyMap<number, string>> {
  if (!customer_id) return new Map();
  const first = ControlSystemODataAPI.getPanelsForMultiPanelUser({ customer_id, $select: 'id,name' });
  const systems = await OdataPageService.getAllPages(first).catch(log.debug);
  return new Map(systems?.map(({ id, name }) => [id, name]));
}
