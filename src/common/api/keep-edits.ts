import { type Edits, isEdited, lastRead, putEdits, takeEdits } from '@/common/lib/whole-record';
import { keepToo, typedBefore } from '@/common/ui/leaving';
import { tellDeleted, usualName } from './save-edits';

/**
 * Keeps the edits of a record while a session ends, also those that no field of the form holds, like what a button added.
 * The function returned puts them on the record once that was read anew, so a colleague's changes stay.
 */
export function keepEdits<R extends object>(name: string, record: () => R | undefined): (fresh: R) => void {
  keepToo(name, () => {
    const edited = record();
    return edited && isEdited(edited) ? [takeEdits(edited)] : [];
  });
  return (fresh) => {
    for (const edits of typedBefore<Edits<R>>(name)) {
      const gone: never[] = [];
      Object.assign(fresh, putEdits(edits, lastRead(fresh)!, gone));
      tellDeleted(gone.map(usualName));
    }
  };
}
