import type { ConceptKey } from '@/common/config/panel-concepts';
import { orTellLater } from '@/common/session/cut-off';
import { nameOf } from './item-keys';
import type { Panel } from './panel';
import { panelServices } from './panel-services';
import type { Item } from './types';

/**
 * To be put around all that belongs to a deletion, from the user's "Yes" on. If the session ends before it is done, they read
 * after the next sign-in that the item may still be there.
 */
export function whileDeleting<T>({ panel_id }: Panel, concept: ConceptKey, item: Item, work: () => Promise<T>) {
  const system = panelServices.systemOf(panel_id!)?.name ?? 'the panel';
  return orTellLater(`${nameOf(concept, item)} may still be on ${system}`, work);
}
