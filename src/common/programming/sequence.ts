import type { ConceptKey } from '@/common/config/panel-concepts';
import { log } from '@/common/lib/log';
import { pristineOf } from './concepts';
import { panelServices, isOnline } from './panel-services';
import type { Panel } from './panel';
import { refreshConcept } from './read';
import type { Item } from './types';
import { remove } from './write';

/** The panel accepts items of these lists only one at a time. */
export const throttledConcepts: readonly ConceptKey[] = ['time_schedules'];

/** Does the work for one item after the other. */
export async function inSequence<T, Done>(items: readonly T[], work: (item: T) => Promise<Done>): Promise<Done[]> {
  const done: Done[] = [];
  for (const item of items) done.push(await work(item));
  return done;
}

/**
 * Whether an item may be deleted before a restore. User codes only if the cloud can restore them, and linked profiles
 * never, as nobody can restore the link.
 */
function mayGo(panel: Panel, concept: ConceptKey, item: Item): boolean {
  if (concept === 'user_codes') return panelServices.backupOf(panel.panel_id!)?.hasCodes === true;
  return concept !== 'profiles' || !isLinked(item);
}
export const isLinked = ({ linked_profile_id: link }: Item) => link !== undefined && link !== null && link !== '';

/** Empties the panel's lists before a backup, or the programming of a replaced panel, is sent to it. */
export async function prepForRestore(panel: Panel, concepts: readonly ConceptKey[]): Promise<void> {
  if (!isOnline(panel.panel_id)) return;
  const lists = concepts.flatMap((concept) => {
    const items = pristineOf(panel, concept);
    const isList = panel.PDS?.panel_def?.CONCEPTS[concept]?.DISPLAY.isArray && Array.isArray(items);
    const going = isList ? (items as Item[]).filter((item) => mayGo(panel, concept, item)) : [];
    return going.length ? { concept, going } : [];
  });
  // Items that can't be deleted stay in the pristine copy, so they are later changed and not created.
  const work = lists.map(({ concept, going }) => {
    const empty = ({ number }: Item) => remove(panel, concept, number!).catch(log.debug);
    return throttledConcepts.includes(concept) ? inSequence(going, empty) : Promise.all(going.map(empty));
  });
  await Promise.all(work);
  await Promise.all(lists.map(({ concept }) => refreshConcept(panel, concept, 'pristine').catch(log.debug)));
}
