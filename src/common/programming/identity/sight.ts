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
  /** What an item is that the cloud's list lacks only for now. */
  absent?: Item;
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

/**
 * To be called for an item that counts as new because the cloud's list lacks it, but may get it from elsewhere: it was
 * deleted, and a restore can bring it back; its creation got no answer; or it goes along with a first connection.
 */
export const noteAbsent = (item: Item, absent?: Item, isUntouched = false): void => know(item, { absent, isUntouched });

/** To be called when the user has learned that it was deleted: whoever sends it after that wants it back as it was. */
export const noteWanted = (item: Item): void => know(item, { isUntouched: false });

/** Whether an item that was deleted in the cloud is still here only because its form is open, and nobody has edited it. */
export function isOnlyOpen(item: Item): boolean {
  const { absent, isUntouched } = seen.get(toRaw(item)) ?? {};
  return isUntouched === true && item.isNew === true && isSameContent(item, absent!);
}

export const isAbsent = (item: Item): boolean => item.isNew === true && seen.get(toRaw(item))?.absent !== undefined;

/**
 * An item that was absent is no longer new if the list has it, as `now`. This user may have given it that name from another
 * screen. Returns what it was.
 */
export function takeBack(item: Item, now?: Item, isOwn: (now: Item) => boolean = () => false): Item | undefined {
  const absent = isAbsent(item) ? seen.get(toRaw(item))!.absent! : undefined;
  if (!absent || !now || !(isSame(absent, now) || isOwn(now))) return undefined;
  delete item.isNew;
  return absent;
}

/** To be called for a copy of an item that takes its place. */
export function shareSight(item: Item, copied: Item): void {
  const known = seen.get(toRaw(item));
  if (known) seen.set(toRaw(copied), known);
}

/** What the user saw when they opened the item. Undefined if no form of it was open. */
export const sightWith = (item: Item): Sight | undefined => seen.get(toRaw(item))?.sight;
