import type { Id } from '@/common/api/odata';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { ControlSystemNotesService } from '../control-system-notes-service';
import { toMarkup } from './note-text';

/** The cloud takes as many characters of markup. */
const LONGEST = 1024;

/** Splits the text between its entries, so that each part fits into a note. */
function partsOf(text: string): string[] {
  const parts = [''];
  for (const piece of text.split(/(?<=[,.]) /)) {
    const longer = `${parts.at(-1)} ${piece}`.trim();
    if (toMarkup(longer).length > LONGEST) parts.push(piece);
    else parts[parts.length - 1] = longer;
  }
  return parts;
}

/** Saves the text as a note about a system, for whoever works there next. A long text becomes several notes. */
export async function keepNote(systemId: Id, Title: string, text: string): Promise<void> {
  async function save(): Promise<void> {
    const template = await ControlSystemNotesService.getNewNoteTemplate(systemId);
    for (const part of partsOf(text)) {
      const note = { ...template, Title, Body: toMarkup(part) };
      await ControlSystemNotesService.createOnce(note, note);
    }
  }
  await named('error saving note', save());
  alerts.push({ type: 'success', text: 'note saved' });
}
