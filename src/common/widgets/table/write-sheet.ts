import { MINUTE, DAY } from '@/common/lib/time-spans';
import type { jsPDF } from 'jspdf';
import type { Format, Sheet } from './export';

/**
 * Spreadsheets run a text that begins like this as a formula, even after blanks. Numbers and a single "-" are harmless,
 * and so are telephone numbers, except "+1-555-0134": that would be computed.
 */
const isFormula = (text: string) => /^\s*[=+\-@＝＋－＠]/.test(text) && !/^[+-][\d.,]*( [\d ().-]*)?$/.test(text);
/** Always in quotes. Otherwise, if ";" separates fields, ";=" in a name would start a new field with a formula. */
const quoted = (text: string) => `"${(isFormula(text) ? `'${text}` : text).replaceAll('"', '""')}"`;

/** The first character tells Excel that the file is in UTF-8. */
const writeCsv = ({ head, body }: Sheet) =>
  new Blob(['\uFEFF', ...[head, ...body].map((line) => `${line.map((cell) => quoted(String(cell))).join(',')}\r\n`)]);

/** Spreadsheets have no time zones, so they get the user's local time. */
const localClock = (date: Date) => new Date(date.getTime() - date.getTimezoneOffset() * MINUTE);

const MONEY = /^-?\$[\d,]+\.\d\d$/;

/** Amounts of money are texts in tables, but must be numbers in a spreadsheet. */
function spreadsheetCell(cell: Sheet['body'][number][number]) {
  if (cell instanceof Date) {
    const value = localClock(cell);
    return { value, format: value.getTime() % DAY ? 'm/d/yy h:mm AM/PM' : 'm/d/yy' };
  }
  if (!MONEY.test(String(cell))) return cell;
  return { value: Number(String(cell).replace(/[$,]/g, '')), format: '$#,##0.00' };
}

async function writeXlsx({ head, body }: Sheet): Promise<Blob> {
  const { default: writeSheet } = await import('write-excel-file/browser');
  const cells = body.map((line) => line.map(spreadsheetCell));
  const bold = head.map((value) => ({ value, fontWeight: 'bold' as const }));
  return writeSheet([bold, ...cells], { stickyRowsCount: 1, columns: head.map(() => ({ width: 18 })) }).toBlob();
}

/** The standard PDF font has only Western letters. A single other letter makes the whole text unreadable. */
const outside = (more = '') => new RegExp(`[^\\n\\x20-\\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ${more}]`, 'gu');
const NOT_WESTERN = outside();
const NOT_EUROPEAN = outside(String.raw`\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}`);

const without = (letters: RegExp, text: string) =>
  text.replace(letters, (letter) => {
    const [plain] = letter.normalize('NFKD');
    return plain.charCodeAt(0) < 256 ? plain : '?';
  });
export const western = (text: string) => without(NOT_WESTERN, text);

/** Adds a font with all European letters. It has 900 kB, so it is only loaded if a text needs it. */
async function addEuropeanFont(doc: jsPDF): Promise<string> {
  const { default: file } = await import('../dejavu/DejaVuSansCondensed.ttf?inline');
  doc.addFileToVFS('dejavu.ttf', file.slice(file.indexOf(',') + 1)).addFont('dejavu.ttf', 'dejavu', 'normal');
  return 'dejavu';
}

async function writePdf({ title, head, body }: Sheet): Promise<Blob> {
  const [{ jsPDF }, { autoTable }] = await Promise.all([import('jspdf'), import('jspdf-autotable')]);
  const doc = new jsPDF({ orientation: 'landscape', format: 'letter', compress: true });
  const european = (text: string) => without(NOT_EUROPEAN, text.normalize());
  const name = european(title);
  const texts = body.map((line) => line.map((cell) => european(String(cell))));
  const isWestern = [name, ...texts.flat()].every((text) => text.search(NOT_WESTERN) < 0);
  const font = isWestern ? 'helvetica' : await addEuropeanFont(doc);
  autoTable(doc, {
    head: [head],
    body: texts,
    showHead: 'everyPage',
    rowPageBreak: 'avoid',
    styles: { fontSize: 7, cellPadding: 1 },
    bodyStyles: { font },
    headStyles: { fillColor: '#2450b2' },
    margin: 10,
    didDrawPage: ({ pageNumber }) =>
      void doc.setFont(font, 'normal').setFontSize(8).text(`${name}, page ${pageNumber}`, 10, 7),
  });
  return doc.output('blob');
}

const WRITERS = { csv: writeCsv, xlsx: writeXlsx, pdf: writePdf } satisfies Record<Format, unknown>;
export const writeSheet = async (sheet: Sheet): Promise<Blob> => WRITERS[sheet.format](sheet);
