import { createOnce } from '@/common/api/create-once';
import { isUnanswered } from '@/common/api/http';
import { type ServiceRequest, ServiceRequestAPI } from '@/common/api/field-work';
import type { Id } from '@/common/api/odata';
import { saveEdits } from '@/common/api/save-edits';
import { titlecase } from '@/common/filters/text';
import { isEdited, lastRead, noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { escapeMarkup } from '@/common/systems/notes/note-text';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';

const author = () => {
  const { first_name, last_name, email } = UserService.user ?? {};
  return first_name && last_name ? `${titlecase(first_name)} ${titlecase(last_name)}` : (email ?? '');
};

const format = new Intl.DateTimeFormat('en-US', { dateStyle: 'short', timeStyle: 'short' });
/** The current time, like "3/7/24 2:05 PM". */
const timeNow = () => format.format(new Date()).replace(',', '').replace(/\s/g, ' ');

function noteBlock(text: string): string {
  const part = (name: string) => `class="service-request__note${name}"`;
  const name = `<span ${part('__id-line-name')}>${escapeMarkup(author())}</span>`;
  const date = `<span ${part('__id-line-date')}>${timeNow()}</span>`;
  const line = `<div ${part('__id-line')}>${name}- ${date}</div>`;
  return `<div ${part('')}>${line} <div ${part('__body')}>${escapeMarkup(text)}</div></div>`;
}

/** Writes a moment like "2021-03-05T14:30:00+00:00". */
const utcText = (instant: string) => `${new Date(instant).toISOString().slice(0, -'.000Z'.length)}+00:00`;

/** Notes whose save got no answer, by request. They may have been added. */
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
 * Saves the request, and adds `note` to the notes in the cloud. If a colleague has closed the request, the changes are
 * only saved if the user opens it again, because nobody would drive to a closed request. With a `status`, the caller
 * has already decided.
 */
async function save(request: ServiceRequest, note?: string, status?: Status): Promise<void> {
  const block = note && noteBlock(note);
  const lost = unanswered.get(request) ?? '';
  const read = () => ServiceRequestAPI.getServiceRequestById({ request_id: request.Id });
  let wanted = status;
  try {
    await saveEdits(`service request ${request.Id}`, request, {
      async read() {
        const now = await read();
        if (wanted || now.Status === 'open' || !(block || isEdited(request))) return now;
        if (await mayReopen(now)) {
          wanted = 'open';
          return read();
        }
        // Shows it as closed from now on.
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
    if (wanted && !status) alerts.push({ type: 'success', text: 'The service request is open again' });
  } catch (failure) {
    if (block && isUnanswered(failure)) unanswered.set(request, block);
    throw failure;
  }
}

async function trackEdits(reading: Promise<ServiceRequest[]>): Promise<ServiceRequest[]> {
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

/** Jobs for the dealer's technicians. Their notes are stored as markup, but passed here as plain text. */
export const ServiceRequestService = {
  /** `Notes` are plain text. Pass the same `draft` for a second try, or a technician could be sent twice. */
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

  getDealerServiceRequest: (dealerId: Id) =>
    trackEdits(ServiceRequestAPI.getDealerServiceRequest({ dealer_id: dealerId })),
  /** The requests of a technician. `techId` is the id of the person, not of the login. */
  getTechServiceRequest: (techId: Id) => trackEdits(ServiceRequestAPI.getTechServiceRequest({ technician_id: techId })),
  async getServiceRequestById(requestId: Id): Promise<ServiceRequest> {
    const request = await ServiceRequestAPI.getServiceRequestById({ request_id: requestId });
    noteRead(request);
    return request;
  },
  editServiceRequest: (requestId: Id, body: ServiceRequest) =>
    ServiceRequestAPI.editServiceRequest(body, { request_id: requestId }),
  deleteServiceRequest: (requestId: Id) => ServiceRequestAPI.deleteServiceRequest({ request_id: requestId }),

  /** Saves the request and adds a note, if given. Updates the notes in the caller's record. */
  addNotes: (request: ServiceRequest, notesToAdd?: string): Promise<void> => save(request, notesToAdd),
  /**
   * Like `addNotes`, but also closes the request or opens it again. The status in the caller's record changes after the
   * save.
   */
  changeStatus: (request: ServiceRequest, status: Status, notesToAdd?: string): Promise<void> =>
    save(request, notesToAdd, status),
};
