import type { Id } from '@/common/api/odata';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { ControlSystemNotesService } from '../control-system-notes-service';
import { toMarkup } from './note-text';

/** The cloud takes 1024 characters of markup. One character can become five. */
const LONGEST = 600;
const PART = new RegExp(`.{1,${LONGEST}}(?:\\s|$)`, 'gs');

/** Saves the text as a note about a system, for whoever works there next. A long text becomes several notes. */
export async function keepNote(systemId: Id, Title: string, text: string): Promise<void> {
  const template = await named('error saving note', ControlSystemNotesService.getNewNoteTemplate(systemId));
  for (const part of text.match(PART) ?? [])
    await named(
      'error saving note',
      ControlSystemNotesService.create({
        ...template,
        Title,
        Body: toMarkup(part.trim()),
        CreatorUserId: UserService.user!.id,
      }),
    );
  alerts.push({ type: 'success', text: 'note saved' });
}
