import type { ReportRecord } from '@/common/api/custom-reports';
import { Caller } from '../../access/caller';
import type { Right } from '../../access/rights';
import { type MailedFile, sendMail } from '../../core/outbox';
import { makeSwitch, switches } from '../../core/switches';
import type { World } from '../../core/world';
import { rowsFor } from '../../reportsApiUrl/ask';
import { logins } from '../../world/people/people';
import { reports } from '../../world/reports/reports';
import { nextRun } from '../../world/reports/schedule';
import { businessFile } from './business-file';
import { businessReport } from './business-report';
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

interface Content {
  readonly title: string;
  /** What the mail says beside its file. */
  readonly text: string;
  readonly file: MailedFile;
}

/** What a report tells at this moment. */
function contentOf(world: World, caller: Caller, report: ReportRecord): Content {
  if (report.Custom) {
    const figures = businessReport(world, report);
    return { title: report.ReportName, text: `${figures.dealer}, ${figures.day}.`, file: businessFile(figures) };
  }
  const table = tableOf(report, rowsFor({ world, caller, url: new URL(report.OdataQuery, 'http://cloud') }));
  return { title: table.title, text: `${table.body.length} rows.`, file: fileOf(table, report.Format) };
}

/** How many of the next runs fail. */
const failing = () => ({ runs: 0 });
switches.reports = makeSwitch('The next runs of reports fail.', { runs: 'number' }, (world, { runs: count = 1 }) => {
  world.of(failing).runs = count;
});

/** The file is written when somebody opens it. */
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
