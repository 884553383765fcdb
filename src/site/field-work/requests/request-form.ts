/*
 * Holds the state and the actions of the form for one service request, new or existing, and
 * prepares the facts shown beside it. `noteRead` records the state that doesn't count as an edit,
 * so code that changes the draft on its own calls it afterwards. For a new request, the nearest
 * technician is filled in when the answer arrives, unless the user has decided otherwise. Saving
 * and status changes end in `send`, which resets the form only after the cloud has accepted the
 * work.
 */
import type { ServiceRequest } from '@/common/api/field-work';
import { editedRecord } from '@/common/api/keep-edits';
import type { Id } from '@/common/api/odata';
import { isVideoOnly } from '@/common/config/panel-models';
import { NearestTechService } from '@/common/field-work/nearest-tech-service';
import { ServiceRequestService } from '@/common/field-work/service-request-service';
import { characters, telephone } from '@/common/filters/text';
import { useForm } from '@/common/forms/form';
import { keepRecord, together } from '@/common/forms/keep-record';
import { copy } from '@/common/lib/model';
import { lastRead, noteRead } from '@/common/lib/record-edits';
import { formatPostalAddress } from '@/common/lib/postal-address';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { type Entry, entrySearch } from '@/common/widgets/entries';
import { reactive } from 'vue';

export interface RequestProps {
  /** Undefined for a new request. */
  request?: ServiceRequest;
  /** Only for a new request. Default: the current system. */
  systemId?: Id;
  /**
   * Becomes the `ControlSystemName` of a new draft, or an empty text if it is missing.
   */
  systemName?: string | null;
}

/** The record, with two fields that only the form uses. */
type Draft = ServiceRequest & { isNew: boolean; AdditionalNotes: string };

/**
 * The form edits a copy, so typing doesn't change the fields of the caller's record. The
 * technician is cleared before `noteRead`, or else an untouched form would count as edited.
 */
function draftOf(request: ServiceRequest): Draft {
  const draft = reactive({ ...copy(request), isNew: false, AdditionalNotes: '' });
  if (!draft.TechnicianName.trim()) draft.TechnicianId = ''; // the technician has left the dealer
  noteRead(draft);
  return draft;
}
/**
 * Only these six fields exist in a new draft, and the cast hides that. `create` adds the dealer,
 * the system and the type.
 */
function blank(ControlSystemName: string): Draft {
  const fields = { TechnicianId: '', StartDate: '', Notes: '', ControlSystemName, isNew: true, AdditionalNotes: '' };
  const draft = reactive(fields as Draft);
  noteRead(draft);
  return draft;
}

/** The facts of a request that can't be changed here, in groups. */
export function factsOf(request: ServiceRequest): { name: string; lines: string[] }[] {
  const { PanelHardwareModel: model, PanelSoftwareVersion: version } = request;
  const { ControlSystemCity: city, ControlSystemState: state } = request;
  // Null and empty texts pass through uncut, and the filter at the end removes them.
  const cut = (most: number, ...texts: (string | null)[]) => texts.map((text) => text && characters(text, most));
  const groups = {
    Customer: [
      ...cut(25, request.CustomerName),
      telephone(request.CustomerPhoneNumber),
      ...cut(25, request.CustomerEmail),
    ],
    System: [
      ...cut(30, request.ControlSystemName),
      model && version && !isVideoOnly(model) ? `${model} - v${version}` : model,
    ],
    Location: [
      ...cut(30, request.ControlSystemAddress1, request.ControlSystemAddress2),
      formatPostalAddress('', '', characters(city, 30), characters(state, 30), request.ControlSystemZip).bottomLine,
    ],
    'Account Number': [request.PanelAccountNumber],
    'Created By': cut(30, request.RequestCreatedByName),
  };
  // Lines are dropped before groups, so a request without an account number has no "Account
  // Number" group at all.
  return Object.entries(groups)
    .map(([name, lines]) => ({
      name,
      lines: lines.filter((line) => typeof line === 'string' && line !== '') as string[],
    }))
    .filter(({ lines }) => lines.length > 0);
}

