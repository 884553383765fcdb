import type { ConceptKey } from '@/common/config/panel-concepts';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { lastRead, noteRead, ownChanges } from '@/common/lib/record-edits';
import { toRaw } from 'vue';
import { changesOf, meant, type Sending } from './changes';
import { findItem, isSameContent } from '../compare';
import { itemsOf, merging, pristineOf, recordOf } from '../concepts';
import { askForUsers } from '../identity/at-the-panel';
import { newsOfChosen } from '../identity/chosen';
import { takeClash, tellClash } from '../identity/clashes';
import { clashError, newsOf, newsOfEdited } from '../identity/news';
import { isAbsent, isOnlyOpen, noteAbsent, noteWanted, type Sight, sightOf, takeBack } from '../identity/sight';
import { NO_TIES, tiesOf } from '../identity/ties';
import { lastSent } from '../identity/whereabouts';
import { nameOf } from '../item-keys';
import { deletedByOthers, isItems, mergeFields, numbered, rebase, rebaseEdited } from './merge';
import { expectedOf } from './underway';
import type { Panel } from '../panel';
import { canBeReadAlone, readAgain } from '../read';
import type { ConceptValue, Item } from '../types';

// Before anything is sent: what colleagues have changed meanwhile.

function goneError(names: readonly string[]): Error {
  const [were, them] = names.length === 1 ? ['was', 'it'] : ['were', 'them'];
  return new Error(`${names.join(', ')} ${were} deleted meanwhile. Send ${them} again to add ${them} anew.`);
}

/** What it was called before the user typed another name. */
const nameBefore = (concept: ConceptKey, before: ConceptValue | undefined, item: Item) =>
  nameOf(concept, findItem(before as Item[] | undefined, 'number', item.number) ?? item);

/** Reads these edited items again. */
async function readEdited(
  panel: Panel,
  concept: ConceptKey,
  edited: readonly Item[],
  number: unknown,
  read = readAgain,
): Promise<void> {
  const before = sightOf(panel);
  // A panel that can't answer this must still take the change: somebody may have to be shut out.
  if (concept === 'user_codes' && edited.length) await askForUsers(panel).catch(log.debug);
  await read(panel, concept, number);
  if (!canBeReadAlone(panel, concept, number)) return;
  // Of a long list only this item was read. The others tell whether it has moved to another number.
  const list = before[concept as 'user_codes'];
  const isOther = (item: Item) => {
    const seen = findItem(list, 'number', item.number);
    return seen && newsOf(panel, concept, seen, list);
  };
  if (edited.some(isOther)) await readAgain(panel, concept);
}

/**
 * On a slow line, a user edits an item again before their last change of it has arrived. Adds that one to the edits, and
 * returns what they were made on with it, as it is no news from a colleague.
 */
function takeOwn(panel: Panel, concept: ConceptKey, edited: Item, before: Item, now: Item): Item {
  const own = ownChanges(now, before, lastSent(panel, concept, now));
  if (!Object.keys(own).length) return before;
  merging(() => mergeFields(edited, before, { ...before, ...own }));
  return { ...before, ...own };
}

/** The same for a list or a record. */
function withOwn(panel: Panel, concept: ConceptKey, edited: ConceptValue, before: ConceptValue, now: ConceptValue) {
  const [mine, later] = [edited, now].map((value) => numbered([value].flat() as Item[]));
  function known(was: Item): Item {
    const [item, is] = [mine, later].map((items) => items.get(Number(was.number)));
    return item && is ? takeOwn(panel, concept, item, was, is) : was;
  }
  return isItems(before) ? before.map(known) : known(before as Item);
}

/**
 * For an item that is edited outside of its list: takes over what the panel has by now, except in fields that were
 * edited. `opened` changes what no editor shows. By default that includes what is still on its way.
 */
export function takeNews(
  panel: Panel,
  concept: ConceptKey,
  item: Item,
  opened: (now: Item) => unknown = () => {},
  ties = NO_TIES,
  all = expectedOf(panel, concept),
): void {
  const stored = findItem(all as Item[] | undefined, 'number', item.number);
  if (!stored || item.isNew) return;
  const now = copy(stored);
  opened(now);
  const before = takeOwn(panel, concept, item, lastRead(item)!, now);
  merging(() => rebase(item, before, now, ties));
  noteRead(item, now);
}

/** A concept with the edits, as it is now, and what the user has to know before it is sent. */
interface Joined {
  readonly value: ConceptValue;
  /** The names of edited items that a colleague has deleted. */
  readonly gone: readonly string[];
  /** What else does not fit together. */
  readonly news: readonly string[];
}

