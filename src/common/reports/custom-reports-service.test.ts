/*
 * Runs the report service and CustomReport against a test cloud that takes the place of the
 * network. Each test starts from reset data and a logged-in user with a dealer, because new
 * reports take their recipient, and the search for stored ones its user id, from UserService. The
 * tests follow reports through creating, copying, changing filters and saving, and then mostly
 * read them back to see what was really stored.
 */
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { CustomReportsAPI } from '@/common/api/reporting';
import { DealerService } from '@/common/customers/dealer-service';
import { UserService } from '@/common/session/user-service';
import { beforeEach, expect, test, vi } from 'vitest';
import { CustomReport } from './custom-report';
import { openFilters, type ReportConfig } from './custom-report-query';
import { CustomReportsService } from './custom-reports-service';
import { reportColumns } from './report-columns';

const { fetch, as, turn } = testCloud();
// Sends the requests of the API modules to the test cloud. It has to be set before the first test
// makes a call.
transport.send = fetch;
const ADA = 41001;

beforeEach(async () => {
  // The tests change stored reports, so without the reset their results would depend on their
  // order.
  await turn('reset');
  const { user } = await as('admin@example.com');
  UserService.login(user.email, user.authentication_token);
  UserService.setUser(user);
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
});

test('a new report is stored once, however often it is saved', async () => {
  const report = await CustomReportsService.newReport(741);
  // The model is set after construction, so it is still ZNLtouch when first sent. The constructor
  // turns it into ZNLP with an edition name once the record is read back.
  Object.assign(report.ConfigData, { report_type: 'new_systems', hardware_model: 'ZNLtouch' });
  Object.assign(report, { ReportName: 'Mine', MeridianTimeDisplay: { hour: 12, indicator: 'PM' } });
  await report.save();
  report.ReportName = 'Still mine';
  await report.save();

  const all = await CustomReportsService.getAllReportsForUser(741, ADA);
  // The ending "ine" fits both the old and the new name, so a second copy would show up under
  // either one and make the list too long.
  expect(all.filter(({ ReportName }) => ReportName.endsWith('ine'))).toMatchObject([
    {
      ReportName: 'Still mine',
      EmailList: ['admin@example.com'],
      CronDescription: 'On the first day of every month at 12:00 PM',
      ConfigData: { days_ago: '7', hardware_model: 'ZNLP', hardware_model_name: 'ZNLtouch', comm_type: '*' },
    },
  ]);
});

test('a new report whose save got no answer is not stored again', async () => {
  const count = async () => (await CustomReportsService.getAllReportsForUser(741, ADA)).length;
  const before = await count();
  const report = new CustomReport({ DealerId: 741, ReportName: 'Mine', ConfigData: { report_type: 'installs' } });
  await turn('calls', { path: 'SchedulerJobReports', method: 'POST', times: 1, status: 504, done: true });
  await expect(report.save()).rejects.toMatchObject({ status: 504 });
  // The edit makes the second body differ from the first in a field by which stored reports are
  // matched. The retry must still end in one report, and with the new recipient.
  report.EmailList = ['boss@example.com'];
  await report.save();
  expect(await count()).toBe(before + 1);
  expect(await CustomReportsService.getReport(report.Id!)).toMatchObject({ EmailList: ['boss@example.com'] });
});

// The default schedule and recipient are for reports without an Id. This one has an Id, so its
// empty values must survive reading and writing.
test('a report that nobody gets by itself stays one', async () => {
  const download = await CustomReportsService.getReport(108002);
  expect(download.toJson()).toMatchObject({ CronExpression: '', EmailList: '' });
});

test('another report can be made from one without touching it', async () => {
  const stored = await CustomReportsService.getReport(108001);
  const draft = new CustomReport(stored);
  draft.setDefaults();
  draft.ConfigData.troubles!.ac_power = true;
  // The settings are nested objects, so this fails if the draft shares them with the report it was
  // made from.
  expect(stored.ConfigData.troubles!.ac_power).toBe(false);
  // A tab of its own gets it as a text.
  expect(new CustomReport(JSON.parse(JSON.stringify(draft)))).toEqual(draft);
  // An opened report holds its cron text without the hour. The copy takes the time from
  // MeridianTimeDisplay instead of parsing the text again, so the hour 12 is still there to be put
  // back.
  expect(draft.toJson().CronExpression).toBe('0 5 12 L * ?');
});

test('another kind of report, or another date range, takes the old filters away until it is put back', async () => {
  // Read separately from the report below, so that the edits can't change the values to compare
  // with.
  const { ConfigData: stored } = await CustomReportsService.getReport(108005);
  const report = await CustomReportsService.getReport(108005);
  // Sets both choices before either method runs, as each compares the current choice with the one
  // last read.
  const choose = ({ report_type, days_ago }: ReportConfig) => {
    Object.assign(report.ConfigData, { report_type, days_ago });
    report.setDefaults();
    report.resetStartDate();
  };
  choose({ report_type: 'installs', days_ago: '7' });
  expect(report.ConfigData).toEqual({ ...openFilters(), report_type: 'installs', days_ago: '7', start_date: null });
  // Choosing the stored type and range again must bring back the stored filters, not the open
  // ones.
  choose(stored);
  expect(report.ConfigData).toEqual(stored);
});

test('saving a report without an edit renews an old query, and only that', async () => {
  const at = { report_id: 108001 };
  const stored = new CustomReport(await CustomReportsAPI.showReport(at)).toJson();
  // The query is already encoded, hence the %20. The replacement imitates a stored query that
  // filters by another field.
  const OdataQuery = stored.OdataQuery!.replace('event_created_at%20gt', 'event_event_at%20gt');
  await CustomReportsAPI.updateReport({ ...stored, OdataQuery }, at);

  // Placed after the preparation, so that its own update isn't counted. The spy still passes calls
  // on.
  const update = vi.spyOn(CustomReportsAPI, 'updateReport');
  // The first save differs from the record in the query alone and writes it. The second finds
  // nothing to change, so one call is expected in all.
  for (const _ of ['an old query', 'the new one']) await (await CustomReportsService.getReport(108001)).save();
  expect(update).toHaveBeenCalledTimes(1);
  expect((await CustomReportsAPI.showReport(at)).OdataQuery).toBe(stored.OdataQuery);
});

test('a report on troubles tells a ZNLtouch from a ZNLplus', async () => {
  const report = new CustomReport({ DealerId: 741, ConfigData: { report_type: 'troubles', days_ago: '28' } });
  const { text } = reportColumns(report.question()!.HeaderMap).find(({ label }) => label === 'System Type')!;
  // getData only logs a failed lookup of the editions, so such a failure would show here as a
  // missing ZNLtouch.
  const types = new Set((await report.getData()).map((row) => text!(row)));
  expect([types.has('ZNLtouch'), types.has('ZNLplus')]).toEqual([true, true]);
});
