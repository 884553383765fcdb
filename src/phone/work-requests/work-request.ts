import type { ServiceRequest } from '@/common/api/field-work';
import { device } from '@/common/device/device';
import { ServiceRequestService } from '@/common/field-work/service-request-service';
import { useForm } from '@/common/forms/form';
import { whileClosed } from '@/common/forms/while-closed';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { formatPostalAddress } from '@/common/lib/postal-address';
import { ODataService } from '@/common/reports/odata-service';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { isAwaited, keepUnsaved } from '@/common/ui/leaving';
import { computed, nextTick, reactive, ref } from 'vue';

/** Who must claim a system first reaches only those customers whom the cloud shows them. */
async function mayOpenCustomer({ CustomerId, CustomerName }: ServiceRequest): Promise<boolean> {
  if (!UserService.userHasSystemCheckInRestriction()) return true;
  try {
    const found = await ODataService.getCustomersForDealer(UserService.dealer_id!, CustomerName);
    return found.some(({ id }) => id === CustomerId);
  } catch (failure) {
    log.error('The customer of the request could not be read', failure);
    return false;
  }
}

/** One request of the technician who is signed in. */
export function useWorkRequest() {
  const states = useStates();
  const { req_id: id } = useParams<{ req_id: number }>();
  const form = useForm();
  const note = `work request ${id}`;
  const isWriting = ref(isAwaited(note));
  keepUnsaved(form, () => note);
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  const request = ref<ServiceRequest>();
  const canOpenCustomerInfo = ref(false);
  const canOpenSystemInfo = !UserService.userHasSystemCheckInRestriction();
  const additionalNotes = ref('');
  const [begin, beginChange] = [lastRun(), lastRun()];

  async function load(): Promise<void> {
    const isLate = begin();
    status.value = 'loading';
    try {
      const read = await ServiceRequestService.getServiceRequestById(id);
      if (isLate()) return;
      request.value = read;
      status.value = 'ready';
      canOpenCustomerInfo.value = await mayOpenCustomer(read);
    } catch (failure) {
      if (isLate()) return;
      log.error('The work request could not be read', failure);
      status.value = 'failed';
    }
  }
  if (id > 0) void load();
  else void states.go('dealer.workRequests', {}, { replace: true }); // a typed address doesn't say which

  async function changeStatus(now: 'open' | 'closed'): Promise<void> {
    const isLate = beginChange();
    try {
      await ServiceRequestService.changeStatus(request.value!, now);
    } catch (json) {
      alerts.push({ type: 'error', text: 'Error completing the request', json });
      return;
    }
    if (!isLate()) await states.closeTo('dealer.workRequests');
  }

  async function focusNotes(): Promise<void> {
    isWriting.value = true;
    await nextTick();
    form.control('note')?.lead();
  }
  function cancelNotes(): void {
    additionalNotes.value = '';
    form.pristine();
    isWriting.value = false;
  }
  const addNotes = () =>
    whileClosed(form, async () => {
      try {
        await ServiceRequestService.addNotes(request.value!, additionalNotes.value);
      } catch (json) {
        alerts.push({ type: 'error', text: 'Error adding the note', json });
        return;
      }
      cancelNotes();
    });

  const address = computed(() => {
    const { ControlSystemAddress1: first, ControlSystemAddress2: second, ...system } = request.value!;
    const { ControlSystemCity: city, ControlSystemState: state, ControlSystemZip: zip } = system;
    const { topLine, bottomLine } = formatPostalAddress(first, second, city, state, zip);
    return [topLine, bottomLine].filter(Boolean);
  });
  function navigateToSystem(): void {
    if (!request.value!.ControlSystemAddress1) {
      alerts.push({ type: 'error', text: 'No address listed for this system' });
      return;
    }
    device.showWay(address.value.join(' ')).catch((json: unknown) => {
      alerts.push({ type: 'error', text: 'unable to start navigation app', json });
    });
  }

  const place = () => ({ dealer_id: String(UserService.dealer_id), customer_id: String(request.value!.CustomerId) });
  return reactive({
    form,
    status,
    request,
    address,
    canOpenCustomerInfo,
    canOpenSystemInfo,
    additionalNotes,
    isWriting,
    load,
    completeJob: () => changeStatus('closed'),
    reOpenJob: () => changeStatus('open'),
    focusNotes,
    cancelNotes,
    addNotes,
    navigateToSystem,
    goToCustomerInfo: () => states.go('dealer.customer.customersummary', place()),
    goToSystemInfo: () =>
      states.go('dealer.customer.controlsystem.controlSystemLanding', {
        ...place(),
        control_system_id: String(request.value!.ControlSystemId),
      }),
  });
}
