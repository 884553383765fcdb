import { toRaw } from 'vue';
import { isSameContent } from '../compare';
import type { Panel } from '../panel';
import type { ConceptValues, Item } from '../types';
import { isSame } from './whereabouts';

// What the user saw when they opened an item, or a question about it. Lists are read again in between.

/** The lists of a panel at one moment. They are replaced and never changed, so keeping them costs nothing. */
export type Sight = Readonly<ConceptValues>;
export const sightOf = (panel: Panel): Sight => ({ ...toRaw(panel.pristine) });

interface Known {
  sight?: Sight;
  /** It is what they saw when they made edits that have come back since. */
  isKept?: boolean;
  /** What the item was before it was deleted in the cloud. */
  lost?: Item;
  /** By then nobody had edited it, and it only stays here because its form was open. */
  isUntouched?: boolean;
  /** Which deletions the user was told of: of what they had chosen for it. */
  told?: readonly string[];
}
/** A copy of an item shares this with it: what is told about one was told about the other. */
const seen = new WeakMap<Item, Known>();
function know(item: Item, news: Known): void {
  const known = seen.get(toRaw(item));
  if (known) Object.assign(known, news);
  else seen.set(toRaw(item), news);
}

/** To be called when the user opens an item, and when they were told what has become of it. */
export const noteSeen = (panel: Panel, item: Item, sight = sightOf(panel), isKept = false): void =>
  know(item, { sight, isKept });

/** To be called when the form of an item is drawn. Whom kept edits were made for stays known until the user was told. */
export function noteDrawn(panel: Panel, item: Item): void {
  if (!seen.get(toRaw(item))?.isKept) noteSeen(panel, item);
}

export const wasTold = (item: Item, text = ''): boolean => seen.get(toRaw(item))?.told?.includes(text) === true;
export const noteTold = (item: Item, text: string): void =>
  know(item, { told: [...(seen.get(toRaw(item))?.told ?? []), text] });

/** To be called when an item counts as new because it was deleted in the cloud, or its creation got no answer. */
export const noteLost = (item: Item, lost?: Item, isUntouched = false): void => know(item, { lost, isUntouched });

/** To be called when the user has learned that it was deleted: whoever sends it after that wants it back as it was. */
export const noteWanted = (item: Item): void => know(item, { isUntouched: false });

/** Whether an item that was deleted in the cloud is still here only because its form is open, and nobody has edited it. */
export function isOnlyOpen(item: Item): boolean {
  const { lost, isUntouched } = seen.get(toRaw(item)) ?? {};
  return isUntouched === true && item.isNew === true && isSameContent(item, lost!);
}

export const isLost = (item: Item): boolean => item.isNew === true && seen.get(toRaw(item))?.lost !== undefined;

/**
 * A restore by a colleague empties the lists first, and then brings everything back. So an item that counted as new since
 * then is no longer new if it is there again, as `now`. Returns what it was.
 */
export function takeBack(item: Item, now?: Item): Item | undefined {
  const lost = isLost(item) ? seen.get(toRaw(item))!.lost! : undefined;
  if (!lost || !now || !isSame(lost, now)) return undefined;
  delete item.isNew;
  return lost;
}

/** To be called for a copy of an item that takes its place. */
export function shareSight(item: Item, copied: Item): void {
  const known = seen.get(toRaw(item));
  if (known) seen.set(toRaw(copied), known);
}

/** What the user saw when they opened the item. Undefined if no form of it was open. */
export const sightWith = (item: Item): Sight | undefined => seen.get(toRaw(item))?.sight;
