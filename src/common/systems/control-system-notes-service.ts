/*
 * Reads, creates, changes and deletes the notes of a system. Reading records each note as it came
 * from the cloud, so that a later save can tell the user's edits from what was stored. Changing
 * and deleting take turns under a key made from the note's id, so the two don't overlap for one
 * note.
 */
import { createOnce } from '@/common/api/create-once';
import { HttpFailure } from '@/common/api/http';
import { type Id, idText } from '@/common/api/odata';
import { inTurn, saveEdits } from '@/common/api/save-edits';
import { ControlSystemNotesAPI, type Note } from '@/common/api/systems';
import { sameId } from '@/common/lib/model';
import { noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';

/** The notes of technicians about a system. */
export const ControlSystemNotesService = {
  async getNotes(controlSystemId: Id): Promise<Note[]> {
    const notes = await ControlSystemNotesAPI.getNotes({ controlSystemId });
    for (const note of notes) noteRead(note);
    return notes;
  },
  getNewNoteTemplate: (controlSystemId: Id) => ControlSystemNotesAPI.getNewNoteTemplate({ controlSystemId }),
  async create(note: Partial<Note>): Promise<void> {
    await ControlSystemNotesAPI.create(note);
  },
  /** Creates a note of this user. Pass the same `draft` for a second try, so that nothing exists twice. */
  createOnce: (draft: object, sent: Note) =>
    createOnce(draft, sent, {
      like: ['note', sent.ControlSystemId, sent.Title],
      create: () => ControlSystemNotesService.create({ ...sent, CreatorUserId: UserService.user!.id }),
      // Looks for a note that an earlier try may already have stored. Title and body must both be
      // equal, as a title alone may occur twice.
      find: async ({ Title, Body }) => {
        const notes = await ControlSystemNotesService.getNotes(sent.ControlSystemId);
        return notes.find((one) => one.Title === Title && one.Body === Body);
      },
      // The found note keeps its own id and takes over the title and body that were sent, so the
      // save changes that note instead of adding another.
      update: (made) => ControlSystemNotesService.update(Object.assign(made, { Title: sent.Title, Body: sent.Body })),
    }),
  async update(note: Note): Promise<void> {
    const ways = {
      async read() {
        // The current note is picked from the whole list of its system. If it is no longer there,
        // the save fails as a 404 would.
        const notes = await ControlSystemNotesAPI.getNotes({ controlSystemId: note.ControlSystemId });
        const now = notes.find(({ Id }) => sameId(Id, note.Id));
        if (!now) throw new HttpFailure(404);
        return now;
      },
      write: async (next: Note) => {
        await ControlSystemNotesAPI.update(next, { noteId: note.Id });
      },
    };
    await inTurn(`note ${note.Id}`, () => saveEdits(`note ${note.Id}`, note, ways));
  },
  async destroy(note: Note): Promise<void> {
    const noteId = idText(note.Id);
    await inTurn(`note ${note.Id}`, () => ControlSystemNotesAPI.destroy({ noteId }));
  },
};
