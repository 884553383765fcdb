import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { askOnArrival } from '@/common/forms/ask-on-arrival';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { alerts } from '@/common/ui/alerts';
import { armsByAreas } from '../arming';
import { findItem } from '../compare';
import { pristineOf } from '../concepts';
import { whileDeleting } from '../deleting';
import { nameIn, nameOf as nameWithNumber } from '../item-keys';
import type { Panel } from '../panel';
import { panelServices } from '../panel-services';
import { lookUp } from '../read';
import { nameOf, wholeNumber } from '../profiles/memberships';
import { numbered } from '../sending/merge';
import { itemsUnderWay } from '../sending/underway';
import type { Item } from '../types';
import { tellKeptCard } from './card-holders';
import { type Reference, REFERENCES, refersTo } from './references';

// Who refers to an item: they lose it when it is deleted, and get the next one with its number.

interface Holder {
  readonly reference: Reference;
  readonly item: Item;
}
type Kind = Reference['from'];

const kindOf = (concept: ConceptKey) => PANEL_CONCEPTS[concept].single_name!.toLowerCase();
const mayHave = ({ PDS }: Panel, concept: Kind) =>
  concept === 'cameras' || !PDS?.panel_def || PDS.panel_def.CONCEPTS[concept] !== undefined;

/** Undefined if it can't be read. Who may not read that list can still add or delete a profile. */
const read = (panel: Panel, kind: Kind): Promise<readonly Item[] | void> =>
  (kind === 'cameras' ? panelServices.camerasOnZones(panel.panel_id!) : lookUp(panel, kind)).catch(log.debug);

/** For deletions. What this user is still sending counts as it was sent. */
async function readWithSent(panel: Panel, kind: Kind): Promise<readonly Item[] | void> {
  if (kind === 'cameras') return read(panel, kind);
  const sent = itemsUnderWay(panel, kind);
  const stored = await read(panel, kind);
  return stored && [...numbered([...stored, ...sent]).values()];
}

/** Reads all that can refer to items of this list. */
async function readHolders(panel: Panel, concept: ConceptKey, readList = read) {
  const references = REFERENCES.filter(({ from, to }) => to === concept && mayHave(panel, from));
  const kinds = [...new Set(references.map(({ from }) => from))];
  const lists = new Map(await Promise.all(kinds.map(async (kind) => [kind, await readList(panel, kind)] as const)));
  return {
    couldRead: (kind: Kind) => !lists.has(kind) || lists.get(kind) !== undefined,
    /** Those who have this item, or only those of some kinds. */
    of: (target: Item, isMeant: (kind: Kind) => boolean = () => true): Holder[] =>
      references
        .filter(({ from }) => isMeant(from))
        .flatMap((reference) =>
          (lists.get(reference.from) ?? [])
            .filter((item) => refersTo(reference, item, target))
            .map((item) => ({ reference, item })),
        ),
  };
}
type AllHolders = Awaited<ReturnType<typeof readHolders>>;

const namesOf = (holders: readonly Holder[]) =>
  firstFew([...new Set(holders.map(({ reference: { what }, item }) => nameOf(what, item)))]);
/** With their kinds, as a list can contain several: "Schedule OPENING HOURS, Key Fob 3". Users need none. */
function kindsAndNamesOf(holders: readonly Holder[]): string {
  const tell = ({ reference: { from, what }, item }: Holder) => {
    if (item.number === undefined && !nameIn(item)) return what; // a record, of which a panel has only one
    return from === 'user_codes' || !nameIn(item) ? nameOf(what, item) : `${what} ${nameIn(item)}`;
  };
  return firstFew([...new Set(holders.map(tell))]);
}

// New items

/** Where the areas stand that somebody may enter or arm: on large panels in the profiles. */
const isAdmitted = (kind: Kind) => kind === 'user_codes' || kind === 'profiles';
const isZone = (kind: Kind) => kind === 'zone_informations';

/** Who gets new areas at once: "all areas" is stored as the numbers 1 to 6, whether or not these areas exist. */
function tellAdmitted(panel: Panel, areas: readonly Item[], holders: AllHolders): string[] {
  if (!armsByAreas(panel)) return []; // in other arming modes everybody has all areas
  const isKnown = holders.couldRead(panel.isZQ580Family(panel.panel_model) ? 'profiles' : 'user_codes');
  const gains = new Map<string, string[]>();
  for (const area of areas) {
    const names = isKnown ? namesOf(holders.of(area, isAdmitted)) : 'Everybody with all areas';
    if (names) gains.set(names, [...(gains.get(names) ?? []), nameWithNumber('area_informations', area)]);
  }
  const told = [...gains].map(([names, gained]) => `${names} will have access to ${gained.join(', ')} at once.`);
  return told.length ? [...told, 'You can take it from them afterwards.'] : [];
}

/** The zones of a deleted area keep its number. */
function tellZones(area: Item, holders: AllHolders): string {
  const names = namesOf(holders.of(area, isZone));
  return names && `${nameWithNumber('area_informations', area)} gets the zones that already have its number: ${names}.`;
}

