/*
 * Serves the scheduled reports of dealers: listing, creating, changing and deleting them, and
 * running them and downloading the result. Requests for a single report first load it through one
 * function that also checks the caller's right to it. Sent records are merged and validated before
 * anything is stored, and each saved report is then planned anew. Starting or downloading a run,
 * or changing recipients, additionally needs the right to see the content. The runs themselves are
 * kept apart from the reports, under the report's Id.
 */
import type { ReportBody, ReportColumn, ReportRecord, ReportRun } from '@/common/api/custom-reports';
import { COLUMN_TYPES } from '@/common/reports/report-columns';
import type { Caller } from '../../access/caller';
import { bodyOf, type Call, routeGroup } from '../../access/service';
import { notFound, refuse } from '../../core/errors';
import { openFile } from '../../core/outbox';
import { atMost, check, isEmail, isRecord, listOf, oneOf, applyFields } from '../../core/records';
import { checkReportQuery } from '../../reportsApiUrl/report-query';
import { TIME_ZONES } from '../../world/places/time-zones';
import { blankReport, reports } from '../../world/reports/reports';
import { describe, isSchedule } from '../../world/reports/schedule';
import { rightFor, runs, schedule, start } from './runs';

const service = routeGroup();
const PATH = '/api/v1/SchedulerJobReports';

/**
 * Both the form for a new report and the creation of one start from these values, so a new report
 * belongs to the caller.
 */
const blank = (caller: Caller, DealerId: number): Omit<ReportRecord, 'Id'> => ({
  ...blankReport(),
  UserId: caller.login.id,
  DealerId,
});

/** For their own reports users need the right to see the content, and for others' the right to manage all reports. */
const rightTo = (caller: Caller, report: ReportRecord) =>
  report.UserId === caller.login.id ? rightFor(report) : 'canManageBusinessAnalytics';

function reportOf(call: Call): ReportRecord {
  const { world, caller } = call.var;
  const report = world.of(reports).get(call.req.param('id'));
  // A report of a dealer that the caller can't see looks the same as one that doesn't exist. Only
  // callers who see the dealer can get as far as a refusal for a lacking right.
  if (!report || !caller.sees(report.DealerId)) throw notFound();
  caller.must(rightTo(caller, report), report.DealerId);
  return report;
}

/** The right to manage all reports doesn't include seeing their content, or having it sent to somebody. */
function mustSee(call: Call, report: ReportRecord): void {
  const { caller } = call.var;
  caller.must(rightFor(report), report.DealerId);
  // Business figures aren't made from a query, so only the other reports have one to check. A
  // relative query is resolved against the address of this request.
  if (!report.Custom) checkReportQuery({ ...call.var, url: new URL(report.OdataQuery, call.req.url) });
}

/**
 * Like the other validators here, it returns a message for a fault and false if there is none. A
 * missing value becomes the text "undefined", which JSON.parse rejects.
 */
const isJson = (text: unknown) => {
  try {
    return !isRecord(JSON.parse(String(text))) && 'is no record';
  } catch {
    return 'is no JSON';
  }
};
const areEmails = (list: unknown) =>
  String(list)
    .split(' ')
    .some((address) => isEmail(address)) && 'has something that is no e-mail address';
/**
 * The type of a column may be left out, but one that is given must be among the known types.
 */
const areColumns = (list: unknown) =>
  !listOf(list as ReportColumn[]).every(
    ({ name, field, type }) =>
      typeof name === 'string' && typeof field === 'string' && (!type || COLUMN_TYPES.includes(type)),
  ) && 'has something that is no column';

/**
 * The query of a report is answered here, with the rights of its owner. If it names any other address, it is refused.
 */
function checkQuery(call: Call, { OdataQuery, DealerId }: ReportRecord): void {
  const here = new URL(call.req.url);
  const url = URL.canParse(OdataQuery, here) ? new URL(OdataQuery, here) : undefined;
  // For dealer 741 the path must start with /cloud/reportsApiUrl/api/v1/dealers(741)/, so a query
  // about dealers(381) is refused with 422. The parsed path is compared, in which steps such as
  // ".." are already resolved.
  const base = `/cloud/reportsApiUrl/api/v1/dealers(${DealerId})/`;
  if (url?.host !== here.host || !url.pathname.startsWith(base))
    throw refuse(422, { OdataQuery: ['is no question about this dealer'] });
  checkReportQuery({ ...call.var, url });
}

