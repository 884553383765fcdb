import type { ConceptKey } from '@/common/config/panel-concepts';
import { findItem } from '../compare';
import type { Panel } from '../panel';
import { readAgain } from '../read';
import type { ConceptValue, Item } from '../types';
import { newsOf } from './news';
import { REFERENCES, targetOf } from './references';
import { noteSeen, noteTold, type Sight, sightOf, sightWith, wasTold } from './sight';

/** Something that the user has chosen for an item, like the door that a schedule unlocks, or has taken from it. */
interface Chosen {
  readonly item: Item;
  readonly isTaken: boolean;
  readonly concept: ConceptKey;
  /** What the user saw under the number that was chosen. */
  readonly seen: Item;
  readonly among: readonly Item[];
}
const listIn = (sight: Sight, concept: ConceptKey) => sight[concept as 'user_codes'];
/** The item as it was before the edits, or the record of a concept that is not a list. */
function storedIn(sight: Sight, concept: ConceptKey, { number }: Item): Item | undefined {
  const value = (sight as Partial<Record<ConceptKey, ConceptValue>>)[concept] as Item | Item[] | undefined;
  return Array.isArray(value) ? findItem(value, 'number', number) : value;
}

function chosenFor(concept: ConceptKey, items: readonly Item[], before: Sight): Chosen[] {
  return REFERENCES.filter(({ from }) => from === concept).flatMap((reference) => {
    const { to, numbers, isPart } = reference;
    const listsOf = (item: Item) => [sightWith(item) ?? before, before].map((sight) => listIn(sight, to) ?? []);
    return items.flatMap((item) => {
      const stored = isPart || item.isNew ? undefined : storedIn(before, concept, item);
      const [held, has] = [stored ? numbers(stored) : [], numbers(item)];
      return [...new Set([...held, ...has])].flatMap((number) => {
        const among = listsOf(item).find((list) => targetOf(reference, list, number));
        const isTaken = !has.includes(number);
        if (isTaken !== held.includes(number) || !among) return [];
        return { item, isTaken, concept: to, seen: targetOf(reference, among, number)!, among };
      });
    });
  });
}

/**
 * Finds out what has become of what was chosen for edited items, or taken from them, like the doors of a schedule: they
 * know it by its number. `before` is what the user saw if no form was open. Lists that are being read are not read once more.
 */
export async function newsOfChosen(
  panel: Panel,
  edited: ReadonlyMap<ConceptKey, readonly Item[]>,
  before: Sight,
  reading?: Promise<unknown>,
): Promise<string[]> {
  const chosen = [...edited].flatMap(([concept, items]) => chosenFor(concept, items, before));
  const numbers = new Map<ConceptKey, Item['number'][]>();
  for (const { concept, seen } of chosen) numbers.set(concept, [...(numbers.get(concept) ?? []), seen.number]);
  const others = [...numbers].filter(([concept]) => !edited.has(concept));
  await Promise.all([
    reading,
    ...others.map(([concept, all]) => readAgain(panel, concept, all.length === 1 ? all[0] : undefined)),
  ]);
  const told = new Set<string>();
  const deleted = new Map<Item, Chosen[]>();
  const informed = new Set<Item>();
  for (const one of chosen) {
    const { concept, seen, among, item, isTaken } = one;
    const news = newsOf(panel, concept, seen, among);
    if (!news || (isTaken && news.is === 'gone')) continue;
    if (news.is === 'gone') deleted.set(item, [...(deleted.get(item) ?? []), one]);
    if (wasTold(item, news.text)) continue;
    if (news.is === 'gone') noteTold(item, news.text);
    told.add(news.text);
    informed.add(item);
  }
  // They are told only once. What was deleted stays known to them, as something else can get its number.
  for (const item of informed) {
    const sight: Partial<Record<ConceptKey, unknown>> = sightOf(panel);
    for (const { concept, seen } of deleted.get(item) ?? [])
      sight[concept] = [...((sight[concept] as Item[] | undefined) ?? []), seen];
    noteSeen(panel, item, sight as Sight);
  }
  return [...told];
}