function tellInherited(concept: ConceptKey, item: Item, holders: readonly Holder[]): string {
  const names = kindsAndNamesOf(holders);
  const what = `the ${kindOf(concept)} ${wholeNumber(item.number)} that was deleted`;
  return names && `${names} had ${what}, and will get ${nameIn(item) || 'this one'}.`;
}

/** Without any areas of its own, a panel works as one area, the first. */
function isAdded(panel: Panel, concept: ConceptKey, { number }: Item): boolean {
  const known = (pristineOf(panel, concept) ?? []) as Item[];
  const taken = concept === 'area_informations' && !known.length ? [{ number: 1 }] : known;
  return !findItem(taken, 'number', number);
}

/**
 * To be called before new items are sent. Asks if somebody still refers to their numbers, as they get these items at
 * once: nobody should get rights, and nothing should open, that nobody meant. `place` names another system. Returns
 * whether it has asked: by then colleagues may have changed what was checked before.
 */
export async function askForHolders(
  panel: Panel,
  concept: ConceptKey,
  items: readonly Item[],
  place = '',
): Promise<boolean> {
  const added = items.filter((item) => isAdded(panel, concept, item));
  if (!added.length || !REFERENCES.some(({ to }) => to === concept)) return false;
  const holders = await readHolders(panel, concept);
  const isArea = concept === 'area_informations';
  const admitted = isArea ? tellAdmitted(panel, added, holders) : [];
  const zones = isArea ? added.map((area) => tellZones(area, holders)).filter(Boolean) : [];
  const isOther = (kind: Kind) => !isArea || !(isAdmitted(kind) || isZone(kind));
  const others = added.map((item) => tellInherited(concept, item, holders.of(item, isOther))).filter(Boolean);
  const words = [...admitted, ...zones, ...others].join(' ');
  const text = place ? `${place}: ${words}` : words;
  const title = admitted.length ? 'Access to New Areas' : zones.length ? 'Zones in New Areas' : 'Number Still in Use';
  if (words && !(await askOnArrival(title, text, 'Send'))) throw 'USER_CANCELLED';
  return words !== '';
}

// Deletions

/** What a user leaves behind that still works: key fobs, and a card that others have as well. */
async function leftBy(panel: Panel, user: Item): Promise<string> {
  const [holders, card] = await Promise.all([
    readHolders(panel, 'user_codes', readWithSent),
    tellKeptCard(panel, user),
  ]);
  const fobs = namesOf(holders.of(user));
  return [fobs && `The panel goes on taking ${fobs}, which belongs to this user.`, card].filter(Boolean).join(' ');
}

/** Who loses a profile or a schedule, first those who have no other. */
function tellLosers(panel: Panel, concept: 'profiles' | 'time_schedules', item: Item, holders: readonly Holder[]) {
  const others = (panel[concept] ?? []).filter(({ number }) => !sameId(number, item.number));
  const hasOther = ({ reference, item: one }: Holder) => others.some((other) => refersTo(reference, one, other));
  const tell = (which: string, some: readonly Holder[]) => (some.length ? `It is ${which} of ${namesOf(some)}.` : '');
  const kind = kindOf(concept);
  const only = holders.filter((one) => !hasOther(one));
  return `${tell(`the only ${kind}`, only)} ${tell(`one of several ${kind}s`, holders.filter(hasOther))}`.trim();
}

/** Names who loses something if the item is deleted, or what goes on working. Empty if there is nothing. */
export async function lossesOf(panel: Panel, concept: ConceptKey, item: Item): Promise<string> {
  if (!REFERENCES.some(({ to }) => to === concept)) return '';
  if (concept === 'user_codes') return leftBy(panel, item);
  const holders = await readHolders(panel, concept, readWithSent);
  if (concept === 'profiles' || concept === 'time_schedules') return tellLosers(panel, concept, item, holders.of(item));
  const isArea = concept === 'area_informations';
  const zones = isArea ? namesOf(holders.of(item, isZone)) : '';
  const users = kindsAndNamesOf(holders.of(item, (kind) => !isArea || !(isAdmitted(kind) || isZone(kind))));
  return [
    zones && `These zones will be in no area, and so never armed: ${zones}.`,
    users && `It is still used by ${users}.`,
  ]
    .filter(Boolean)
    .join(' ');
}

/** Asks whether to delete an item in spite of these `losses`, if there are any. */
export async function confirmLosses(concept: ConceptKey, item: Item, losses: string): Promise<void> {
  if (!losses) return;
  const name = nameWithNumber(concept, item);
  const withdrawn = () => alerts.push({ type: 'warning', text: `${name} was not deleted: its question was closed.` });
  if (!(await askOnArrival(`${name} Is Still in Use`, losses, 'Delete', { danger: true, withdrawn })))
    throw 'USER_CANCELLED';
}
/** To be called before an item is deleted. Asks if `lossesOf` finds anything. */
export const askForLosses = (panel: Panel, concept: ConceptKey, item: Item): Promise<void> =>
  whileDeleting(panel, concept, item, async () => confirmLosses(concept, item, await lossesOf(panel, concept, item)));
