/*
 * Supplies the row for a report, whose schedule, query and recipients are changed on an object
 * that saves itself.
 */
import { CustomReportsService } from '@/common/reports/custom-reports-service';
import { row } from './play';

export const rows = [
  row({
    what: 'report',
    open: () => CustomReportsService.getReport(108004),
    theirs(report) {
      report.MeridianTimeDisplay = { hour: 9, indicator: 'PM' };
      report.ConfigData.days_ago = '14';
      report.EmailList = [...report.EmailList, 'crew@example.com'];
    },
    mine: (report) => (report.EmailList = ['boss@example.com', 'operator@example.com']),
    save: (report) => report.save(),
    seen: ({ CronDescription, OdataQuery, EmailList }) => [CronDescription, OdataQuery.includes('now(-14)'), EmailList],
    expected: ['Every Monday at 9:00 PM', true, ['operator@example.com', 'crew@example.com', 'boss@example.com']],
  }),
];
