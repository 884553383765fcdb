/*
 * Gets a file of a dealer's figures by running a report stored in the cloud. `printReport` takes
 * the user's on-demand report, or replaces it if its time zone isn't the browser's, starts a run,
 * polls `isRunning` with a second's pause and then downloads the result. The report stays stored,
 * so the next download from the same zone creates nothing.
 */
import type { Id } from '@/common/api/odata';
import { send } from '@/common/api/http';
import { CustomReportsAPI } from '@/common/api/reporting';
import { PROPS } from '@/common/config/props';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { CustomReport } from '@/common/reports/custom-report';
import { CustomReportsService } from '@/common/reports/custom-reports-service';
import { UserService } from '@/common/session/user-service';
import { promiseTimeout } from '@vueuse/core';
import { browserZone } from './browser-zone';

/** The user's own report for downloads. It has no schedule and is never mailed. */
async function ownRecord(dealerId: number): Promise<CustomReport | undefined> {
  const reports = await CustomReportsService.getAllReportsForUser(dealerId, UserService.user!.id);
  return reports.find(({ isAnalytics, CustomRequest }) => isAnalytics && CustomRequest.ondemand);
}

async function newRecord(dealerId: number, TimeZone: string): Promise<CustomReport> {
  const report = new CustomReport({
    UserId: UserService.user!.id,
    DealerId: dealerId,
    ReportName: 'Business Health Report',
    Custom: true,
    CustomRequest: { type: 'business_analytics', ondemand: true },
    TimeZone,
  });
  // The empty schedule and mailing list must follow the spread, or the values from `toJson` would
  // win.
  const stored = await CustomReportsAPI.createReport({ ...report.toJson(), CronExpression: '', EmailList: '' });
  if (!stored?.Id) throw new Error('The cloud answered no report');
  return new CustomReport(stored);
}

async function isRunning(report_id: Id): Promise<boolean> {
  const group = await CustomReportsAPI.getReportStatus({ report_id });
  // Only the first job counts. Without one the status is undefined, which the error reports as "no
  // job".
  const status = group.SchedulerJobs[0]?.JobStatus;
  if (JobSchedulerService.isRunningStatus(status)) return true;
  if (JobSchedulerService.isCompleteStatus(status)) return false;
  // A status that is neither running nor complete ends the polling with an error; returning false
  // would lead to a download.
  throw new Error(`The run of the report ended with "${status ?? 'no job'}"`);
}

/** Prints the current business figures to a file. Takes no further step once `waiting` is aborted. */
export async function printReport(dealerId: number, waiting: AbortSignal): Promise<Blob> {
  const zone = browserZone();
  let report = await ownRecord(dealerId);
  // Checked after each await, because the signal isn't passed to the calls: one under way
  // finishes, but the next doesn't start.
  waiting.throwIfAborted();
  if (report && report.TimeZone !== zone) {
    await report.delete(); // changing it would make the cloud mail it
    waiting.throwIfAborted();
    // Cleared so that `??=` below creates a report in the right zone.
    report = undefined;
  }
  report ??= await newRecord(dealerId, zone);
  waiting.throwIfAborted();
  await report.runReport();
  waiting.throwIfAborted();
  while (await isRunning(report.Id!)) {
    // An abort during this pause takes effect only when it ends, up to a second later.
    await promiseTimeout(1000);
    waiting.throwIfAborted();
  }
  waiting.throwIfAborted();
  const file = await send<Blob>({
    url: `${PROPS.jobsApiUrl}/api/v1/SchedulerJobReports/${report.Id}/download`,
    as: 'blob',
  });
  waiting.throwIfAborted();
  return file;
}
