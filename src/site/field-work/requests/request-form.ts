import type { ServiceRequest } from '@/common/api/field-work';
import type { Id } from '@/common/api/odata';
import { NearestTechService } from '@/common/field-work/nearest-tech-service';
import { ServiceRequestService } from '@/common/field-work/service-request-service';
import { characters, telephone } from '@/common/filters/text';
import { useForm } from '@/common/forms/form';
import { copy } from '@/common/lib/model';
import { noteRead } from '@/common/lib/whole-record';
import { formatPostalAddress } from '@/common/lib/postal-address';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { type Entry, entrySearch } from '@/common/widgets/entries';
import { reactive, ref, shallowRef } from 'vue';

export interface RequestProps {
  /** Without it the dialog makes a new one. */
  request?: ServiceRequest;
  /** For a new one; the system in context, unless given. */
  systemId?: Id;
  systemName?: string | null;
}

/** The form's own two fields travel with the record. */
type Draft = ServiceRequest & { isNew: boolean; AdditionalNotes: string };

function draftOf(request: ServiceRequest): Draft {
  const draft = reactive(copy(request));
  noteRead(draft);
  return Object.assign(draft, { isNew: false, AdditionalNotes: '' });
}
const blank = (ControlSystemName = ''): Draft =>
  reactive({
    TechnicianId: '',
    StartDate: '',
    Notes: '',
    ControlSystemName,
    isNew: true,
    AdditionalNotes: '',
  } as Draft);

/** What the office sees of a request that it can't change here, by subject. */
export function factsOf(request: ServiceRequest): { name: string; lines: string[] }[] {
  const { PanelHardwareModel: model, PanelSoftwareVersion: version } = request;
  const { ControlSystemCity: city, ControlSystemState: state } = request;
  const cut = (most: number, ...texts: (string | null)[]) => texts.map((text) => text && characters(text, most));
  const groups = {
    Customer: [
      ...cut(25, request.CustomerName),
      telephone(request.CustomerPhoneNumber),
      ...cut(25, request.CustomerEmail),
    ],
    System: [
      ...cut(30, request.ControlSystemName),
      model && version && model !== 'Video Only' ? `${model} - v${version}` : model,
    ],
    Location: [
      ...cut(30, request.ControlSystemAddress1, request.ControlSystemAddress2),
      formatPostalAddress('', '', characters(city, 30), characters(state, 30), request.ControlSystemZip).bottomLine,
    ],
    'Account Number': [request.PanelAccountNumber],
    'Created By': cut(30, request.RequestCreatedByName),
  };
  return Object.entries(groups)
    .map(([name, lines]) => ({
      name,
      lines: lines.filter((line) => typeof line === 'string' && line !== '') as string[],
    }))
    .filter(({ lines }) => lines.length > 0);
}

/** The dealer's people, for a choice. What failed once is asked for again when somebody looks for a name. */
function usePeople() {
  const people = shallowRef<Entry<number>[]>();
  const isLoading = ref(false);

  async function read(): Promise<Entry<number>[]> {
    isLoading.value = true;
    try {
      const all = (await UserService.dealerInfo?.getPersonnelNames()) ?? [];
      people.value = all.map(({ id, display, email }) => ({ value: id, label: display, caption: email }));
      return people.value;
    } finally {
      isLoading.value = false;
    }
  }
  read().catch((json: unknown) => alerts.push({ type: 'error', text: 'Unable to Retrieve Personnel', json }));

  const find = async (search: string) => entrySearch(await read())(search);
  return { people, isLoading, find };
}

/** One request in its dialog. What is typed stays there until the cloud has it. */
export function useRequestForm({ request, systemId, systemName }: RequestProps, saved: () => void, done: () => void) {
  const form = useForm();
  keepUnsaved(form, () => `service request ${request?.Id ?? 'new'}`);
  const system = systemId ?? UserService.control_system_id;
  const draft = request ? draftOf(request) : blank(systemName ?? '');
  const nearest = ref<string>();

  async function chooseNearest(): Promise<void> {
    const tech = await NearestTechService.retrieveNearestTech(system);
    if (!tech.id || !tech.person_id || draft.TechnicianId) return;
    nearest.value = tech.email;
    draft.TechnicianId = tech.person_id;
  }
  if (draft.isNew) void chooseNearest();

  async function send(work: Promise<unknown>, text: string, failed: string): Promise<boolean> {
    try {
      await work;
    } catch (json) {
      alerts.push({ type: 'error', text: failed, json });
      return false;
    }
    alerts.push({ type: 'success', text });
    form.pristine();
    saved();
    return true;
  }

  function create(): Promise<unknown> {
    const [DealerId, ControlSystemId] = [Number(UserService.dealer_id), Number(system)];
    return ServiceRequestService.createServiceRequest({ ...draft, DealerId, ControlSystemId, Type: 'service' }, draft);
  }

  async function addNotes(work: (note: string) => Promise<void>): Promise<boolean> {
    const note = draft.AdditionalNotes;
    const isAdded = await send(work(note), 'Success Adding Notes', 'Error Adding Notes');
    if (isAdded && draft.AdditionalNotes === note) draft.AdditionalNotes = '';
    return isAdded;
  }

  function write(): Promise<boolean> {
    if (draft.isNew) return send(create(), 'New Service Request Created', 'Error Creating Service Request');
    if (draft.AdditionalNotes) return addNotes((note) => ServiceRequestService.addNotes(draft, note));
    const editing = ServiceRequestService.addNotes(draft);
    return send(editing, 'Success Editing Service Request', 'Error Editing Service Request');
  }
  async function save(): Promise<void> {
    if (await write()) done();
  }

  async function changeStatus(status: 'open' | 'closed'): Promise<void> {
    const change = (note?: string) => ServiceRequestService.changeStatus(draft, status, note);
    const failed = status === 'closed' ? 'Error Closing Service Request' : 'Error Reopening Service Request';
    if (draft.AdditionalNotes) await addNotes(change);
    else await send(change(), `Service Request Successfully ${status}`, failed);
  }

  return { form, draft, nearest, ...usePeople(), save, changeStatus };
}
