/*
 * Builds the column lists for two tables of kept reports: one for custom reports, one for
 * schedules of the business figures. Small helpers make a column from a key, a label and a
 * function that reads the text from a row, and a cell function replaces plain text where a link,
 * icon or button is drawn. The rows come from useReportsManagement, and clicks go back to its edit
 * and remove, so nothing is stored here.
 */
import { characters } from '@/common/filters/text';
import type { Column } from '@/common/widgets/table/columns';
import { mdiPencil } from '@quasar/extras/mdi-v7';
import { QBtn } from 'quasar';
import { h } from 'vue';
import { mayOpen } from '../../login/limits';
import { deleteButton } from '../../tables/delete-button';
import { frequencyOf, longText, nameCell, scheduledCell } from '../report-cells';
import type { Kept, useReportsManagement } from './reports-management';
import { openReportViewer } from './viewer';

/**
 * Just the two actions are asked for, so the columns can't reach the rows or their reading.
 */
type Page = Pick<ReturnType<typeof useReportsManagement>, 'edit' | 'remove'>;

const text = (key: string, label: string, value: (kept: Kept) => string): Column<Kept> => ({ key, label, value });
/**
 * The same function feeds the plain value and the drawn cell, so the two can't drift apart.
 */
const long = (key: string, label: string, value: (kept: Kept) => string): Column<Kept> => ({
  ...text(key, label, value),
  cell: (kept) => longText(value(kept)),
});
const frequency = long('frequency', 'Frequency', ({ report }) =>
  report.CustomRequest.ondemand ? 'When downloaded' : frequencyOf(report),
);
const creator = text('creator', 'Created By', (kept) => kept.creator);

const button = (key: string, cell: (kept: Kept) => ReturnType<typeof h>): Column<Kept> => ({
  key,
  label: '',
  // A button column has no text as its value, so what it shows comes from cell alone.
  value: () => '',
  cell,
});
/** The report that is used for downloads has no schedule to edit. */
const edit = (page: Page) =>
  button('edit', (kept) =>
    kept.report.CustomRequest.ondemand
      ? h('span')
      : h(QBtn, {
          flat: true,
          color: 'primary',
          icon: mdiPencil,
          'aria-label': `Edit ${kept.report.ReportName}`,
          onClick: () => page.edit(kept),
        }),
  );
/**
 * The text from what is used twice: a report named Sales gives the label "Delete Sales" and the
 * question "Delete Sales. Are you sure?".
 */
const remove = (page: Page, what: (kept: Kept) => string) =>
  button('delete', (kept) =>
    deleteButton({
      'aria-label': `Delete ${what(kept)}`,
      message: `Delete ${what(kept)}. Are you sure?`,
      yes: 'Yes',
      no: 'No',
      run: () => page.remove(kept),
    }),
  );

export const customColumns = (page: Page): Column<Kept>[] => [
  edit(page),
  {
    ...text('report', 'Report', ({ report }) => report.ReportName),
    cell: (kept) => nameCell(kept.report, () => page.edit(kept)),
  },
  text('type', 'Type', ({ report }) => report.type),
  {
    ...text('scheduled', 'Scheduled', ({ report }) => (report.Enabled ? 'Yes' : '')),
    cell: ({ report }) => scheduledCell(report),
  },
  frequency,
  creator,
  remove(page, ({ report }) => report.ReportName),
  button('run', ({ report }) =>
    mayOpen('app.dealer.custom_report_view')
      ? h(QBtn, {
          flat: true,
          color: 'primary',
          label: 'Run',
          'aria-label': `Run ${report.ReportName}`,
          // This has to stay a direct call in the click, because the viewer opens a browser tab;
          // awaiting something first would make the browser refuse it.
          onClick: () => openReportViewer(report),
        })
      : h('span'),
  ),
];

/**
 * The delete question names the creator here, since that is what tells these rows apart.
 */
export const analyticsColumns = (page: Page): Column<Kept>[] => [
  edit(page),
  long('recipients', 'Sent To', ({ report }) => characters(report.EmailList.join(', '), 150)),
  frequency,
  creator,
  remove(page, (kept) => `Dealer Dashboard report created by ${kept.creator}`),
];
