import type { GroupJobBody } from '@/common/api/jobs';
import { refuse } from '../core/errors';

export interface FileRow {
  /** The line in the file. The first one is 1. */
  readonly number: number;
  readonly cells: readonly string[];
}

/** Whether a cell belongs to the heading, which names the columns. In other rows this column has numbers. */
const isHeading = (cell: string | undefined) => /^[^\d]*(code|number)[^\d]*$/i.test(cell ?? '');

/** The rows of an uploaded file, without empty ones and the heading. `column` is one that contains numbers. */
export function rowsIn({ JobData }: Partial<GroupJobBody>, separator: ',' | '\t', column: number): FileRow[] {
  let text: string;
  try {
    text = new TextDecoder().decode(Uint8Array.from(atob(JobData ?? ''), (letter) => letter.charCodeAt(0)));
  } catch {
    throw refuse(422, { JobData: ['is no file'] });
  }
  const rows: string[][] = [[]];
  const cells = new RegExp(`("(?:[^"]|"")*"|[^${separator}\\r\\n]*)(${separator}|\\r?\\n|\\r|$)`, 'g');
  for (const [, cell, end] of text.matchAll(cells)) {
    rows.at(-1)!.push((/^".*"$/s.test(cell) ? cell.slice(1, -1).replaceAll('""', '"') : cell).trim());
    if (end !== separator) rows.push([]);
  }
  return rows
    .map((row, place) => ({ number: place + 1, cells: row }))
    .filter(({ number, cells: row }) => row.some(Boolean) && !(number === 1 && isHeading(row[column])));
}
