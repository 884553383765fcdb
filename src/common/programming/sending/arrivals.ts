import type { ConceptKey } from '@/common/config/panel-concepts';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { shallowReactive, toRaw } from 'vue';
import type { Panel } from '../panel';
import type { Item } from '../types';
import { itemsUnderWay } from './underway';

interface Arrival {
  readonly panel: Panel;
  readonly concept: ConceptKey;
  readonly item: Item;
}
/** Items that the panel has accepted. A screen opened before that has not read them yet. */
const arrived = shallowReactive(new Set<Arrival>());

class Arrivals {
  signedOut(): void {
    arrived.clear(); // the items can contain alarm codes
  }
}
service(Arrivals);

const isAt =
  ({ panel_id }: Panel) =>
  ({ panel }: Arrival) =>
    sameId(panel.panel_id, panel_id);

/** The new items of a list that may be missing in this `Panel`. Others must not get their numbers. */
export const arrivalsAt = (panel: Panel, concept: ConceptKey): Item[] => [
  ...itemsUnderWay(panel, concept).filter(({ isNew }) => isNew),
  ...[...arrived]
    .filter((one) => one.concept === concept && isAt(panel)(one) && toRaw(one.panel) !== toRaw(panel))
    .map(({ item }) => item),
];

/** To be called when the panel has accepted a new item. */
export const noteArrived = (panel: Panel, concept: ConceptKey, item: Item): void =>
  void arrived.add({ panel, concept, item });

/** To be called when the panel is read again, as the new items are then in its lists. */
export function forgetArrived(panel: Panel): void {
  for (const one of [...arrived].filter(isAt(panel))) arrived.delete(one);
}

/** To be called when an item was deleted, as its number is free again. */
export function forgetDeleted(panel: Panel, concept: ConceptKey, number: unknown): void {
  const isIt = ({ concept: list, item }: Arrival) => list === concept && sameId(item.number, number);
  for (const one of [...arrived].filter(isAt(panel)).filter(isIt)) arrived.delete(one);
}
