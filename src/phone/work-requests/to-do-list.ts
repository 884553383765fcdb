/*
 * Reads the technician's service requests, filters them and groups them by start date. The switch
 * for completed requests only changes the filter, so it needs no new reading.
 */
import type { ServiceRequest } from '@/common/api/field-work';
import { byDay } from '@/common/field-work/by-day';
import { ServiceRequestService } from '@/common/field-work/service-request-service';
import { UserService } from '@/common/session/user-service';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { computed, reactive, ref } from 'vue';

const RECENT_DAYS = 30;

/**
 * Open requests always pass. Closed ones need the switch and a closing date within 30 days of this
 * moment: on 31 March at noon, the limit is 1 March at noon. Other statuses never pass.
 */
function isShown({ Status, ClosedDate }: ServiceRequest, withClosed: boolean): boolean {
  if (Status === 'open') return true;
  const since = new Date();
  since.setDate(since.getDate() - RECENT_DAYS);
  return withClosed && Status === 'closed' && ClosedDate !== null && new Date(ClosedDate) >= since;
}

/** The service requests of the signed-in technician, by day. */
export function useToDoList() {
  const showCompleted = ref(false);
  const { person_id } = UserService.user!;
  const jobs = useReading('requests', () => ServiceRequestService.getTechServiceRequest(person_id));
  whenBack(jobs.read);
  const jobsByDay = computed(() =>
    byDay(
      (jobs.value ?? []).filter((job) => isShown(job, showCompleted.value)),
      ({ StartDate }) => StartDate,
    ),
  );
  return reactive({ jobs, showCompleted, jobsByDay });
}
