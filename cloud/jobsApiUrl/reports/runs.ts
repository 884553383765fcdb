import type { ReportRecord } from '@/common/api/custom-reports';
import { Caller } from '../../access/caller';
import type { Right } from '../../access/rights';
import { type MailedFile, sendMail } from '../../core/outbox';
import type { World } from '../../core/world';
import { rowsFor } from '../../reportsApiUrl/ask';
import { logins } from '../../world/people/people';
import { reports } from '../../world/reports/reports';
import { nextRun } from '../../world/reports/schedule';
import { fileOf, tableOf } from './files';

/** What somebody needs for reports of one's own. */
export const rightFor = ({ Custom }: Pick<ReportRecord, 'Custom'>): Right =>
  Custom ? 'canViewBusinessAnalytics' : 'canViewReportingAnalytics';

interface Run {
  readonly Id: number;
  JobStatus: 'new' | 'running' | 'completed' | 'failed';
  file?: MailedFile;
}

/** The latest run of each report. */
export const runs = () => new Map<number, Run>();

function begin(world: World, { Id }: ReportRecord): Run {
  const run: Run = { Id: world.serial(), JobStatus: 'new' };
  world.of(runs).set(Id, run);
  return run;
}

/** Whose report it is, unless they have left or may no longer see it. */
function ownerOf(world: World, report: ReportRecord): Caller | undefined {
  const login = world.of(logins).get(report.UserId);
  if (!login || login.locked_at) return undefined;
  const owner = new Caller(world, login);
  return owner.sees(report.DealerId) && owner.may(rightFor(report), report.DealerId) ? owner : undefined;
}

/** What the business figures count, by the list that has them. */
const FIGURES = {
  Customers: 'customers',
  Systems: 'hv.GetControlSystems',
  'App Users': 'hv.GetCustomerUsers()',
  Cameras: 'hv.GetVideoDevices',
};

function contentOf(world: World, caller: Caller, report: ReportRecord) {
  const ask = (address: string) => rowsFor({ world, caller, url: new URL(address, 'http://cloud') });
  if (!report.Custom) return tableOf(report, ask(report.OdataQuery));
  const countOf = (list: string) => ask(`/cloud/reportsApiUrl/api/v1/dealers(${report.DealerId})/${list}`).length;
  const body = Object.entries(FIGURES).map(([name, list]) => [name, countOf(list)]);
  return { title: report.ReportName, head: ['Figure', 'Today'], body };
}

/** Takes the rows of this moment. The file is written when somebody opens it. */
function finish(world: World, report: ReportRecord, run = begin(world, report)): void {
  run.JobStatus = 'failed';
  const owner = ownerOf(world, report);
  if (!owner) return;
  const content = contentOf(world, owner, report);
  run.file = fileOf(content, report.Format);
  run.JobStatus = 'completed';
  if (!report.EmailList) return;
  sendMail(world, {
    to: report.EmailList.replaceAll(' ', ', '),
    subject: content.title,
    text: `${content.body.length} rows. ${report.CronDescription}`.trim(),
    file: run.file,
  });
}

/** Runs a report because somebody asked. */
export function start(world: World, report: ReportRecord): void {
  const run = begin(world, report);
  world.clock.after(1, () => {
    run.JobStatus = 'running';
  });
  world.clock.after(4, () => finish(world, report, run));
}

/** Has a report made when it is due, until it is changed or deleted. */
export function schedule(world: World, report: ReportRecord): void {
  const due = report.Enabled && report.CronExpression ? nextRun(report, world.clock.now()) : undefined;
  if (!due) return;
  world.clock.at(due, () => {
    if (world.of(reports).get(report.Id) !== report) return;
    schedule(world, report);
    finish(world, report);
  });
}
