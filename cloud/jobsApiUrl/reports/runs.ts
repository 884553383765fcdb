import type { ReportRecord } from '@/common/api/custom-reports';
import { Caller } from '../../access/caller';
import type { Right } from '../../access/rights';
import { type MailedFile, sendMail } from '../../core/outbox';
import { makeSwitch, switches } from '../../core/switches';
import type { World } from '../../core/world';
import { rowsOf } from '../../reportsApiUrl/report-query';
import { logins } from '../../world/people/people';
import { reports } from '../../world/reports/reports';
import { nextRun } from '../../world/reports/schedule';
import { businessFile } from './business-file';
import { businessReport } from './business-report';
import { fileOf, tableOf } from './files';

/** The right that a user needs for their own reports. */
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

/** The owner of a report, unless they have left or may no longer see it. */
function ownerOf(world: World, report: ReportRecord): Caller | undefined {
  const login = world.of(logins).get(report.UserId);
  if (!login || login.locked_at) return undefined;
  const owner = new Caller(world, login);
  return owner.sees(report.DealerId) && owner.may(rightFor(report), report.DealerId) ? owner : undefined;
}

interface Content {
  readonly title: string;
  /** The text of the mail, to which the file is attached. */
  readonly text: string;
  readonly file: MailedFile;
}

/** The content of a report at this moment. */
function contentOf(world: World, caller: Caller, report: ReportRecord): Content {
  if (report.Custom) {
    const figures = businessReport(world, report);
    return { title: report.ReportName, text: `${figures.dealer}, ${figures.day}.`, file: businessFile(figures) };
  }
  const table = tableOf(report, rowsOf({ world, caller, url: new URL(report.OdataQuery, 'http://cloud') }));
  return { title: table.title, text: `${table.body.length} rows.`, file: fileOf(table, report.Format) };
}

/** How many of the next runs fail. */
const failing = () => ({ runs: 0 });
switches.reports = makeSwitch('Lets the next report runs fail.', { runs: 'number' }, (world, { runs: count = 1 }) => {
  world.of(failing).runs = count;
});

/** Ends a run. The file itself is written when somebody opens it. */
function finish(world: World, report: ReportRecord, run = begin(world, report)): void {
  run.JobStatus = 'failed';
  const faults = world.of(failing);
  if (faults.runs > 0) {
    faults.runs--;
    return;
  }
  const owner = ownerOf(world, report);
  if (!owner) return;
  const { title, text, file } = contentOf(world, owner, report);
  run.file = file;
  run.JobStatus = 'completed';
  if (!report.EmailList) return;
  sendMail(world, {
    to: report.EmailList.replaceAll(' ', ', '),
    subject: title,
    text: `${text} ${report.CronDescription}`.trim(),
    file,
  });
}

/** Runs a report on request. */
export function start(world: World, report: ReportRecord): void {
  const run = begin(world, report);
  world.clock.after(1, () => {
    run.JobStatus = 'running';
  });
  world.clock.after(4, () => finish(world, report, run));
}

/** Plans the next run of a report. It is skipped if the report was changed or deleted by then. */
export function schedule(world: World, report: ReportRecord): void {
  const due = report.Enabled && report.CronExpression ? nextRun(report, world.clock.now()) : undefined;
  if (!due) return;
  world.clock.at(due, () => {
    if (world.of(reports).get(report.Id) !== report) return;
    schedule(world, report);
    finish(world, report);
  });
}
