import type { UserRecord } from '@/common/api/people';
import { openRequests } from '@/common/field-work/open-requests';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import type { CustomReport } from '@/common/reports/custom-report';
import { CustomReportsService } from '@/common/reports/custom-reports-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';

/** The reports that ended with this person, although others got them by e-mail. */
async function endedReports({ id, email }: UserRecord): Promise<string[]> {
  if (!UserService.canViewReportingAnalytics()) return [];
  const reports = await CustomReportsService.getAllReportsForDealer(UserService.dealer_id!).catch(log.debug);
  const isForOthers = ({ EmailList }: Partial<CustomReport>) =>
    String(EmailList ?? '')
      .split(/[ ,]+/)
      .some((address) => address && address !== email);
  const ended = (reports ?? []).filter((report) => sameId(report.UserId, id) && report.Enabled && isForOthers(report));
  return ended.map(({ ReportName }) => ReportName ?? '');
}

/** To be called after a person was deleted. Names what others wait for in vain, unless somebody takes it over. */
export async function tellLeftWork(person: UserRecord): Promise<void> {
  const [requests, reports] = await Promise.all([
    openRequests(({ TechnicianId }) => sameId(TechnicianId, person.person_id)),
    endedReports(person),
  ]);
  const told = [
    requests.length && `These service requests have no technician now: ${firstFew(requests)}`,
    reports.length && `Nobody gets these reports any more: ${firstFew(reports)}`,
  ].filter(Boolean);
  if (told.length) alerts.push({ type: 'warning', title: person.email, text: told.join('. '), stays: true });
}
