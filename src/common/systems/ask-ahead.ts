/*
 * Starts the requests that a page will need after a reload, going from dealer to customer to
 * system and stopping at the first of the latter two that the address does not name.
 */
import { PanelProgArchiveJobsApi } from '@/common/api/backups';
import { ClientEventsAPI } from '@/common/api/connections';
import { CustomersV2API } from '@/common/api/customers';
import { DealerInfoV2API, DealerV2API } from '@/common/api/dealers';
import { ControlSystemsV2API, CustomerControlSystemsV2API } from '@/common/api/systems';
import type { Params } from '@/common/router/states';

/** After a reload: what the address names is on its way while the cloud still says who asks. */
export function askAhead({ dealer_id, customer_id, control_system_id }: Params, isToEdit: boolean): void {
  // Number gives NaN for a missing or worded id and 0 for '0', so none of these causes a request.
  if (Number(dealer_id)) DealerV2API.show.ahead({ dealer_id });
  if (!Number(customer_id)) return;
  CustomersV2API.show.ahead({ customer_id });
  // Without a dealer in the address, the dealer is looked up by the customer.
  if (!dealer_id) DealerInfoV2API.get.ahead({ customer_id });
  if (!Number(control_system_id)) return;
  ClientEventsAPI.getInitialConnectionSucceeded.ahead({ dataId: control_system_id });
  PanelProgArchiveJobsApi.qualifies.ahead({ panelId: control_system_id });
  if (isToEdit) CustomerControlSystemsV2API.edit.ahead({ customer_id, control_system_id });
  else ControlSystemsV2API.show.ahead({ control_system_id });
}
