/*
 * Exercises the report service from outside, by requests to a test cloud whose clock the tests can
 * move. Most tests post a report, let time pass or ask for a run, and then read the mails in the
 * console's outbox or the status of the run. The cloud is shared by the tests of this file and
 * reset before each one, so reports and mails don't leak from one test to the next. The other
 * tests check who may read or change reports, and which reports are refused.
 */
import { DAY } from '@/common/lib/time-spans';
import type { ReportBody, ReportRecord } from '@/common/api/custom-reports';
import { type ReportConfig, reportQuery } from '@/common/reports/custom-report-query';
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../../core/testing';

const { fetch, call, as, turn } = testCloud();
const PATH = 'jobsApiUrl/api/v1/SchedulerJobReports';

beforeEach(() => turn('reset'));

/**
 * A complete report that the service accepts. The spread order matters: the fields that belong to
 * the query replace the defaults, and the fields of a single test replace both, which is how the
 * refusal tests slip in one wrong value.
 */
const body = (config: ReportConfig, more: Partial<ReportRecord> = {}): ReportBody => ({
  DealerId: 741,
  ReportName: 'Mine',
  CronExpression: '0 0 13 ? * 2',
  Format: 'Xlsx',
  Enabled: true,
  EmailList: 'admin@example.com boss@example.com',
  TimeZone: 'Central Standard Time',
  Custom: false,
  CustomRequest: '{}',
  ConfigData: JSON.stringify(config),
  ...reportQuery(config, 741)!,
  ...more,
});

interface Mailed {
  at: string;
  to: string;
  subject: string;
  text: string;
  file?: { name: string; href: string };
}
/** The mails of a report, the oldest first. */
async function mailsOf(subject: string): Promise<Mailed[]> {
  const { data } = await call('GET', 'console/outbox');
  return data.filter((mail: Mailed) => mail.subject === subject).toReversed();
}
/**
 * Counts from Date.now() and not from the cloud's clock, so calls in one test don't add up: 7 days
 * and then 14 days end 14 days ahead, not 21.
 */
const skipDays = (days: number) => turn('clock', { now: String(Date.now() + days * DAY) });

const inChicago = new Intl.DateTimeFormat('en-US', {
  timeZone: 'America/Chicago',
  weekday: 'long',
  hour: 'numeric',
  minute: '2-digit',
});

test('a weekly report comes each Monday with the rows of that day, and its file opens', async () => {
  const ada = await as('admin@example.com');
  const { data: report } = await ada('POST', PATH, body({ report_type: 'new_systems', days_ago: '14' }));
  expect(report).toMatchObject({ UserId: 41001, CronDescription: 'Every Monday at 1:00 PM' });

  // Two whole weeks hold exactly two Mondays at 1 PM, on whichever weekday the test runs.
  await skipDays(14);
  const mails = await mailsOf('Mine');
  // The moments are compared by the Chicago clock, the zone of the report, so the expected hour
  // stays the same in summer and winter.
  expect(mails.map(({ at }) => inChicago.format(new Date(at)))).toEqual(['Monday 1:00 PM', 'Monday 1:00 PM']);
  expect(mails[0].to).toBe('admin@example.com, boss@example.com');
  // The text of a mail starts with the number of rows, as in "12 rows. Every Monday at 1:00 PM",
  // and parseInt stops after the number.
  const [first, second] = mails.map(({ text }) => Number.parseInt(text, 10));
  expect(first).toBeGreaterThan(second); // no systems were added meanwhile

  const file = await fetch(new Request(new URL(mails[0].file!.href, 'http://cloud.test')));
  expect(file.headers.get('content-disposition')).toContain('Mine.xlsx');
  // An xlsx file is a zip archive, and those begin with the letters PK.
  expect((await file.text()).slice(0, 2)).toBe('PK');
});

