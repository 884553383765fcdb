import type { Format, Sheet } from './export';

/** A spreadsheet runs a text with such a start as a formula, also after blanks. Numbers and a lone "-" are harmless. */
const isFormula = (text: string) => /^\s*[=+\-@＝＋－＠]/.test(text) && !/^-[\d.,]*$/.test(text);
/** Always in quotes: where ";" parts the fields, a name with ";=" would otherwise open a new one. */
const quoted = (text: string) => `"${(isFormula(text) ? `'${text}` : text).replaceAll('"', '""')}"`;

/** Excel reads the first sign as "this is UTF-8". */
const writeCsv = ({ head, body }: Sheet) =>
  new Blob(['\uFEFF', ...[head, ...body].map((line) => `${line.map((cell) => quoted(String(cell))).join(',')}\r\n`)]);

/** A spreadsheet knows no time zones: it gets the clock that the user reads. */
const localClock = (date: Date) => new Date(date.getTime() - date.getTimezoneOffset() * 60_000);

const MONEY = /^-?\$[\d,]+\.\d\d$/;

/** Tables show money as a text, but a spreadsheet should add it up. */
function spreadsheetCell(cell: Sheet['body'][number][number]) {
  if (cell instanceof Date) return { value: localClock(cell), format: 'm/d/yy h:mm AM/PM' };
  if (!MONEY.test(String(cell))) return cell;
  return { value: Number(String(cell).replace(/[$,]/g, '')), format: '$#,##0.00' };
}

async function writeXlsx({ head, body }: Sheet): Promise<Blob> {
  const { default: writeSheet } = await import('write-excel-file/browser');
  const cells = body.map((line) => line.map(spreadsheetCell));
  const bold = head.map((value) => ({ value, fontWeight: 'bold' as const }));
  return writeSheet([bold, ...cells], { stickyRowsCount: 1, columns: head.map(() => ({ width: 18 })) }).toBlob();
}

/** The font in every PDF reader has Western letters only, and a single other one spoils the whole text. */
export const western = (text: string) =>
  text.replace(/[^\n\x20-\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]/gu, (letter) => {
    const [plain] = letter.normalize('NFKD');
    return plain.charCodeAt(0) < 256 ? plain : '?';
  });

async function writePdf({ title, head, body }: Sheet): Promise<Blob> {
  const [{ jsPDF }, { autoTable }] = await Promise.all([import('jspdf'), import('jspdf-autotable')]);
  const doc = new jsPDF({ orientation: 'landscape', format: 'letter', compress: true });
  autoTable(doc, {
    head: [head],
    body: body.map((line) => line.map((cell) => western(String(cell)))),
    showHead: 'everyPage',
    styles: { fontSize: 7, cellPadding: 1 },
    headStyles: { fillColor: '#2450b2' },
    margin: 10,
    didDrawPage: ({ pageNumber }) => void doc.setFontSize(8).text(`${title}, page ${pageNumber}`, 10, 7),
  });
  return doc.output('blob');
}

const WRITERS = { csv: writeCsv, xlsx: writeXlsx, pdf: writePdf } satisfies Record<Format, unknown>;
export const writeSheet = async (sheet: Sheet): Promise<Blob> => WRITERS[sheet.format](sheet);
