import { log } from '@/common/lib/log';
import { CustomReportsService } from '@/common/reports/custom-reports-service';
import type { CustomReport } from '@/common/reports/custom-report';
import { PersonUsersService } from '@/common/people/person-users-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { told } from '@/common/ui/told';
import { useAsyncState } from '@vueuse/core';
import { computed, reactive } from 'vue';
import { openReportSchedule } from './schedule';

export interface Kept {
  readonly report: CustomReport;
  /** Whose it is. */
  readonly creator: string;
}

/** All reports of the dealer's people. Nobody looks after those of people who have left, and they are mailed no more. */
export function useReportsManagement() {
  const dealerId = UserService.dealer_id!;
  let emails: Map<number, string> | undefined;
  async function readEmails(): Promise<Map<number, string>> {
    const people = await PersonUsersService.getPersonnel();
    return new Map(people.map((person) => [person.user_id, person.person_email_address]));
  }

  async function read(): Promise<Kept[]> {
    const [reports, creators] = await Promise.all([
      told('Error retrieving reports', CustomReportsService.getAllReportsForDealer(dealerId)),
      emails ?? told('Error retrieving users', readEmails()),
    ]);
    emails = creators;
    return reports.flatMap((report) => {
      const creator = creators.get(report.UserId!);
      return creator ? [{ report, creator }] : [];
    });
  }
  const { state: kept, error, execute } = useAsyncState(read, undefined, { resetOnExecute: false, onError: log.debug });
  const load = () => execute();

  return reactive({
    custom: computed(() => kept.value?.filter(({ report }) => !report.Custom)),
    analytics: computed(() => kept.value?.filter(({ report }) => report.isAnalytics)),
    hasFailed: computed(() => Boolean(error.value)),
    load,
    async edit({ report: { Id: id } }: Kept): Promise<void> {
      if (await openReportSchedule({ id })) await load();
    },
    async remove({ report }: Kept): Promise<void> {
      try {
        await report.delete();
      } catch (json) {
        alerts.push({ type: 'error', text: 'Error deleting report', json });
        return;
      }
      alerts.push({ type: 'success', text: 'Report deleted successfully' });
      await load();
    },
  });
}
