import { ControlSystemNotesAPI, type Note } from '@/common/api/systems';
import { idText } from '@/common/api/odata';
import { UserService } from '@/common/session/user-service';

/** The technicians' notes on the system in context. */
export const ControlSystemNotesService = {
  getNotes: () => ControlSystemNotesAPI.getNotes({ controlSystemId: UserService.controlSystem?.id }),
  getNewNoteTemplate: () =>
    ControlSystemNotesAPI.getNewNoteTemplate({ controlSystemId: UserService.controlSystem?.id }),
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