/** The form of one service request. Typed text stays until the request was saved. */
export function useRequestForm({ request, systemId, systemName }: RequestProps, done: () => void) {
  const form = useForm();
  const { dealerInfo, dealer_id, control_system_id } = UserService;
  const system = systemId ?? control_system_id!;
  const draft = request ? draftOf(request) : blank(systemName ?? '');
  /** Whether the user wants nobody, and so no suggestion, for a new request. */
  const choice = reactive({ isNobody: false });
  // An empty `TechnicianId` can mean that nothing was suggested yet or that the user wants nobody.
  // This flag tells the two apart, and it is kept together with the draft so that a restored form
  // doesn't suggest somebody again.
  noteRead(choice);
  keepRecord(form, () => together({ request: editedRecord(draft), choice: editedRecord(choice) }));

  const people = useReading(
    'personnel',
    async () => {
      const all = (await dealerInfo?.getPersonnelNames()) ?? [];
      return all.map(({ id, display, email }): Entry<number> => ({ value: id, label: display, caption: email }));
    },
    { failed: 'Unable to Retrieve Personnel' },
  );
  /** Reads the personnel again, because the first read may have failed. */
  async function find(search: string): Promise<readonly Entry<number>[]> {
    await people.read();
    return entrySearch(people.value ?? [])(search);
  }

  /** Suggests the nearest technician for a new request, unless the user has already chosen one. */
  const nearest = useReading(
    'nearest technician',
    async () => {
      const tech = await NearestTechService.retrieveNearestTech(dealer_id!, system);
      // Checked after the answer and not before the request, because the user may choose somebody,
      // or nobody, while it is under way.
      if (!tech.id || !tech.person_id || draft.TechnicianId || choice.isNobody) return null;
      draft.TechnicianId = tech.person_id;
      // Only the technician is added to the state last read. With a plain `noteRead(draft)`, a
      // note typed during the request would no longer count as an edit.
      noteRead(draft, { ...lastRead(draft), TechnicianId: tech.person_id }); // no edit of the user
      return tech.email;
    },
    { isLater: !draft.isNew },
  );

  function chooseTechnician(id: ServiceRequest['TechnicianId']): void {
    draft.TechnicianId = id ?? '';
    // For a new request, `null` gives an empty id and sets the flag, while 7 gives 7 and clears
    // it. For an existing request the flag stays false, as nothing is suggested there.
    choice.isNobody = draft.isNew && !id;
  }

  // If the work fails, the lines after the first don't run: the note and the edited state remain
  // for another try, and `save` doesn't reach `done`. After a success the note is emptied before
  // `noteRead`, so that it is neither sent twice nor seen as an edit.
  async function send(work: Promise<unknown>, text: string, failed: string): Promise<void> {
    await named(failed, work);
    alerts.push({ type: 'success', text });
    draft.AdditionalNotes = '';
    noteRead(draft);
    form.pristine();
  }

  function create(): Promise<unknown> {
    const [DealerId, ControlSystemId] = [Number(dealer_id), Number(system)];
    return ServiceRequestService.createServiceRequest({ ...draft, DealerId, ControlSystemId, Type: 'service' }, draft);
  }
  function write(): Promise<void> {
    if (draft.isNew) return send(create(), 'New Service Request Created', 'Error Creating Service Request');
    const note = draft.AdditionalNotes;
    // This call also saves edits without a note. The note only decides which texts the user sees.
    const editing = ServiceRequestService.addNotes(draft, note);
    if (note) return send(editing, 'Success Adding Notes', 'Error Adding Notes');
    return send(editing, 'Success Editing Service Request', 'Error Editing Service Request');
  }
  async function save(): Promise<void> {
    await write();
    done();
  }

  async function changeStatus(status: 'open' | 'closed'): Promise<void> {
    const note = draft.AdditionalNotes;
    const changing = ServiceRequestService.changeStatus(draft, status, note);
    const text = `Service Request Successfully ${status}`;
    const failed = status === 'closed' ? 'Error Closing Service Request' : 'Error Reopening Service Request';
    // A note and the new status travel in one call, but a success is reported by two alerts: first
    // the note, then, for example, "Service Request Successfully closed". Without a note only the
    // second appears.
    if (!note) return send(changing, text, failed);
    await send(changing, 'Success Adding Notes', 'Error Adding Notes');
    alerts.push({ type: 'success', text });
  }

  return { form, draft, people, nearest, find, chooseTechnician, save, changeStatus };
}
