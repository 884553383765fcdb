import type { ConceptKey } from '@/common/config/panel-concepts';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { shallowReactive, toRaw } from 'vue';
import type { Panel } from '../panel';
import type { Item } from '../types';

interface Arrival {
  readonly panel: Panel;
  readonly concept: ConceptKey;
  readonly item: Item;
}
/**
 * New items that are being sent, also from screens that the user has left. Other new items must not get their numbers.
 */
const underWay = shallowReactive(new Set<Arrival>());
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

/** The new items of a list that may be missing in this `Panel`. */
export const arrivalsAt = (panel: Panel, concept: ConceptKey): Item[] =>
  [...underWay, ...[...arrived].filter((one) => toRaw(one.panel) !== toRaw(panel))]
    .filter((one) => one.concept === concept && isAt(panel)(one))
    .map(({ item }) => item);

export async function whileArriving(panel: Panel, items: readonly Omit<Arrival, 'panel'>[], work: Promise<void>) {
  const arrivals = items.map((one) => ({ ...one, panel }));
  for (const one of arrivals) underWay.add(one);
  try {
    await work;
    for (const one of arrivals) arrived.add(one);
  } finally {
    for (const one of arrivals) underWay.delete(one);
  }
}

/** To be called when the panel is read again, as the new items are then in its lists. */
export function forgetArrived(panel: Panel): void {
  for (const one of [...arrived].filter(isAt(panel))) arrived.delete(one);
}

/** To be called when an item was deleted, as its number is free again. */
export function forgetDeleted(panel: Panel, concept: ConceptKey, number: unknown): void {
  const isIt = ({ concept: list, item }: Arrival) => list === concept && sameId(item.number, number);
  for (const one of [...arrived].filter(isAt(panel)).filter(isIt)) arrived.delete(one);
}
