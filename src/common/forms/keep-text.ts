import { guardUnsaved, type Keep, keepWaiting, nameOf, takeDrafts } from '@/common/ui/leaving';
import { watch, watchPostEffect } from 'vue';
import type { Edit, Form } from './form';

/**
 * Keeps the edits in a form. If one form shows several records in turn, `of` says which one it shows. A closed dialog is
 * still fading out when its user signs in again at once: `isClosed` leaves the text to the next one.
 */
export function fieldsOf(form: Form, of: () => unknown = () => '', isClosed: () => boolean = () => false): Keep {
  const name = () => nameOf(of());
  function putBack(): void {
    if (isClosed()) return;
    const typed = takeDrafts<Edit>(name());
    if (typed.length) form.isRestored = true;
    const edits = typed.filter((edit) => !form.redo(edit));
    if (edits.length) keepWaiting(name(), edits);
  }
  // The record's edits are put back before it is drawn.
  watch(() => form.record?.isThere, putBack, { flush: 'sync', immediate: true });
  // A field may appear later than the form: with its record, or when another field makes room for it.
  watchPostEffect(putBack);
  return { name, take: () => form.edits() };
}

/**
 * `guardUnsaved` for a form. Call `form.pristine()` after a save and before "Cancel" leads away: then nothing is asked.
 */
export const keepUnsaved = (form: Form, of?: () => unknown): void =>
  guardUnsaved({
    isUnsaved: () => form.dirty,
    keep: fieldsOf(form, of),
    discard: () => form.pristine(),
    isSaving: () => form.isReadonly,
  });
