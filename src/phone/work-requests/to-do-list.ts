import type { ServiceRequest } from '@/common/api/field-work';
import { byDay } from '@/common/field-work/by-day';
import { ServiceRequestService } from '@/common/field-work/service-request-service';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { computed, reactive, ref, shallowRef } from 'vue';

const RECENT_DAYS = 30;

function isShown({ Status, ClosedDate }: ServiceRequest, withClosed: boolean): boolean {
  if (Status === 'open') return true;
  const since = new Date();
  since.setDate(since.getDate() - RECENT_DAYS);
  return withClosed && Status === 'closed' && ClosedDate !== null && new Date(ClosedDate) >= since;
}

/** The work of the technician who is signed in. */
export function useToDoList() {
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  const jobsList = shallowRef<readonly ServiceRequest[]>([]);
  const showCompleted = ref(false);
  const begin = lastRun();

  async function load(): Promise<void> {
    const isLate = begin();
    status.value = 'loading';
    try {
      const jobs = await ServiceRequestService.getTechServiceRequest(UserService.user!.person_id);
      if (isLate()) return;
      jobsList.value = jobs;
      status.value = 'ready';
    } catch (failure) {
      if (isLate()) return;
      log.error('The work requests could not be read', failure);
      status.value = 'failed';
    }
  }
  void load();

  const jobsByDay = computed(() =>
    byDay(
      jobsList.value.filter((job) => isShown(job, showCompleted.value)),
      ({ StartDate }) => StartDate,
    ),
  );
  return reactive({ status, showCompleted, jobsByDay, load });
}
