import { findItem } from '@/common/programming/compare';
import { newsAmong } from '@/common/programming/identity/tell';
import type { Item } from '@/common/programming/types';
import type { LoadedPanel } from './control-system-model';

/** The things of a panel that are chosen for the customer's app, by their lists in a system's record. */
const CHOSEN = { device_informations: 'device_informations', sensor_activity_zones: 'zone_informations' } as const;

/**
 * Things are chosen by their numbers. Tells where a colleague has put another one in the place of one that was chosen or
 * dropped here. `before` is the panel as the user saw it.
 */
export const newsOfChosen = (
  edited: Partial<LoadedPanel>,
  before: Partial<LoadedPanel>,
  now: Partial<LoadedPanel>,
): string[] =>
  Object.entries(CHOSEN).flatMap(([name, concept]) => {
    const listIn = (panel: Partial<LoadedPanel>): Item[] =>
      (panel[name as keyof typeof CHOSEN] ?? []).map((row) => ({ ...row }));
    const [next, seen, there] = [edited, before, now].map(listIn);
    const stateIn = (list: readonly Item[], { number }: Item) => findItem(list, 'number', number)?.tracked;
    const meant = seen.filter((item) => ![undefined, stateIn(there, item)].includes(stateIn(next, item)));
    return newsAmong(concept, meant, seen, there);
  });
