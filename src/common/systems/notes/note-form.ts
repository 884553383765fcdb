import { useForm } from '@/common/forms/form';
import { sameId } from '@/common/lib/model';
import { noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { keepDraft, takeDrafts } from '@/common/ui/leaving';
import { reactive } from 'vue';
import { ControlSystemNotesService } from '../control-system-notes-service';
import { toMarkup, toText } from './note-text';
import type { NoteProps } from './notes';

/** The editable text of a field that is stored as markup. Unchanged text is sent back exactly as it was stored. */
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

/** The editor for a note, for both front ends. The note's record does not change until it is saved. */
export function useNoteForm({ note, isNew }: NoteProps, saved: () => void) {
  const form = useForm();
  const mayEdit = UserService.canEditSystems();
  form.isReadonly = !mayEdit;
  const title = reactive(typed(note.Title, 255));
  const body = reactive(typed(note.Body, 1024));

  /** The texts that were read here or sent from here, whose answers may have got lost. Any other one is a colleague's. */
  const known = takeDrafts<string[]>(`${note.Id} was`)[0] ?? [note.Body];
  keepDraft(`${note.Id} was`, () => (body.markupOf(body.text) === note.Body ? [] : [known]));
  /** The text that the user has edited, as the cloud holds it. If both have written, the user joins the two texts. */
  async function readStored(): Promise<string> {
    const mine = body.markupOf(body.text);
    const notes = await ControlSystemNotesService.getNotes(note.ControlSystemId);
    const now = notes.find(({ Id }) => sameId(Id, note.Id))?.Body;
    const isEdited = known.length > 1 || mine !== note.Body;
    if (now === undefined || !isEdited) return note.Body;
    if (now === mine || known.includes(now)) return now;
    known.push(now);
    body.text = `${body.text}\n\n${toText(now)}`;
    throw refusal(
      'A colleague has changed this note meanwhile. The other text now stands below yours: join them, and save again.',
    );
  }

  async function save(): Promise<void> {
    const before = isNew ? note.Body : await named('error saving note', readStored());
    const sent = { ...note, Title: title.markupOf(title.text), Body: body.markupOf(body.text) };
    noteRead(sent, { ...note, Body: before });
    if (sent.Body !== note.Body) known.push(sent.Body);
    await named(
      'error saving note',
      isNew ? ControlSystemNotesService.createOnce(note, sent) : ControlSystemNotesService.update(sent),
    );
    alerts.push({ type: 'success', text: 'note saved' });
    saved();
  }

  return { whose: UserService.controlSystem?.name ?? '', mayEdit, title, body, save };
}