// The first bytes identify a PDF. For HTML, the name with an apostrophe also shows that cells are
// escaped, as ' must arrive as &#39;.
test.each([
  ['Pdf', /^%PDF/],
  ['Html', /<td>O&#39;Neil<\/td>/],
] as const)('a report comes as %s', async (Format, content) => {
  const ada = await as('admin@example.com');
  const config: ReportConfig = { report_type: 'troubles', days_ago: '7' };
  const { data } = await ada('POST', PATH, body(config, { Format }));
  // With factor 0 the run doesn't take its usual seconds, so its mail can be read right after the
  // request.
  await turn('speed', { factor: 0 });
  await ada('GET', `${PATH}/${data.Id}/run`);
  const [{ file }] = await mailsOf('Mine');
  expect(await (await fetch(new Request(new URL(file!.href, 'http://cloud.test')))).text()).toMatch(content);
});

test('users who left or are locked out get no reports, and nobody gets the old form of changed ones', async () => {
  const [ada, omar] = [await as('admin@example.com'), await as('operator@example.com')];
  const { data: mine } = await ada('POST', PATH, body({ report_type: 'installs' }, { ReportName: 'Deleted' }));
  await ada('DELETE', `${PATH}/${mine.Id}`);
  const { data: other } = await omar('POST', PATH, body({ report_type: 'installs' }, { ReportName: 'Renamed' }));
  await omar('PUT', `${PATH}/${other.Id}`, { ...other, ReportName: 'Installs of all' });
  // One week brings one Monday. The plan made for the first form of the renamed report still comes
  // due then, but it finds another record under that Id and does nothing. The same check stops the
  // deleted report.
  await skipDays(7);
  // Subjects are compared as a whole, so the mail "Installs of all" isn't counted here.
  expect(await mailsOf('Installs')).toEqual([]);
  expect(await mailsOf('Deleted')).toEqual([]);
  expect(await mailsOf('Renamed')).toEqual([]);
  expect(await mailsOf('Installs of all')).toHaveLength(1);
  await turn('session', { email: 'operator@example.com', action: 'lock' });
  await skipDays(14);
  // The outbox keeps the mail from before the lock. The count must therefore stay at 1, while a
  // further mail would make it 2.
  expect(await mailsOf('Installs of all')).toHaveLength(1);
});

test('who may manage all reports changes the recipients of a colleague’s report, which keeps its owner', async () => {
  const [ada, omar, hal] = await Promise.all(
    ['admin@example.com', 'operator@example.com', 'admin@example.net'].map((email) => as(email)),
  );
  const { data: weekly } = await ada('GET', `${PATH}/108004`);
  // The sent UserId is ignored, which the list of the colleague's own reports proves below. New
  // recipients also need the right to see the content, not only the right to manage reports.
  await ada('PUT', `${PATH}/108004`, { ...weekly, UserId: 41001, EmailList: 'new@example.com' });
  const { data: own } = await omar('GET', `${PATH}/Dealers/741/users/41002`);
  expect(own).toHaveLength(12);
  expect(own[0]).toMatchObject({ Id: 108004, UserId: 41002, EmailList: 'new@example.com' });

  // The operator belongs to the dealer but lacks the right to manage the reports of others, hence
  // 403. The last caller can't see the dealer at all and gets 404, as if nothing were there.
  const statuses = [
    await omar('GET', `${PATH}/Dealers/741`),
    await omar('GET', `${PATH}/108001`),
    await omar('DELETE', `${PATH}/108001`),
    await hal('GET', `${PATH}/Dealers/741`),
    await hal('PUT', `${PATH}/108001`, weekly),
  ].map(({ status }) => status);
  expect(statuses).toEqual([403, 403, 403, 404, 404]);
});

/**
 * A valid query for dealer 741. The cases about addresses change one part of it each, so a refusal
 * can't come from anything else.
 */
const installs = reportQuery({ report_type: 'installs' }, 741)!.OdataQuery;
test.each<[string, Partial<ReportRecord>]>([
  ['another dealer', { OdataQuery: installs.replace('(741)', '(381)') }],
  ['another server', { OdataQuery: installs.replace('cloud.test', 'elsewhere.example') }],
  ['another service', { OdataQuery: installs.replace('reportsApiUrl', 'apiUrl') }],
  ['a filter that nobody understands', { OdataQuery: `${installs}&$filter=name like 'x'` }],
  ['a report every second', { CronExpression: '* * * * * ?' }],
  ['no question', { OdataQuery: '' }],
  ['an unknown kind of column', { HeaderMap: [{ name: 'A', field: 'a', type: 'sql' as 'boolean' }] }],
  ['an unknown zone', { TimeZone: 'Mars' }],
  ['one bad address', { EmailList: 'admin@example.com boss' }],
])('a report is refused with %s', async (_, wrong) => {
  const ada = await as('admin@example.com');
  const { status } = await ada('POST', PATH, body({ report_type: 'installs' }, wrong));
  // The checks that refuse a report don't all answer with the same status, so either one counts.
  expect([400, 422]).toContain(status);
});

test('the business figures are created on request, and only users who may see them can download them', async () => {
  const ada = await as('admin@example.com');
  const { data: report } = await ada('POST', PATH, {
    ...body({ report_type: 'installs' }, { ReportName: 'Figures', Custom: true, Format: 'Pdf', OdataQuery: '' }),
    CronExpression: '',
    EmailList: '',
    TimeZone: 'W. Europe Standard Time',
  });
  const path = `${PATH}/${report.Id}`;
  // The list of jobs is empty before the first run, which makes the status undefined. Creating the
  // report doesn't start a run.
  const status = async () => (await ada('GET', `${path}/status`)).data.SchedulerJobs[0]?.JobStatus;
  expect(await status()).toBeUndefined();
  await ada('GET', `${path}/run`);
  expect(await status()).toBe('new');
  // A run is running from second 1 and ends at second 4. Two seconds land between these steps, and
  // five seconds land after both.
  await turn('clock', { now: String(Date.now() + 2000) });
  expect(await status()).toBe('running');
  await turn('clock', { now: String(Date.now() + 5000) });
  expect(await status()).toBe('completed');
  expect((await ada('GET', `${path}/download`)).data).toMatch(/^%PDF/);
  expect((await (await as('operator@example.com'))('GET', `${path}/download`)).status).toBe(403);
  // This report has no recipients, so its run completes and keeps the file for download without
  // sending a mail.
  expect(await mailsOf('Figures')).toEqual([]);
});
