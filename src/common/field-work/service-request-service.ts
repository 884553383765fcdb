import { createOnce } from '@/common/api/create-once';
import { isUnanswered } from '@/common/api/http';
import { type ServiceRequest, ServiceRequestAPI } from '@/common/api/field-work';
import type { Id } from '@/common/api/odata';
import { saveEdits } from '@/common/api/save-edits';
import { titlecase } from '@/common/filters/text';
import { isEdited, lastRead, noteRead } from '@/common/lib/whole-record';
import { UserService } from '@/common/session/user-service';
import { escapeMarkup } from '@/common/systems/notes/note-text';
import { Popups } from '@/common/ui/popups';

const author = () => {
  const { first_name, last_name, email } = UserService.user ?? {};
  return first_name && last_name ? `${titlecase(first_name)} ${titlecase(last_name)}` : (email ?? '');
};

const format = new Intl.DateTimeFormat('en-US', { dateStyle: 'short', timeStyle: 'short' });
/** 3/7/24 2:05 PM */
const now = () => format.format(new Date()).replace(',', '').replace(/\s/g, ' ');

function noteBlock(text: string): string {
  const part = (name: string) => `class="service-request__note${name}"`;
  const name = `<span ${part('__id-line-name')}>${escapeMarkup(author())}</span>`;
  const date = `<span ${part('__id-line-date')}>${now()}</span>`;
  const line = `<div ${part('__id-line')}>${name}- ${date}</div>`;
  return `<div ${part('')}>${line} <div ${part('__body')}>${escapeMarkup(text)}</div></div>`;
}

/** 2021-03-05T14:30:00+00:00 */
const utcText = (instant: string) => `${new Date(instant).toISOString().slice(0, -'.000Z'.length)}+00:00`;

/** The last note of a request, where no answer says whether it was added. */
const unanswered = new WeakMap<object, string>();

type Status = ServiceRequest['Status'];

const mayReopen = ({ Id, CustomerName, Status }: ServiceRequest) =>
  Popups.confirm(
    `Request ID # ${Id}`,
    `A colleague has ${Status} this request for ${CustomerName} meanwhile. Your changes are saved only if you reopen it.`,
    'Reopen and Save',
    { cancel: 'Leave It Closed' },
  );

/**
 * Saves the request. With `note`, that goes behind the notes that the cloud holds. Nobody drives to a closed request, so
 * changes reach one that a colleague has closed only if the user opens it again. Who sets a `status` has decided already.
 */
async function save(request: ServiceRequest, note?: string, status?: Status): Promise<void> {
  const block = note && noteBlock(note);
  const lost = unanswered.get(request) ?? '';
  const read = () => ServiceRequestAPI.getServiceRequestById({ request_id: request.Id });
  let wanted = status;
  try {
    await saveEdits(request, {
      async read() {
        const now = await read();
        if (wanted || now.Status === 'open' || !(block || isEdited(request))) return now;
        if (await mayReopen(now)) {
          wanted = 'open';
          return read();
        }
        // From now on it is shown as closed.
        noteRead(request, { ...lastRead(request), Status: now.Status });
        request.Status = now.Status;
        throw 'USER_CANCELLED';
      },
      finish: (edited, now) => ({
        ...edited,
        Notes: block ? (now.Notes ?? '').replace(lost, '') + block : now.Notes,
        ...(wanted && { Status: wanted, StartDate: utcText(edited.StartDate) }),
      }),
      async write(sent) {
        await ServiceRequestService.editServiceRequest(request.Id, sent);
      },
    });
    unanswered.delete(request);
  } catch (failure) {
    if (block && isUnanswered(failure)) unanswered.set(request, block);
    throw failure;
  }
}

async function noted(reading: Promise<ServiceRequest[]>): Promise<ServiceRequest[]> {
  const requests = await reading;
  for (const request of requests) noteRead(request);
  return requests;
}

async function findLike(sent: Partial<ServiceRequest>): Promise<ServiceRequest | undefined> {
  const facts = ({ ControlSystemId, TechnicianId, StartDate, Notes }: Partial<ServiceRequest>) =>
    [ControlSystemId, TechnicianId || null, StartDate?.slice(0, 'YYYY-MM-DD'.length), Notes || null].join();
  const all = await ServiceRequestAPI.getDealerServiceRequest({ dealer_id: sent.DealerId });
  return all.find((request) => request.Status === 'open' && facts(request) === facts(sent));
}

/** Jobs for the dealer's technicians. Their notes are markup, what people type is not. */
export const ServiceRequestService = {
  /** `Notes` as typed. Who tries again names the same `draft`: two requests would send somebody twice. */
  async createServiceRequest(body: Partial<ServiceRequest>, draft: object = body): Promise<ServiceRequest> {
    const sent = { ...body, ...(body.Notes && { Notes: escapeMarkup(body.Notes) }) };
    const made = await createOnce(draft, sent, {
      like: ['service request', sent.ControlSystemId, sent.StartDate],
      create: ServiceRequestAPI.createServiceRequest,
      find: findLike,
      update: (found) => ServiceRequestService.editServiceRequest(found.Id, { ...found, ...sent }),
    });
    noteRead(made);
    return made;
  },

  getDealerServiceRequest: (dealerId: Id) => noted(ServiceRequestAPI.getDealerServiceRequest({ dealer_id: dealerId })),
  /** By the id of the person, not of the login. */
  getTechServiceRequest: (techId: Id) => noted(ServiceRequestAPI.getTechServiceRequest({ technician_id: techId })),
  async getServiceRequestById(requestId: Id): Promise<ServiceRequest> {
    const request = await ServiceRequestAPI.getServiceRequestById({ request_id: requestId });
    noteRead(request);
    return request;
  },
  editServiceRequest: (requestId: Id, body: ServiceRequest) =>
    ServiceRequestAPI.editServiceRequest(body, { request_id: requestId }),
  deleteServiceRequest: (requestId: Id) => ServiceRequestAPI.deleteServiceRequest({ request_id: requestId }),

  /** Saves the request, with one more note if there is one, and shows its notes in the caller's record. */
  addNotes: (request: ServiceRequest, notesToAdd?: string): Promise<void> => save(request, notesToAdd),
  /** The same where it is closed or opened again. Until that is done the caller's record keeps its status. */
  changeStatus: (request: ServiceRequest, status: Status, notesToAdd?: string): Promise<void> =>
    save(request, notesToAdd, status),
};
