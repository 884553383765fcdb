import type { ConceptKey } from '@/common/config/panel-concepts';
import { sameId } from '@/common/lib/model';
import { plainApostrophes } from '@/common/lib/search-text';
import { service } from '@/common/lib/service';
import { CODES, findItem } from '../compare';
import { nameIn } from '../item-keys';
import type { Panel } from '../panel';
import type { Item } from '../types';

// On a panel everything is known by its number, and numbers are used again. Whether the thing under a number is still the
// one that the user saw is answered here, for all kinds of items, and nowhere else.

/** What has become of an item that the user saw. */
export type Whereabouts =
  /** It is still there, perhaps with other values. */
  | { readonly is: 'same'; readonly now: Item }
  /** It has another number. `instead` has its old one. */
  | { readonly is: 'moved'; readonly now: Item; readonly instead?: Item }
  /** Its number belongs to another one, or to the same one with another name: nobody can know. */
  | { readonly is: 'replaced'; readonly instead: Item }
  | { readonly is: 'gone' }
  /** Several could be it. */
  | { readonly is: 'several'; readonly now: readonly Item[]; readonly instead?: Item };

/** What users tell an item by: its name, else the serial number of a key fob, or the type of a communication path. */
export const markOf = (item: Item): string =>
  nameIn(item) || String((item.kf_serial ?? item.comm_type ?? '') as string).trim();

const plain = (text: string) => plainApostrophes(text).replace(/\s+/g, ' ').toUpperCase();
/** The panel keeps only the first `longest` characters of a name. MARIA is not MARIA LOPEZ for that. */
const isCut = (long: string, short: string, longest: number) =>
  long.length > longest && long.slice(0, longest).trim() === short;

const SERIALS = ['serial_no', 'serial_num', 'kf_serial'];
/** Wired items have none, or one of dashes. Several zones can belong to one sensor, each with a contact of its own. */
const serialsIn = (item: Item): string[] =>
  SERIALS.filter((field) => /[^\s0-]/.test(String((item[field] ?? '') as string))).map(
    (field) => `${field} ${String(item[field])} ${String((item.contact_no ?? '') as string)}`,
  );
/** Whether both are one wireless sensor, which may have been renamed. The panel takes each of them only once. */
export function hasSameSerial(one: Item, other: Item): boolean {
  const own = serialsIn(one);
  return own.length > 0 && serialsIn(other).some((serial) => own.includes(serial));
}

const LONGEST = 32;
/** How many characters of a name the panel keeps. */
export const nameLength = (panel: Panel, concept: ConceptKey): number =>
  panel.getFieldMetaProperty(concept, 'name', 'MAXLENGTH') ?? LONGEST;

function hasSameName(one: Item, other: Item, longest: number): boolean {
  const [a, b] = [markOf(one), markOf(other)].map(plain);
  return a === b || isCut(a, b, longest) || isCut(b, a, longest);
}
/** Whether both are one person or thing, as far as that can be known. Their numbers say nothing about it. */
export const isSame = (one: Item, other: Item, longest = LONGEST): boolean =>
  hasSameName(one, other, longest) || hasSameSerial(one, other);

/** Whether two changes may be about one person or thing. Each is known by a number, a name or both. */
export const mayBeOne = (one: Item, other: Item): boolean =>
  sameId(one.number, other.number) || (markOf(one) !== '' && isSame(one, other));

/** "USER 5" is called so by the panel. */
const wordsIn = (item: Item): string[] =>
  plain(markOf(item))
    .split(/[^\p{L}]+/u)
    .filter((word) => word.length > 2 && word !== 'USER');
/** Whether nobody has given it a name of its own. */
export const isUnnamed = (item: Item): boolean => wordsIn(item).length === 0;
/** Whether a person may have got the other's name, like ANNA BERG and ANNA KING. */
export function mayBeRenamed(one: Item, other: Item): boolean {
  const words = wordsIn(one);
  return wordsIn(other).some((word) => words.includes(word));
}

/** Texts for finding an item in a long list. Who has one of them in common is the same, if no name was cut. */
export function keysIn(item: Item): string[] {
  const mark = plain(markOf(item));
  return [...(mark ? [`name ${mark}`] : []), ...serialsIn(item)];
}

/**
 * Looks for an item in the same list of the same panel, as it is `now`. `before` is the list that the user saw: what has
 * the same name there was another one already.
 */
export function whereIs(seen: Item, before: readonly Item[], now: readonly Item[], longest = LONGEST): Whereabouts {
  const isNamed = (one?: Item) => one !== undefined && hasSameName(seen, one, longest);
  const instead = findItem(now, 'number', seen.number);
  if (isNamed(instead)) return { is: 'same', now: instead! };
  const isNew = (one: Item) => !isNamed(findItem(before, 'number', one.number));
  const found = markOf(seen) ? now.filter((one) => isNamed(one) && isNew(one)) : [];
  if (found.length > 1) return { is: 'several', now: found, instead };
  if (found.length) return { is: 'moved', now: found[0], instead };
  if (!instead) return { is: 'gone' };
  return hasSameSerial(seen, instead) ? { is: 'same', now: instead } : { is: 'replaced', instead };
}

/**
 * Looks for an item of this panel on another one, where the same person can have another number, and somebody else the
 * same. Without a name, only the number is left.
 */
export function findElsewhere(seen: Item, there: readonly Item[]): Whereabouts {
  const instead = findItem(there, 'number', seen.number);
  const found = markOf(seen) ? there.filter((one) => isSame(seen, one)) : instead && !markOf(instead) ? [instead] : [];
  if (found.length > 1) return { is: 'several', now: found, instead };
  if (found.length)
    return sameId(found[0].number, seen.number)
      ? { is: 'same', now: found[0] }
      : { is: 'moved', now: found[0], instead };
  return instead ? { is: 'replaced', instead } : { is: 'gone' };
}

// Answers can get lost. Then the panel has a name from this user that no list here had before.

class OwnItems {
  /** What items were called when this user sent them, by panel, concept and number. */
  readonly sent = new Map<string, Set<string>>();
  /** What they were when this user last sent them, but for their codes. */
  readonly last = new Map<string, Item>();

  forgetUser(): void {
    this.sent.clear();
    this.last.clear();
  }
}
const own = service(OwnItems);

/** Identifies an item among those of all panels. */
export const keyOf = ({ panel_id }: Panel, concept: ConceptKey, { number }: Item): string =>
  `${panel_id} ${concept} ${Number(number)}`;

/** To be called before an item is sent. */
export function noteSent(panel: Panel, concept: ConceptKey, item: Item): void {
  const key = keyOf(panel, concept, item);
  own.sent.set(key, (own.sent.get(key) ?? new Set()).add(markOf(item)));
  own.last.set(key, Object.fromEntries(Object.entries(item).filter(([field]) => !CODES.includes(field))));
}
export const lastSent = (panel: Panel, concept: ConceptKey, item: Item): Item | undefined =>
  own.last.get(keyOf(panel, concept, item));

/** Whether this user has sent the item with the name that it has now. */
export const isOwn = (panel: Panel, concept: ConceptKey, now: Item): boolean =>
  [...(own.sent.get(keyOf(panel, concept, now)) ?? [])].some((name) =>
    isSame({ name }, { name: markOf(now) }, nameLength(panel, concept)),
  );