/** Returns the report with the sent fields. Its owner never changes. */
function read(call: Call, before: ReportRecord, sent: Partial<ReportBody>): ReportRecord {
  // The changes go into a copy. The stored report must stay as it was, because the query and the
  // recipients are compared with it later, and because plans recognize an outdated report by its
  // being another object.
  const report = applyFields({ ...before }, sent, ['Id', 'UserId', 'DealerId', 'CronDescription']);
  const mayRun = !report.CronExpression || isSchedule(report);
  check(report, {
    ReportName: [atMost(255)],
    Format: [oneOf('Pdf', 'Html', 'Xlsx')],
    // A report without a schedule may have any time zone.
    TimeZone: report.CronExpression ? [oneOf(...Object.keys(TIME_ZONES))] : [atMost(255)],
    CronExpression: [() => !mayRun && 'is no schedule'],
    EmailList: [areEmails],
    ConfigData: [isJson],
    CustomRequest: [isJson],
    HeaderMap: [areColumns],
  });
  // An unchanged query isn't checked again, so somebody who manages reports can edit the other
  // fields of one whose query they may not ask themselves.
  const isKnown = before.OdataQuery !== '' && report.OdataQuery === before.OdataQuery;
  if (!report.Custom && !isKnown) checkQuery(call, report);
  report.CronDescription = describe(report.CronExpression);
  return report;
}

// Must be registered before the route with :id, which would otherwise take "new" for an Id.
service.get(`${PATH}/new`, ({ var: { caller }, json }) => json(blank(caller, caller.login.accessible_id)));

service.get(`${PATH}/Dealers/:dealer`, (call) => {
  const { world, caller } = call.var;
  const { id } = caller.dealer(call.req.param('dealer'));
  caller.must('canManageBusinessAnalytics', id);
  return call.json(world.of(reports).filter(({ DealerId }) => DealerId === id));
});

service.get(`${PATH}/Dealers/:dealer/users/:user`, (call) => {
  const { world, caller } = call.var;
  const { id } = caller.dealer(call.req.param('dealer'));
  const user = Number(call.req.param('user'));
  // A user that is no number becomes NaN, which equals no login, so such a request needs the right
  // to manage as well and then finds nothing.
  if (user !== caller.login.id) caller.must('canManageBusinessAnalytics', id);
  const theirs = world.of(reports).filter(({ DealerId, UserId }) => DealerId === id && UserId === user);
  // Users may own reports that they have lost the right to see, such as business figures. Those
  // are left out instead of failing the whole list.
  return call.json(theirs.filter((report) => caller.may(rightTo(caller, report), id)));
});

/** Always empty, because reports are about all customers of a dealer. */
service.get(`${PATH}/Dealers/:dealer/customers/:customer`, (call) => {
  const { dealer_id } = call.var.caller.customer(call.req.param('customer'));
  if (dealer_id !== Number(call.req.param('dealer'))) throw notFound();
  return call.json([]);
});

service.post(PATH, async (call) => {
  const { world, caller } = call.var;
  const sent = await bodyOf<ReportBody>(call);
  const { id } = caller.dealer(sent.DealerId);
  // The Id 0 only completes the record for the validation and is dropped before the report is
  // added.
  const { Id: _, ...record } = read(call, { Id: 0, ...blank(caller, id) }, sent);
  // The needed right depends on the sent kind of report, so it can be checked only after reading,
  // but it must be checked before the report is stored.
  caller.must(rightFor(record), id);
  const report = world.of(reports).add(record);
  schedule(world, report);
  return call.json(report);
});

service.get(`${PATH}/:id`, (call) => call.json(reportOf(call)));

service.put(`${PATH}/:id`, async (call) => {
  const { world } = call.var;
  const before = reportOf(call);
  const report = read(call, before, await bodyOf<ReportBody>(call));
  if (report.EmailList !== before.EmailList) mustSee(call, report);
  world.of(reports).put(report);
  // The plan of the former record isn't cancelled. It ends by itself when it comes due and finds
  // this record in its place.
  schedule(world, report);
  if (report.Custom) start(world, report); // business figures are also created at once
  return call.json(report);
});

service.delete(`${PATH}/:id`, (call) => {
  const { Id } = reportOf(call);
  call.var.world.of(reports).delete(Id);
  return call.body(null, 204);
});

/**
 * Goes through the loading of the report again, so the status of a run also needs the right to its
 * report.
 */
const runOf = (call: Call) => call.var.world.of(runs).get(reportOf(call).Id);

service.get(`${PATH}/:id/run`, (call) => {
  const report = reportOf(call);
  mustSee(call, report);
  start(call.var.world, report);
  return call.json({});
});

service.get(`${PATH}/:id/status`, (call) => {
  const run = runOf(call);
  const answer: ReportRun = { SchedulerJobs: run ? [{ Id: run.Id, JobStatus: run.JobStatus }] : [] };
  return call.json(answer);
});

service.get(`${PATH}/:id/download`, async (call) => {
  mustSee(call, reportOf(call));
  // Only a completed run has a file. A new run replaces the former one at once, so there is
  // nothing to download until it has ended.
  const file = runOf(call)?.file;
  if (!file) throw notFound();
  return openFile(file);
});

export default service;
