import { type ServiceRequest, ServiceRequestAPI } from '@/common/api/field-work';
import type { Id } from '@/common/api/odata';
import { titlecase } from '@/common/filters/text';
import { copy } from '@/common/lib/model';
import { UserService } from '@/common/session/user-service';

const asMarkup = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);

const author = () => {
  const { first_name, last_name, email } = UserService.user ?? {};
  return first_name && last_name ? `${titlecase(first_name)} ${titlecase(last_name)}` : (email ?? '');
};

const format = new Intl.DateTimeFormat('en-US', { dateStyle: 'short', timeStyle: 'short' });
/** 3/7/24 2:05 PM */
const now = () => format.format(new Date()).replace(',', '').replace(/\s/g, ' ');

function noteBlock(text: string): string {
  const part = (name: string) => `class="service-request__note${name}"`;
  const name = `<span ${part('__id-line-name')}>${asMarkup(author())}</span>`;
  const date = `<span ${part('__id-line-date')}>${now()}</span>`;
  const line = `<div ${part('__id-line')}>${name}- ${date}</div>`;
  return `<div ${part('')}>${line} <div ${part('__body')}>${asMarkup(text)}</div></div>`;
}

/** Jobs for the dealer's technicians. Their notes are markup, what people type is not. */
export const ServiceRequestService = {
  /** `Notes` as typed. */
  createServiceRequest: (body: Partial<ServiceRequest>) =>
    ServiceRequestAPI.createServiceRequest({ ...body, ...(body.Notes && { Notes: asMarkup(body.Notes) }) }),

  getDealerServiceRequest: (dealerId: Id) => ServiceRequestAPI.getDealerServiceRequest({ dealer_id: dealerId }),
  /** By the id of the person, not of the login. */
  getTechServiceRequest: (techId: Id) => ServiceRequestAPI.getTechServiceRequest({ technician_id: techId }),
  getServiceRequestById: (requestId: Id) => ServiceRequestAPI.getServiceRequestById({ request_id: requestId }),
  editServiceRequest: (requestId: Id, body: ServiceRequest) =>
    ServiceRequestAPI.editServiceRequest(body, { request_id: requestId }),
  deleteServiceRequest: (requestId: Id) => ServiceRequestAPI.deleteServiceRequest({ request_id: requestId }),

  /** Saves the request, with one more note if there is one, and shows its notes in the caller's record. */
  async addNotes(request: ServiceRequest, notesToAdd?: string): Promise<void> {
    const sent = copy(request);
    // Somebody else may have added a note since the screen was opened.
    const { Notes } = await ServiceRequestService.getServiceRequestById(request.Id);
    sent.Notes = notesToAdd ? (Notes ?? '') + noteBlock(notesToAdd) : Notes;
    await ServiceRequestService.editServiceRequest(request.Id, sent);
    request.Notes = sent.Notes;
  },
};
