import { withRefusalsAt } from '@/common/forms/refusals';
import { allEnded } from '@/common/lib/all-ended';
import { isEdited, isNoted } from '@/common/lib/record-edits';
import { HttpFailure } from './http';
import { inTurn, saveEdits, unlessDeleted } from './save-edits';

interface Ways<Row> {
  /** The field that identifies a row. */
  readonly key: keyof Row;
  /** What the user calls a row. */
  readonly nameOf: (row: Row) => string;
  /** Reads all rows as the cloud holds them now. */
  readonly read: () => Promise<readonly Row[]>;
  readonly write: (row: Row) => Promise<unknown>;
}

/**
 * Saves records that are read as one list, but sent one by one: only those that were edited. `kind` tells them from all
 * other records, like "custom item".
 */
export const saveRows = <Row extends object>(kind: string, rows: readonly Row[], ways: Ways<Row>): Promise<void> =>
  inTurn(kind, () => save(kind, rows, ways));

async function save<Row extends object>(kind: string, rows: readonly Row[], ways: Ways<Row>): Promise<void> {
  const { key, nameOf, read, write } = ways;
  const edited = rows.filter((row) => isEdited(row) || !isNoted(row));
  if (!edited.length) return;
  const now = await read();
  const saveRow = (row: Row) =>
    saveEdits<Row, Row>(`${kind} ${String(row[key])}`, row, {
      async read() {
        const stored = now.find((one) => one[key] === row[key]);
        if (!stored) throw new HttpFailure(404);
        return stored;
      },
      async write(next) {
        await write(next);
      },
    });
  await allEnded(edited.map((row) => unlessDeleted(nameOf(row), withRefusalsAt(row, saveRow(row)))));
}
