import type { UserRecord } from '@/common/api/people';
import { openRequests } from '@/common/field-work/open-requests';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { PersonUsersService } from '@/common/people/person-users-service';
import type { CustomReport } from '@/common/reports/custom-report';
import { CustomReportsService } from '@/common/reports/custom-reports-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';

const addressesOf = ({ EmailList }: CustomReport): string[] =>
  String(EmailList).toLowerCase().split(/[ ,]+/).filter(Boolean);

/**
 * The reports that ended with this person, although others got them by e-mail, and those of others that go on being
 * mailed to this person.
 */
async function reportsOf(dealer_id: number, { id, email }: UserRecord): Promise<Record<'ended' | 'mailed', string[]>> {
  if (!UserService.canViewReportingAnalytics()) return { ended: [], mailed: [] };
  const all = (await CustomReportsService.getAllReportsForDealer(dealer_id).catch(log.debug)) ?? [];
  const own = email.toLowerCase();
  const namesOf = (isMeant: (report: CustomReport) => boolean) =>
    all.filter((report) => report.Enabled && isMeant(report)).map(({ ReportName }) => ReportName ?? '');
  return {
    ended: namesOf((report) => sameId(report.UserId, id) && addressesOf(report).some((address) => address !== own)),
    mailed: namesOf((report) => !sameId(report.UserId, id) && addressesOf(report).includes(own)),
  };
}

/** The customers whose systems this person can still use with the end-user app. */
async function customersOf({ person_id }: UserRecord): Promise<string[]> {
  const logins = await PersonUsersService.getByPersonId(person_id).catch(log.debug);
  return [...new Set(logins?.flatMap(({ customer_name }) => customer_name ?? []))];
}

/**
 * To be called after a person was deleted. Names what others wait for in vain, unless somebody takes it over, and
 * what this person still gets and can still use.
 */
export async function tellLeftWork(dealer_id: number, person: UserRecord): Promise<void> {
  const [requests, reports, customers] = await Promise.all([
    openRequests(dealer_id, ({ TechnicianId }) => sameId(TechnicianId, person.person_id)),
    reportsOf(dealer_id, person),
    customersOf(person),
  ]);
  const told = [
    requests.length && `These service requests have no technician now: ${firstFew(requests)}`,
    reports.ended.length && `Nobody gets these reports any more: ${firstFew(reports.ended)}`,
    reports.mailed.length && `These reports are still mailed to this address: ${firstFew(reports.mailed)}`,
    customers.length && `This person is still an app user of these customers: ${firstFew(customers)}`,
  ].filter(Boolean);
  if (told.length) alerts.push({ type: 'warning', title: person.email, text: told.join('. '), stays: true });
}
