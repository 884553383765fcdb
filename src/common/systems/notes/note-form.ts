import { useForm } from '@/common/forms/form';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { reactive } from 'vue';
import { ControlSystemNotesService } from '../control-system-notes-service';
import { toMarkup, toText } from './note-text';
import type { NoteProps } from './notes';

/** A text of the note as it is typed. What nobody changes goes back as it came. */
const typed = (stored: string, most: number) => {
  const text = toText(stored);
  const markupOf = (now: unknown) => (now === text ? stored : toMarkup(String(now)));
  return {
    text,
    markupOf,
    checks: { length: (now: unknown) => markupOf(now ?? '').length <= most },
    messages: { length: `Takes at most ${most} characters, and signs like & or ' count as five` },
  };
};

/** One note in an editor of either front end. What is typed stays there until it is saved. */
export function useNoteForm({ note, isNew }: NoteProps, saved: () => void) {
  const form = useForm();
  form.isReadonly = !UserService.canEditSystems();
  keepUnsaved(form, () => `note ${note.Id}`);
  const title = reactive(typed(note.Title, 255));
  const body = reactive(typed(note.Body, 1024));

  async function save(): Promise<void> {
    const sent = { ...note, Title: title.markupOf(title.text), Body: body.markupOf(body.text) };
    try {
      await (isNew
        ? ControlSystemNotesService.create({ ...sent, CreatorUserId: UserService.user!.id })
        : ControlSystemNotesService.update(sent));
    } catch (json) {
      alerts.push({ type: 'error', text: 'error saving note', json });
      return;
    }
    alerts.push({ type: 'success', text: 'note saved' });
    form.pristine();
    saved();
  }

  return { form, title, body, save };
}