/** Reads one concept again, and applies the edits to it. Undefined if the cloud has nothing of it. */
async function join(
  panel: Panel,
  concept: ConceptKey,
  { edited, seen: sight, number, isForced }: Sending,
  changed: readonly Item[],
  seen: Sight,
  read?: typeof readAgain,
): Promise<Joined | undefined> {
  const seenBefore = sight[concept as 'user_codes'] as ConceptValue | undefined;
  await readEdited(panel, concept, changed, number, read);
  const now = pristineOf(panel, concept);
  const mine = edited.get(concept);
  if (!seenBefore || !now || !mine) return undefined;
  const before = withOwn(panel, concept, mine, seenBefore, now);
  const part = (whole: ConceptValue) => (Array.isArray(whole) ? meant(whole as Item[], number) : whole);
  const rebased = isForced ? rebase : rebaseEdited;
  const value = rebased(mine, part(before), part(now), tiesOf(panel, concept));
  const isList = Array.isArray(now);
  const thereNow = (item: Item) => (isList ? findItem(now as Item[], 'number', item.number) : now);
  const isToSend = (item: Item) => !isSameContent(item, thereNow(item) ?? {});

  /** Those that are others by now, with what to tell. Their types and the like need no further words. */
  const others = new Map<unknown, string>();
  for (const item of isList ? changed : []) {
    const news = newsOfEdited(panel, concept, item, seen);
    if (news && news.is !== 'gone' && isToSend(item)) others.set(item.number, news.text);
  }
  const isKnown = (item: Item) => !others.has(item.number);
  const shown = meant(itemsOf(panel, concept) ?? [recordOf(panel, concept)!], number);
  // rebase() and the read have marked these, as the cloud no longer has them.
  const gone = [
    ...changed.filter(({ isNew }) => isNew),
    ...shown.filter((item) => !isOnlyOpen(item) && deletedByOthers.delete(toRaw(item))),
  ];
  for (const item of gone) noteWanted(item);
  const clashes = [...changed, ...shown].flatMap((item) => {
    const clash = takeClash(item);
    return clash && isKnown(item) && thereNow(item) && (clash.isDropped || isToSend(item))
      ? tellClash(panel, concept, clash)
      : [];
  });
  return {
    value,
    gone: gone.filter(isKnown).map((item) => nameBefore(concept, before, item)),
    news: [...others.values(), ...clashes],
  };
}

/**
 * Reads the concepts again and applies the edits to them, as a colleague may have changed other fields meanwhile.
 * Throws once for items that a colleague has deleted or replaced, because these must not be created or changed without
 * the user's knowledge. `read` reads a concept, by default as the cloud has it.
 */
export async function catchUp(
  panel: Panel,
  sending: Sending,
  concepts: readonly ConceptKey[],
  read?: typeof readAgain,
): Promise<Sending> {
  const seen = sightOf(panel);
  const changes = new Map(concepts.map((concept) => [concept, changesOf(panel, concept, sending)]));
  const joining = [...changes].map(async ([concept, entities]) => {
    const changed = entities.flatMap(({ sent, isNew }) => (isNew ? [] : [sent]));
    return [concept, await join(panel, concept, sending, changed, seen, read)] as const;
  });
  const sent = new Map([...changes].map(([concept, all]) => [concept, all.map((one) => one.sent)]));
  const otherChoices = await newsOfChosen(panel, sent, seen, Promise.all(joining));
  const joined = await Promise.all(joining);
  const gone = new Set(joined.flatMap(([, one]) => one?.gone ?? []));
  if (gone.size) throw goneError([...gone]);
  const news = new Set([...joined.flatMap(([, one]) => one?.news ?? []), ...otherChoices]);
  if (news.size) throw clashError([...news]);
  const values = joined.flatMap(([concept, one]) => (one ? [[concept, one.value] as const] : []));
  return { ...sending, edited: new Map([...sending.edited, ...values]), seen: sightOf(panel) };
}

/**
 * Reads an item again, and keeps the user's edits. If a colleague has deleted it, throws, and the item counts as new from
 * then on.
 */
export async function catchUpWithItem(
  panel: Panel,
  concept: ConceptKey,
  item: Item,
  opened?: (now: Item) => unknown,
): Promise<void> {
  const before = pristineOf(panel, concept) as Item[];
  const others = await newsOfChosen(panel, new Map([[concept, [item]]]), sightOf(panel));
  if (others.length) throw clashError(others);
  const find = () => findItem(pristineOf(panel, concept) as Item[], 'number', item.number);
  if (isAbsent(item)) {
    await readEdited(panel, concept, [], undefined);
    if (takeBack(item, find())) return;
  }
  if (!item.isNew) {
    const seen = sightOf(panel);
    await readEdited(panel, concept, [item], item.number);
    const news = newsOfEdited(panel, concept, item, seen);
    if (news && news.is !== 'gone') throw clashError([news.text]);
    // What is on its way now was sent later, and has no say in this.
    takeNews(panel, concept, item, opened, tiesOf(panel, concept), pristineOf(panel, concept));
    const clash = takeClash(item);
    if (clash) throw clashError([tellClash(panel, concept, clash)]);
    if (find()) return;
    item.isNew = true;
    noteAbsent(item, findItem(before, 'number', item.number));
  } else if (!deletedByOthers.has(toRaw(item))) return;
  deletedByOthers.delete(toRaw(item));
  throw goneError([nameBefore(concept, before, item)]);
}
