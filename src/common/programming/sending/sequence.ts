import { isBlank } from '@/common/lib/model';
import type { ConceptKey } from '@/common/config/panel-concepts';
import type { Item } from '../types';

/** The panel accepts items of these lists only one at a time. */
const ONE_AT_A_TIME: readonly ConceptKey[] = ['time_schedules'];

/** Does the work for one item after the other. */
async function inSequence<T, Done>(items: readonly T[], work: (item: T) => Promise<Done>): Promise<Done[]> {
  const done: Done[] = [];
  for (const item of items) done.push(await work(item));
  return done;
}

/** Does the work for the items of one list at the same time, as far as the panel allows it. */
export const forEachOf = <T, Done>(
  concept: ConceptKey,
  items: readonly T[],
  work: (item: T) => Promise<Done>,
): Promise<Done[]> => (ONE_AT_A_TIME.includes(concept) ? inSequence(items, work) : Promise.all(items.map(work)));

export const isLinked = ({ linked_profile_id: link }: Item) => !isBlank(link);
