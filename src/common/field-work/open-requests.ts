import { ServiceRequestAPI, type ServiceRequest } from '@/common/api/field-work';
import type { Id } from '@/common/api/odata';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';

function nameOf({ CustomerName, ControlSystemName, TechnicianName }: ServiceRequest): string {
  const technician = TechnicianName.trim(); // a blank for nobody
  return `${CustomerName}, ${ControlSystemName}${technician && ` (${technician})`}`;
}

/**
 * To be called after systems were deleted. Names the service requests that are still open there, as technicians would go
 * on driving to them.
 */
export async function tellOpenRequests(systems: readonly Id[]): Promise<void> {
  const { dealer_id } = UserService;
  if (!dealer_id || !systems.length || !UserService.canViewServiceRequests()) return;
  const requests = await ServiceRequestAPI.getDealerServiceRequest({ dealer_id }).catch(log.debug);
  const isThere = ({ ControlSystemId }: ServiceRequest) => systems.some((id) => sameId(id, ControlSystemId));
  const open = (requests ?? []).filter((request) => request.Status === 'open' && isThere(request));
  if (!open.length) return;
  const text = `These service requests are still open. Close them, so that nobody drives there: ${firstFew(open.map(nameOf))}`;
  alerts.push({ type: 'warning', text, stays: true });
}
