import type { EditedRecord } from '@/common/forms/keep-record';
import { type Edits, isEdited, lastRead, putEdits, saysSame } from '@/common/lib/record-edits';
import { copy } from '@/common/lib/model';
import { keepDraft, takeDrafts } from '@/common/ui/leaving';
import { showDeletedByOthers, usualName } from './save-edits';

type Fields = Record<string, unknown>;

/**
 * A record for `keepRecord`. What differs from `saved` counts as edited; by default that is the record as it was last
 * passed to `noteRead`. A colleague's changes stay when the edits are put back.
 */
export function editedRecord<R extends object>(
  record: R,
  saved: () => Partial<R> | undefined = () => lastRead(record),
): EditedRecord {
  const fields = record as Fields;
  const before = (): Fields => ({ ...saved() });
  const editedNames = (known: Fields) =>
    Object.keys({ ...known, ...fields }).filter(
      (name) => typeof fields[name] !== 'function' && !saysSame(fields[name], known[name]),
    );
  const pick = (from: Fields, names: readonly string[]) => Object.fromEntries(names.map((name) => [name, from[name]]));
  return {
    record,
    changes: () => pick(fields, editedNames(before())),
    take: (names): Edits<Fields> => copy({ before: pick(before(), names), edited: pick(fields, names) }),
    put(edits: Edits<Fields>) {
      const gone: never[] = [];
      const merged = putEdits(edits, before(), gone);
      Object.assign(record, pick(merged, Object.keys(edits.edited)));
      showDeletedByOthers(gone.map(usualName));
    },
  };
}

/** Like `editedRecord`, for a record of which only these fields are edited here. */
export function editedFields<R extends object>(
  record: R,
  names: readonly (keyof R & string)[],
  saved: () => Partial<R> | undefined = () => lastRead(record),
): EditedRecord {
  const field = (name: keyof R) => ({
    enumerable: true,
    get: () => record[name],
    set: (now: R[typeof name]) => void (record[name] = now),
  });
  const part = Object.defineProperties({}, Object.fromEntries(names.map((name) => [name, field(name)]))) as R;
  const stored = () => {
    const known = saved();
    return Object.fromEntries(names.map((name) => [name, known?.[name]])) as Partial<R>;
  };
  return { ...editedRecord(part, stored), record };
}

/**
 * Keeps the edits of a record that no form saves. Once the record was read again, pass it to the function returned,
 * which puts them back.
 */
export function keepEdits<R extends object>(name: string, record: () => R | undefined): (fresh: R) => void {
  keepDraft(name, () => {
    const edited = record();
    if (!edited || !isEdited(edited)) return [];
    const kept = editedRecord(edited);
    return [kept.take(Object.keys(kept.changes()))];
  });
  return (fresh) => {
    for (const edits of takeDrafts(name)) editedRecord(fresh).put(edits);
  };
}
