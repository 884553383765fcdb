import { CustomReportsService } from '@/common/reports/custom-reports-service';
import type { CustomReport } from '@/common/reports/custom-report';
import { PersonUsersService } from '@/common/people/person-users-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { dialogWithDraft } from '@/common/ui/dialog-with-draft';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { openReportSchedule } from './schedule';

export interface Kept {
  readonly report: CustomReport;
  /** The e-mail address of the report's owner. */
  readonly creator: string;
}

/** All reports of the dealer's people. Leaves out those of people who have left, which are not mailed any more. */
export function useReportsManagement() {
  const dealerId = UserService.dealer_id!;
  let emails: Map<number, string> | undefined;
  async function readEmails(): Promise<Map<number, string>> {
    const people = await PersonUsersService.getPersonnel();
    return new Map(people.map((person) => [person.user_id, person.person_email_address]));
  }

  async function read(): Promise<Kept[]> {
    const [reports, creators] = await Promise.all([
      named('Error retrieving reports', CustomReportsService.getAllReportsForDealer(dealerId)),
      emails ?? named('Error retrieving users', readEmails()),
    ]);
    emails = creators;
    return reports.flatMap((report) => {
      const creator = creators.get(report.UserId!);
      return creator ? [{ report, creator }] : [];
    });
  }
  const kept = useReading('reports', read);
  whenBack(kept.read);

  const edit = dialogWithDraft(
    ({ report }: Kept) => `schedule of report ${report.Id}`,
    async (open, { report }) => {
      if (await openReportSchedule(open, report.Id)) await kept.read();
    },
    () => kept.value,
  );

  return {
    kept,
    edit,
    async remove({ report }: Kept): Promise<void> {
      await named('Error deleting report', report.delete());
      alerts.push({ type: 'success', text: 'Report deleted successfully' });
      // Reading all of them again would close the question that is already open for the next one.
      kept.value = kept.value?.filter((one) => one.report !== report);
    },
  };
}
