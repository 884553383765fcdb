import type { ServiceRequest } from '@/common/api/field-work';
import { device } from '@/common/device/device';
import { ServiceRequestService } from '@/common/field-work/service-request-service';
import { useEditor } from '@/common/forms/editor';
import { useForm } from '@/common/forms/form';
import { log } from '@/common/lib/log';
import { formatPostalAddress } from '@/common/lib/postal-address';
import { ODataService } from '@/common/reports/odata-service';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { named, refusal } from '@/common/ui/failures';
import { hasDraft } from '@/common/ui/leaving';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { computed, nextTick, reactive, ref } from 'vue';

/** One service request of the signed-in technician. */
export function useWorkRequest() {
  const states = useStates();
  const { req_id: id = 0 } = useParams<{ req_id?: number }>();
  const dealer_id = String(UserService.dealer_id);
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

  const request = useReading(
    'request',
    async () => {
      const read = await ServiceRequestService.getServiceRequestById(id);
      if (isRestricted) findCustomer(read).catch(log.error);
      return reactive(read);
    },
    { isLater: id <= 0 },
  );
  // The office may have changed or closed the request. A typed note belongs to the request as it is shown.
  whenBack(async () => isWriting.value || request.read());
  if (id <= 0) void states.go('dealer.workRequests', {}, { replace: true }); // an address without the id of a request

  async function changeStatus(now: 'open' | 'closed'): Promise<void> {
    await named('Error completing the request', ServiceRequestService.changeStatus(request.value!, now));
    await states.closeTo('dealer.workRequests');
  }

  const notes = useEditor(form, {
    write: () => ServiceRequestService.addNotes(request.value!, additionalNotes.value),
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
    request,
    notes,
    address,
    canOpenCustomerInfo,
    canOpenSystemInfo: !isRestricted,
    additionalNotes,
    isWriting,
    completeJob: () => changeStatus('closed'),
    reOpenJob: () => changeStatus('open'),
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
