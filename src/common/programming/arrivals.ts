import type { ConceptKey } from '@/common/config/panel-concepts';
import { sameId } from '@/common/lib/model';
import { shallowReactive, toRaw } from 'vue';
import type { Panel } from './panel';
import type { Item } from './types';

interface Arrival {
  readonly panel: Panel;
  readonly concept: ConceptKey;
  readonly item: Item;
}
/** New items on their way, also from screens that were left: nobody else may give their numbers away. */
const underWay = shallowReactive(new Set<Arrival>());
/** The panel has them. A screen that was opened before that has not read them. */
const arrived = shallowReactive(new Set<Arrival>());

const isAt =
  ({ panel_id }: Panel) =>
  ({ panel }: Arrival) =>
    sameId(panel.panel_id, panel_id);

/** Of the items of one list those that this panel's own may lack. */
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

/** Who reads the panel from now on finds them there. */
export function forgetArrived(panel: Panel): void {
  for (const one of [...arrived].filter(isAt(panel))) arrived.delete(one);
}
