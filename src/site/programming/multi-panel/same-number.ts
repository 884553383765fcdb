import type { Id } from '@/common/api/odata';
import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { firstFew } from '@/common/lib/first-few';
import { sameId } from '@/common/lib/model';
import { findItem } from '@/common/programming/compare';
import { itemsOf, pristineOf } from '@/common/programming/concepts';
import { nameIn } from '@/common/programming/item-keys';
import type { OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { named } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';

/** What has this number on another system. */
export async function holderOn(panel: OfferedPanel, concept: ConceptKey, number: Id): Promise<Item | undefined> {
  if (!itemsOf(panel, concept)) await named('Error getting programming info', panel.fetch(concept));
  return findItem(itemsOf(panel, concept), 'number', number);
}

/**
 * The systems on which the number of a new item is free. No other one would accept it, so this asks whether to leave
 * those out.
 */
export async function whereFree(
  concept: ConceptKey,
  number: Id,
  to: readonly OfferedPanel[],
): Promise<readonly OfferedPanel[]> {
  const others = to.filter(({ templateSystem }) => !templateSystem);
  const holders = await Promise.all(others.map((panel) => holderOn(panel, concept, number)));
  const taken = new Map(others.flatMap((panel, place) => (holders[place] ? [[panel, nameIn(holders[place])]] : [])));
  if (!taken.size) return to;
  const names = [...taken].map(([{ name }, held]) => (held ? `${name} (${held})` : name));
  const what = `${PANEL_CONCEPTS[concept].single_name} ${number}`;
  const words = `${what} already exists on these systems, so the new one can't be added there: ${names.join(', ')}.`;
  if (!(await Popups.confirm('Leave Out Systems?', words, 'Leave Out'))) throw 'USER_CANCELLED';
  return to.filter((panel) => !taken.has(panel));
}

/**
 * Asks before an item of this panel replaces something else on other systems, or something else is deleted there: its
 * number may belong to somebody else. Items without names are told apart by their numbers alone.
 */
export async function askForOthers(
  own: Panel,
  concept: ConceptKey,
  number: Id,
  to: readonly OfferedPanel[],
  action: 'Replace' | 'Delete',
): Promise<void> {
  const here = [pristineOf(own, concept) as Item[] | undefined, itemsOf(own, concept)];
  const names = here.map((items) => nameIn(findItem(items, 'number', number) ?? {}).toLowerCase());
  const others = to.filter(({ templateSystem }) => !templateSystem);
  const holders = await Promise.all(others.map((panel) => holderOn(panel, concept, number)));
  const strangers = others.flatMap(({ name }, place) => {
    const held = nameIn(holders[place] ?? {});
    return held && !names.includes(held.toLowerCase()) ? `${name} (${held})` : [];
  });
  if (!strangers.length) return;
  const what = `${PANEL_CONCEPTS[concept].single_name} ${number}`;
  const lost = `${action.toLowerCase()}d there: ${strangers.join(', ')}`;
  const words = `${what} is a different one on these systems, and would be ${lost}.`;
  if (!(await Popups.confirm(`${action} Others?`, words, action, { danger: true }))) throw 'USER_CANCELLED';
}

/**
 * Tells where somebody with this user's name stays if this number is deleted on the `chosen` systems: each system may
 * have given the same person another one. Searches only lists of users that were read.
 */
export function tellSameName(
  user: Item,
  panels: readonly OfferedPanel[],
  chosen: readonly Pick<OfferedPanel, 'id'>[],
): string {
  const name = nameIn(user);
  const isSame = (one: Item) => name !== '' && nameIn(one).toLowerCase() === name.toLowerCase();
  const places = panels.flatMap((panel) => {
    if (panel.templateSystem) return [];
    const isDeleted = ({ number }: Item) => chosen.some(({ id }) => id === panel.id) && sameId(number, user.number);
    const staying = (itemsOf(panel, 'user_codes') ?? []).filter((one) => isSame(one) && !isDeleted(one));
    return staying.map(({ number }) => `${panel.name} (${number})`);
  });
  return places.length ? `${name} also has a code on ${firstFew(places)}. Delete it there, too.` : '';
}
