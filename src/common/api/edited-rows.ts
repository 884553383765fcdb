import type { EditedRecord } from '@/common/forms/keep-record';
import { lastRead } from '@/common/lib/record-edits';
import { editedRecord } from './keep-edits';

/**
 * For `keepRecord`: records that are read as one list and saved one by one. `keyOf` tells them apart, also after they
 * were read again.
 */
export function editedRows<R extends object>(
  rows: readonly R[],
  keyOf: (row: R) => unknown,
  saved: (row: R) => Partial<R> | undefined = lastRead,
): EditedRecord {
  const parts = new Map(rows.map((row) => [String(keyOf(row)), editedRecord(row, () => saved(row))]));
  const changes = () =>
    Object.fromEntries([...parts].map(([key, part]) => [key, part.changes()] as const).filter(([, now]) => isAny(now)));
  return {
    record: rows,
    changes,
    take(names) {
      const now = changes();
      return Object.fromEntries(names.map((name) => [name, parts.get(name)!.take(Object.keys(now[name] ?? {}))]));
    },
    put(kept: object) {
      for (const [key, edits] of Object.entries(kept)) parts.get(key)?.put(edits);
    },
  };
}
const isAny = (fields: object) => Object.keys(fields).length > 0;
