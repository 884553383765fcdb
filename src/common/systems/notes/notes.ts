/*
 * Keeps the list of notes about the current system, together with the actions that change it. The
 * system's id is taken once, when useNotes is called, so a system with an id must be current by
 * then. Both create and edit end in show, which opens the given editor and decides by its answer
 * whether to read the list again or to delete the note.
 */
import type { Note } from '@/common/api/systems';
import { lastRun } from '@/common/lib/last-run';
import { UserService } from '@/common/session/user-service';
import { dialogWithDraft } from '@/common/ui/dialog-with-draft';
import { named } from '@/common/ui/failures';
import { type OpenDialog, Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import type { Component } from 'vue';
import { ControlSystemNotesService } from '../control-system-notes-service';

export interface NoteProps {
  note: Note;
  isNew?: boolean;
}

const byAge = (one: Note, other: Note) => Date.parse(one.CreatedAt) - Date.parse(other.CreatedAt);

/** The notes of technicians about the current system. Each front end passes its own editor, made with `useNoteForm`. */
export function useNotes(editor: Component) {
  const systemId = UserService.controlSystem!.id!;
  const begin = lastRun();
  const notes = useReading('notes', async () => (await ControlSystemNotesService.getNotes(systemId)).toSorted(byAge), {
    failed: 'error getting system notes',
  });
  whenBack(notes.read);

  async function remove(note: Note): Promise<void> {
    await named('error deleting note', Popups.busy(ControlSystemNotesService.destroy(note), 'Deleting Note...'));
    // Takes the note out without another read; a list that has not been read yet stays undefined.
    notes.value = notes.value?.filter(({ Id }) => Id !== note.Id);
  }

  async function show(open: OpenDialog, props: NoteProps): Promise<void> {
    const end = await open<'saved' | 'delete'>(editor, props);
    // A new note leads to a read however its dialog ended, while an existing one does so only
    // after saving.
    if (props.isNew) void notes.read(); // the answer may have been lost
    else if (end === 'saved') await notes.read();
    if (end === 'delete') await remove(props.note);
  }

  const create = dialogWithDraft('new note', async (open) => {
    const isLate = begin();
    const template = ControlSystemNotesService.getNewNoteTemplate(systemId);
    const note = await named('error getting new note template', template);
    // A request that a newer one has overtaken while the template was read opens no dialog.
    if (!isLate()) await show(open, { note, isNew: true });
  });

  const edit = dialogWithDraft(
    ({ Id }: Note) => `note ${Id}`,
    (open, note) => show(open, { note }),
    () => notes.value,
  );
  return { notes, create, edit, remove };
}
