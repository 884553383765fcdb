import type { ConceptKey } from '@/common/config/panel-concepts';
import { orTellLater } from '@/common/session/cut-off';
import { namedFor } from '@/common/ui/failures';
import { nameOf } from './item-keys';
import type { Panel } from './panel';
import { panelServices } from './panel-services';
import type { Item } from './types';

const systemOf = ({ panel_id }: Panel) => panelServices.systemOf(panel_id!)?.name ?? 'the panel';

/** Like `named`. The message says what is still there, and where. */
export const namedDeletion = (
  panel: Panel,
  concept: ConceptKey,
  item: Item,
  text: string,
  deleting: Promise<void>,
): Promise<void> => namedFor(`${nameOf(concept, item)}, ${systemOf(panel)}`, text, deleting);

/**
 * To be put around all that belongs to a deletion, from the user's "Yes" on. If the session ends before it is done, they read
 * after the next sign-in that the item may still be there.
 */
export function whileDeleting<T>(panel: Panel, concept: ConceptKey, item: Item, work: () => Promise<T>) {
  return orTellLater(`${nameOf(concept, item)} may still be on ${systemOf(panel)}`, work);
}
