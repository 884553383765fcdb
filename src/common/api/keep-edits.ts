import { type Edits, isEdited, lastRead, putEdits, takeEdits } from '@/common/lib/record-edits';
import { keepDraft, takeDrafts } from '@/common/ui/leaving';
import { showDeletedByOthers, usualName } from './save-edits';

/**
 * Keeps the edits of a record beyond the end of a session, also those that are in no field, like an added list entry.
 * Once the record was read again, pass it to the function returned, which applies the edits. A colleague's changes
 * stay.
 */
export function keepEdits<R extends object>(name: string, record: () => R | undefined): (fresh: R) => void {
  keepDraft(name, () => {
    const edited = record();
    return edited && isEdited(edited) ? [takeEdits(edited)] : [];
  });
  return (fresh) => {
    for (const edits of takeDrafts<Edits<R>>(name)) {
      const gone: never[] = [];
      Object.assign(fresh, putEdits(edits, lastRead(fresh)!, gone));
      showDeletedByOthers(gone.map(usualName));
    }
  };
}
