/*
 * Gives the service request page its list, grouped by day, and the actions for each request. A
 * single reading holds the dealer's requests, and the status filter, the grouping and the search
 * are all computed from it, so a new read updates everything. Deleting and reopening go through
 * `change`, which reads again after a success, and closing the dialog leads to a read as well.
 */
import type { ServiceRequest } from '@/common/api/field-work';
import { byDay } from '@/common/field-work/by-day';
import { ServiceRequestService } from '@/common/field-work/service-request-service';
import { numOpenJobs } from '@/common/filters/lists';
import { forSearch } from '@/common/lib/search-text';
import { UserService } from '@/common/session/user-service';
import { toText } from '@/common/systems/notes/note-text';
import { alerts } from '@/common/ui/alerts';
import { dialogWithDraft } from '@/common/ui/dialog-with-draft';
import { named } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { computed, reactive, ref } from 'vue';
import ServiceRequestDialog from './service-request.vue';

const textOf = (request: ServiceRequest) =>
  forSearch(Object.values({ ...request, Notes: toText(request.Notes) }).join('\n'));

/** The service requests of the dealer, grouped by day. */
export function useServiceRequests() {
  const dealerId = UserService.dealer_id!;
  const requests = useReading('service requests', () => ServiceRequestService.getDealerServiceRequest(dealerId), {
    failed: 'Error Getting Service Requests',
  });
  whenBack(requests.read); // technicians close them on the phone
  const all = computed((): readonly ServiceRequest[] => requests.value ?? []);
  const showCompleted = ref(false);
  const search = ref('');

  const shown = computed(() =>
    byDay(
      all.value.filter(({ Status }) => showCompleted.value || Status === 'open'),
      ({ StartDate }) => StartDate,
    ),
  );
  // The search texts are built once per read, so typing repeats only the `includes`. The `!` in
  // `found` relies on `byDay` passing on the same request objects, as they are the keys.
  const texts = computed(() => new Map(all.value.map((request) => [request, textOf(request)])));
  // Days without a match are dropped, so that no empty group is left.
  const found = computed(() => {
    const text = forSearch(search.value);
    if (!text) return shown.value;
    return shown.value
      .map((day) => day.filter((request) => texts.value.get(request)!.includes(text)))
      .filter((day) => day.length > 0);
  });

  // The caller has already started `work`. If the awaited promise rejects, neither the success
  // alert nor the new read happens.
  async function change(work: Promise<unknown>, text: string, failed: string): Promise<void> {
    await Popups.busy(named(failed, work), 'Saving...');
    alerts.push({ type: 'success', text });
    await requests.read();
  }
  // The request to the cloud is created only after the user has confirmed, because calling the
  // service is what sends it.
  async function remove({ Id }: ServiceRequest): Promise<void> {
    const question = 'Are you sure you want to delete this Service Request?';
    if (!(await Popups.confirm(`Request ID # ${Id}`, question, 'Confirm', { danger: true }))) return;
    const deleting = ServiceRequestService.deleteServiceRequest(Id);
    await change(deleting, 'Service Request Delete Successful', 'Error Deleting Service Request');
  }
  const reopen = (request: ServiceRequest) =>
    change(
      ServiceRequestService.changeStatus(request, 'open'),
      'Service Request Reopen Successful',
      'Error Reopening Service Request',
    );
  const open = dialogWithDraft(
    ({ Id }: ServiceRequest) => `service request ${Id}`,
    async (show, request) => {
      await show(ServiceRequestDialog, { request });
      await requests.read(); // also after "Cancel": a colleague may have closed it, or the answer to a save was lost
    },
    () => requests.value,
  );

  return reactive({
    requests,
    showCompleted,
    search,
    /** Not affected by the search. */
    openCount: computed(() => numOpenJobs(shown.value)),
    found,
    // Any status other than 'open' counts as completed here: a 'closed' request can be reopened
    // and viewed, but not edited or deleted. "Edit" and "View Request" open the same dialog.
    actionsOf: (request: ServiceRequest) => {
      const isOpen = request.Status === 'open';
      return [
        { label: 'Edit', may: isOpen, run: () => open(request) },
        { label: 'Delete', may: isOpen, run: () => remove(request), class: 'text-negative' },
        { label: 'Reopen Request', may: !isOpen, run: () => reopen(request) },
        { label: 'View Request', may: !isOpen, run: () => open(request) },
      ];
    },
  });
}
