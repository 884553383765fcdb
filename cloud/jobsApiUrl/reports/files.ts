/*
 * Turns the rows of a custom report into a table of texts, and that table into a named file for a
 * mail. The table gets the visible columns of the report and shows moments by the clock of the
 * report's time zone. The file takes its name and its writer from one lookup by format. Nothing is
 * written until the returned write function is called, but it works on the table made earlier, so
 * later changes of the data don't reach the file.
 */
import type { ReportRecord } from '@/common/api/custom-reports';
import { date } from '@/common/filters/dates';
import { reportColumns } from '@/common/reports/report-columns';
import { textOf } from '@/common/widgets/table/columns';
import type { Sheet } from '@/common/widgets/table/export';
import { writeSheet } from '@/common/widgets/table/write-sheet';
import { html } from 'hono/html';
import type { MailedFile } from '../../core/outbox';
import { TIME_ZONES } from '../../world/places/time-zones';

type Table = Pick<Sheet, 'title' | 'head' | 'body'>;

/**
 * The html tag of hono escapes the plain strings put into it, so titles, labels and cells can't
 * add markup. The nested html results for rows and cells are inserted as they are.
 */
async function writeHtml({ title, head, body }: Table): Promise<Blob> {
  const page = await html`<!doctype html>
    <html lang="en">
      <head>
        <meta charset="utf-8" />
        <title>${title}</title>
        <style>
          body {
            font: 14px/1.4 system-ui;
          }
          td,
          th {
            padding: 4px 12px 4px 0;
            border-bottom: 1px solid #ccd;
            text-align: left;
          }
        </style>
      </head>
      <body>
        <h1>${title}</h1>
        <table>
          <thead>
            <tr>
              ${head.map((name) => html`<th>${name}</th>`)}
            </tr>
          </thead>
          <tbody>
            ${body.map(
              (line) =>
                html`<tr>
                  ${line.map((cell) => html`<td>${String(cell)}</td>`)}
                </tr>`,
            )}
          </tbody>
        </table>
      </body>
    </html>`;
  return new Blob([String(page)], { type: 'text/html; charset=utf-8' });
}

/**
 * The record type demands an entry for each format of a report, so a new format doesn't compile
 * until it has a writer here.
 */
const FORMATS: Readonly<Record<ReportRecord['Format'], { suffix: string; write: (table: Table) => Promise<Blob> }>> = {
  Pdf: { suffix: 'pdf', write: (table) => writeSheet({ ...table, format: 'pdf' }) },
  Html: { suffix: 'html', write: writeHtml },
  Xlsx: { suffix: 'xlsx', write: (table) => writeSheet({ ...table, format: 'xlsx' }) },
};

export function fileOf(table: Table, format: ReportRecord['Format']): MailedFile {
  const { suffix, write } = FORMATS[format];
  return { name: `${table.title}.${suffix}`, write: () => write(table) };
}

/** Formats moments by the clock of another time zone. */
function clockIn(timeZone: string): (moment: string) => string {
  // Swedish dates look like ISO ones. For Chicago, 2024-06-03T18:00:00Z gives "2024-06-03
  // 13:00:00", which becomes "2024-06-03T13:00:00Z" below. That local time is only labelled as
  // UTC, so it must also be formatted as UTC, or it would be shifted twice.
  const clock = new Intl.DateTimeFormat('sv-SE', { timeZone, dateStyle: 'short', timeStyle: 'medium' });
  return (moment) => date(`${clock.format(new Date(moment)).replace(' ', 'T')}Z`, 'MMM d, y h:mm a', 'UTC');
}

/** The table in the file of a custom report. It has the columns that the page of the report shows at first. */
export function tableOf({ ReportName, HeaderMap, TimeZone }: ReportRecord, rows: readonly object[]): Table {
  const columns = reportColumns(HeaderMap, clockIn(TIME_ZONES[TimeZone])).filter(({ hidden }) => !hidden);
  return {
    title: ReportName || 'Report',
    head: columns.map(({ label }) => label),
    body: rows.map((row) => columns.map((column) => textOf(column, row))),
  };
}
