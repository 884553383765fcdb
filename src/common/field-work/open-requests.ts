import { ServiceRequestAPI, type ServiceRequest } from '@/common/api/field-work';
import type { Id } from '@/common/api/odata';
import { appProperties } from '@/common/config/app-properties';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';

function nameOf({ CustomerName, ControlSystemName, TechnicianName }: ServiceRequest): string {
  const technician = TechnicianName.trim(); // a blank for nobody
  return `${ControlSystemName} of ${CustomerName}${technician && ` (${technician})`}`;
}

type DealerId = number | null | undefined;

/** The names of the dealer's open service requests that are meant. None for users who may not see them. */
export async function openRequests(
  dealer_id: DealerId,
  isMeant: (request: ServiceRequest) => boolean,
): Promise<string[]> {
  if (!dealer_id || !UserService.canViewServiceRequests()) return [];
  const requests = (await ServiceRequestAPI.getDealerServiceRequest({ dealer_id }).catch(log.debug)) ?? [];
  return requests.filter((request) => request.Status === 'open' && isMeant(request)).map(nameOf);
}

/**
 * To be called after systems were deleted. Names the service requests that are still open there, as technicians would go
 * on driving to them.
 */
export async function tellOpenRequests(dealer_id: DealerId, systems: readonly Id[]): Promise<void> {
  if (!systems.length) return;
  const open = await openRequests(dealer_id, ({ ControlSystemId }) =>
    systems.some((id) => sameId(id, ControlSystemId)),
  );
  if (!open.length) return;
  const text = `Somebody may still drive there, as these service requests are open: ${firstFew(open)}`;
  const show = () => states.go('app.dealer.service-request-dashboard', { dealer_id: dealer_id! });
  const isSite = appProperties.type === 'tradewell';
  alerts.push({ type: 'warning', text, stays: true, ...(isSite && { action: { label: 'Show', run: show } }) });
}
