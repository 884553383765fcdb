import type { ControlSystemEditor } from './editor';

/**
 * What the field for a person shows if its list lacks that person: somebody who has left the dealer. The cloud may have
 * deleted the name as well. As long as the list is being read, nothing is known yet.
 */
export function formerPerson(
  { controlSystem: system, personnel }: Pick<ControlSystemEditor, 'controlSystem' | 'personnel'>,
  role: 'primary_installer' | 'sales_person',
): string {
  const name = [system[`${role}_first_name`], system[`${role}_last_name`]].filter(Boolean).join(' ');
  return name || (personnel.length ? 'No longer listed' : '');
}
