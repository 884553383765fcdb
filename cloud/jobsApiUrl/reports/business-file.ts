/*
 * Lays a business report out as a PDF: a heading, a chart of the monthly sales if there are any,
 * then a table for each section. Nothing is drawn and no PDF library is loaded until write is
 * called. The tables share startY, which moves down after each one, so they must be drawn in
 * order.
 */
import type { MonthlySales } from '@/common/api/analytics';
import { dayText } from '@/common/filters/dates';
import { showDollars } from '@/common/lib/money';
import { western } from '@/common/widgets/table/write-sheet';
import type { jsPDF } from 'jspdf';
import type { MailedFile } from '../../core/outbox';
import type { BusinessReport } from './business-report';

// In points, on a letter page.
const MARGIN = 40;
/**
 * A letter page is 612 points wide, which leaves 532 between the margins.
 */
const WIDTH = 612 - 2 * MARGIN;
const CHART = { top: 104, height: 110 };
const BLUE = '#2450b2';
/** The colours of the previous year and of this one. */
const COLORS = { PreviousSales: '#a9ccdc', Sales: '#608fa8' } as const;

/** Draws two columns for each month, and writes the value of the highest one above. */
function drawSales(doc: jsPDF, sales: readonly MonthlySales[]): void {
  const bottom = CHART.top + CHART.height;
  // The 1 prevents a division by zero when there were no sales at all.
  const most = Math.max(1, ...sales.flatMap(({ Sales, PreviousSales }) => [Sales, PreviousSales]));
  const room = WIDTH / 12;
  // Each month has 532 / 12, or about 44.3 points. Two columns of about 16.8 leave a gap of about
  // 10.6 before the next month.
  const column = room * 0.38;
  doc.setFontSize(8).setTextColor('#444444');
  doc.text(`Sales (dark) and prior year (light), up to ${showDollars(most)} a month`, MARGIN, CHART.top - 8);
  for (const [place, month] of sales.entries()) {
    const left = MARGIN + place * room;
    for (const [index, field] of (['PreviousSales', 'Sales'] as const).entries()) {
      // The highest value fills all 110 points, and half of it gives 55. As y grows downwards, the
      // rectangle starts at bottom - height.
      const height = (month[field] / most) * CHART.height;
      doc.setFillColor(COLORS[field]).rect(left + index * column, bottom - height, column, height, 'F');
    }
    const name = dayText(new Date(Date.UTC(month.Year, month.Month - 1)).toISOString(), 'MMM');
    // The name is centred where the two columns of the month meet.
    doc.text(name, left + column, bottom + 11, { align: 'center' });
  }
  doc.setDrawColor('#888888').line(MARGIN, bottom, MARGIN + WIDTH, bottom);
}

async function write({ dealer, day, sales, sections }: BusinessReport): Promise<Blob> {
  const [{ jsPDF }, { autoTable }] = await Promise.all([import('jspdf'), import('jspdf-autotable')]);
  const doc = new jsPDF({ unit: 'pt', format: 'letter', compress: true });
  doc.setProperties({ title: `${dealer}, ${day}` });
  doc.setFontSize(18).setTextColor(BLUE).text(western(dealer), MARGIN, 50);
  doc.setFontSize(10).setTextColor('#444444').text(dayText(day), MARGIN, 66);
  doc.setFontSize(11).setTextColor(BLUE).text('Trailing 12 Month Sales Trends', MARGIN, 86);
  if (sales.length) drawSales(doc, sales);

  let startY = sales.length ? CHART.top + CHART.height + 26 : 100;
  for (const { title, head, body } of sections) {
    // A section without a head takes its number of columns from the first row, so that the title
    // spans the whole table.
    const columns = Math.max(head.length, body[0]?.length ?? 1);
    autoTable(doc, {
      startY,
      margin: MARGIN,
      pageBreak: 'avoid',
      theme: 'striped',
      head: [
        [{ content: title, colSpan: columns, styles: { fontSize: 11, fillColor: '#ffffff', textColor: BLUE } }],
        ...(head.length ? [[...head]] : []),
      ],
      body: body.map((line) => line.map((cell) => western(cell.toLocaleString('en-US')))),
      styles: { fontSize: 8, cellPadding: 3 },
      headStyles: { fillColor: BLUE },
      // This is called for each page that the table reaches, so its last page decides where the
      // next table starts, 14 points lower.
      didDrawPage: ({ cursor }) => {
        startY = (cursor?.y ?? startY) + 14;
      },
    });
  }
  return doc.output('blob');
}

export const businessFile = (report: BusinessReport): MailedFile => ({
  name: `${report.dealer} ${report.day}.pdf`,
  write: () => write(report),
});
