import type { Note } from '@/common/api/systems';
import { lastRun } from '@/common/lib/last-run';
import { alerts } from '@/common/ui/alerts';
import { openDialog, Popups } from '@/common/ui/popups';
import { type Component, reactive, ref, shallowRef } from 'vue';
import { ControlSystemNotesService } from '../control-system-notes-service';

export interface NoteProps {
  note: Note;
  isNew?: boolean;
}

/** What technicians wrote down of the system in context. Each front end has an editor of its own, made with `useNoteForm`. */
export function useNotes(editor: Component) {
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  const notes = shallowRef<readonly Note[]>([]);
  const [begin, beginNew] = [lastRun(), lastRun()];

  /** What is shown stays until there is something newer. */
  async function load(): Promise<void> {
    const isLate = begin();
    if (status.value === 'failed') status.value = 'loading';
    try {
      const found = await ControlSystemNotesService.getNotes();
      if (isLate()) return;
      notes.value = found.toSorted((a, b) => Date.parse(a.CreatedAt) - Date.parse(b.CreatedAt));
      status.value = 'ready';
    } catch (json) {
      if (isLate()) return;
      if (status.value === 'loading') status.value = 'failed';
      alerts.push({ type: 'error', text: 'error getting system notes', json });
    }
  }
  void load();

  async function remove(note: Note): Promise<void> {
    try {
      await Popups.busy(ControlSystemNotesService.destroy(note), 'Deleting Note...');
    } catch (json) {
      alerts.push({ type: 'error', text: 'error deleting note', json });
      return;
    }
    notes.value = notes.value.filter(({ Id }) => Id !== note.Id);
  }

  async function open(props: NoteProps): Promise<void> {
    const end = await openDialog<'saved' | 'delete'>(editor, props);
    if (end === 'saved' || props.isNew) await load(); // the answer may have been lost
    if (end === 'delete') await remove(props.note);
  }

  async function create(): Promise<void> {
    const isLate = beginNew();
    let note: Note;
    try {
      note = await ControlSystemNotesService.getNewNoteTemplate();
    } catch (json) {
      alerts.push({ type: 'error', text: 'error getting new note template', json });
      return;
    }
    if (!isLate()) await open({ note, isNew: true });
  }

  return reactive({ status, notes, load, create, edit: (note: Note) => open({ note }), remove });
}
