/*
 * Turns one stored invoice into a document: a PDF page or a zip that holds a single CSV. Both lay
 * out the same table of headings, one row for each invoice line, and a total from `sumOf`, all
 * from sums in cents. They share no code for it, so a new column has to be added to both.
 */
import type { Dealer } from '@/common/api/dealers';
import { showCents, toDollars } from '@/common/lib/money';
import { strToU8, zipSync } from 'fflate';
import { type StoredInvoice, sumOf } from './invoices';

/** Where the columns of the table end, in points. */
const COLUMNS = [330, 430, 540];

export async function toPdf(
  { name, dealer_code }: Dealer,
  { number, date, lines }: StoredInvoice,
): Promise<ArrayBuffer> {
  // Loaded only when a PDF is made, so the CSV works without this library.
  const { jsPDF } = await import('jspdf');
  const page = new jsPDF({ unit: 'pt', format: 'letter' });
  page.setProperties({ title: `Invoice ${number}` });
  page.setFontSize(20).text(`Invoice ${number}`, 72, 80);
  page.setFontSize(11).text([`${name}, account ${dealer_code}`, date.toLocaleDateString('en-US')], 72, 104);
  const rows = [
    ['Service', 'Count', 'Price', 'Sum'],
    ...lines.map(({ text, count, price }) => [text, String(count), showCents(price), showCents(count * price)]),
    ['Total', '', '', showCents(sumOf(lines))],
  ];
  for (const [place, [text, ...numbers]] of rows.entries()) {
    // The headings stand at 160 points, the first line at 180, the next at 200.
    const y = 160 + place * 20;
    page.text(text, 72, y);
    for (const [column, value] of numbers.entries()) page.text(value, COLUMNS[column], y, { align: 'right' });
  }
  return page.output('arraybuffer');
}

export function toCsvZip({ number, lines }: StoredInvoice): Uint8Array<ArrayBuffer> {
  const dollars = (cents: number) => toDollars(cents).toFixed(2);
  const rows = [
    ['Service', 'Count', 'Price', 'Sum'],
    ...lines.map(({ text, count, price }) => [`"${text}"`, count, dollars(price), dollars(count * price)]),
    ['Total', '', '', dollars(sumOf(lines))],
  ];
  // Each row ends with CRLF, the last one too.
  return zipSync({ [`${number}.csv`]: strToU8(rows.map((row) => `${row.join(',')}\r\n`).join('')) });
}
