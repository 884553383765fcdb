import { ControlSystemNotesAPI, type Note } from '@/common/api/systems';
import { type Id, idText } from '@/common/api/odata';

/** The technicians' notes on a system. */
export const ControlSystemNotesService = {
  getNotes: (controlSystemId: Id) => ControlSystemNotesAPI.getNotes({ controlSystemId }),
  getNewNoteTemplate: (controlSystemId: Id) => ControlSystemNotesAPI.getNewNoteTemplate({ controlSystemId }),
  async create(note: Partial<Note>): Promise<void> {
    await ControlSystemNotesAPI.create(note);
  },
  async update(note: Note): Promise<void> {
    await ControlSystemNotesAPI.update(note, { noteId: note.Id });
  },
  async destroy(note: Note): Promise<void> {
    await ControlSystemNotesAPI.destroy({ noteId: idText(note.Id) });
  },
};
