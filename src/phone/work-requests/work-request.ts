import type { ServiceRequest } from '@/common/api/field-work';
import { hasStatus } from '@/common/api/http';
import { device } from '@/common/device/device';
import { ServiceRequestService } from '@/common/field-work/service-request-service';
import { useEditor } from '@/common/forms/editor';
import { untilArrived } from '@/common/forms/failed-saves';
import { useForm } from '@/common/forms/form';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { formatPostalAddress } from '@/common/lib/postal-address';
import { ODataService } from '@/common/reports/odata-service';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { named, refusal } from '@/common/ui/failures';
import { hasDraft } from '@/common/ui/leaving';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { computed, getCurrentScope, nextTick, reactive, ref } from 'vue';

const GIVEN_AWAY = 'This request was given to a colleague meanwhile';
const DELETED = 'This request was deleted meanwhile';

/** One service request of the signed-in technician. */
export function useWorkRequest() {
  const states = useStates();
  const { req_id: id = 0 } = useParams<{ req_id?: number }>();
  const dealer_id = String(UserService.dealer_id);
  const { person_id } = UserService.user!;
  const screen = getCurrentScope()!;
  const form = useForm();
  const note = `work request ${id}`;
  const isWriting = ref(hasDraft(note));
  const additionalNotes = ref('');

  /** Users who must claim systems can open a customer only if the cloud lists that customer for them. */
  const isRestricted = UserService.userHasSystemCheckInRestriction();
  const canOpenCustomerInfo = ref(!isRestricted);
  async function findCustomer({ CustomerId, CustomerName }: ServiceRequest): Promise<void> {
    const found = await ODataService.getCustomersForDealer(dealer_id, CustomerName);
    canOpenCustomerInfo.value = found.some((one) => one.id === CustomerId);
  }

  /** Why the request is no longer this technician's, or an empty text. The page then shows only that. */
  const loss = ref('');
  /** The cloud refuses everything about a request that the technician has lost. One notice takes the place of all refusals. */
  async function orLost<T>(work: Promise<T>): Promise<T> {
    try {
      return await work;
    } catch (failure) {
      if (!hasStatus(failure, 403, 404)) throw failure;
      const own = await ServiceRequestService.getTechServiceRequest(person_id).catch(log.debug);
      if (!own || own.some(({ Id }) => sameId(Id, id))) throw failure; // there is another reason
      loss.value = hasStatus(failure, 404) ? DELETED : GIVEN_AWAY;
      if (screen.active) await untilArrived(); // whoever taps the request again waits for this save
      throw screen.active ? 'USER_CANCELLED' : refusal(loss.value);
    }
  }

  const request = useReading(
    'request',
    async () => {
      const read = await orLost(ServiceRequestService.getServiceRequestById(id));
      loss.value = sameId(read.TechnicianId, person_id) ? '' : GIVEN_AWAY;
      if (isRestricted) findCustomer(read).catch(log.error);
      return reactive(read);
    },
    { isLater: id <= 0 },
  );
  // The office may have changed or closed the request. A typed note belongs to the request as it is shown.
  whenBack(async () => isWriting.value || request.read());
  if (id <= 0) void states.go('dealer.workRequests', {}, { replace: true }); // an address without the id of a request

  const toList = () => states.closeTo('dealer.workRequests');
  async function changeStatus(now: 'open' | 'closed'): Promise<void> {
    await named('Error completing the request', orLost(ServiceRequestService.changeStatus(request.value!, now)));
    await toList();
  }

  const notes = useEditor(form, {
    write: () => orLost(ServiceRequestService.addNotes(request.value!, additionalNotes.value)),
    name: () => `The note for ${request.value!.CustomerName}`,
    of: () => note,
    failed: 'Error adding the note',
    leave() {
      additionalNotes.value = '';
      isWriting.value = false;
    },
  });
  async function focusNotes(): Promise<void> {
    isWriting.value = true;
    await nextTick();
    form.control('note')?.lead();
  }

  const address = computed(() => {
    const { ControlSystemAddress1: first, ControlSystemAddress2: second, ...system } = request.value!;
    const { ControlSystemCity: city, ControlSystemState: state, ControlSystemZip: zip } = system;
    const { topLine, bottomLine } = formatPostalAddress(first, second, city, state, zip);
    return [topLine, bottomLine].filter(Boolean);
  });
  async function navigateToSystem(): Promise<void> {
    if (!request.value!.ControlSystemAddress1) throw refusal('No address listed for this system');
    await named('unable to start navigation app', device.showWay(address.value.join(' ')));
  }

  const place = () => ({ dealer_id, customer_id: String(request.value!.CustomerId) });
  return reactive({
    form,
    loss,
    request,
    notes,
    address,
    canOpenCustomerInfo,
    canOpenSystemInfo: !isRestricted,
    additionalNotes,
    isWriting,
    completeJob: () => changeStatus('closed'),
    reOpenJob: () => changeStatus('open'),
    leaveLost() {
      form.pristine();
      return toList();
    },
    focusNotes,
    navigateToSystem,
    goToCustomerInfo: () => states.go('dealer.customer.customersummary', place()),
    goToSystemInfo: () =>
      states.go('dealer.customer.controlsystem.controlSystemLanding', {
        ...place(),
        control_system_id: String(request.value!.ControlSystemId),
      }),
  });
}
