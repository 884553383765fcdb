/*
 * Starts loading the dealer, customer and system that a route names, and hands nothing back. The
 * checks run from the outer record to the inner one, so a system is asked for only together with
 * its customer.
 */
import { PanelProgArchiveJobsApi } from '@/common/api/backups';
import { ClientEventsAPI } from '@/common/api/connections';
import { CustomersV2API } from '@/common/api/customers';
import { DealerInfoV2API, DealerV2API } from '@/common/api/dealers';
import { ControlSystemsV2API, CustomerControlSystemsV2API } from '@/common/api/systems';
import type { Params } from '@/common/router/states';

/** After a reload, reads the records named in the address at the same time as the signed-in user. */
export function prefetchSystem({ dealer_id, customer_id, control_system_id }: Params, isToEdit: boolean): void {
  if (Number(dealer_id)) DealerV2API.show.prefetch({ dealer_id });
  // Number() gives NaN for a missing id and for a word such as "new", so neither leads to a
  // request.
  if (!Number(customer_id)) return;
  CustomersV2API.show.prefetch({ customer_id });
  if (!dealer_id) DealerInfoV2API.get.prefetch({ customer_id });
  if (!Number(control_system_id)) return;
  ClientEventsAPI.getInitialConnectionSucceeded.prefetch({ dataId: control_system_id });
  PanelProgArchiveJobsApi.qualifies.prefetch({ panelId: control_system_id });
  if (isToEdit) CustomerControlSystemsV2API.edit.prefetch({ customer_id, control_system_id });
  else ControlSystemsV2API.show.prefetch({ control_system_id });
}
