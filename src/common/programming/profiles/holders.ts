import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { numberRangeToCSV } from '@/common/lib/slots';
import { Popups } from '@/common/ui/popups';
import { armsByAreas } from '../arming';
import { findItem } from '../compare';
import { pristineOf } from '../concepts';
import { nameOf as nameWithNumber } from '../item-keys';
import type { Panel } from '../panel';
import { PanelProgrammingService } from '../panel-programming-service';
import type { Item } from '../types';
import { SLOTS } from '../user-codes/user-code';
import { tellKeptCard } from './card-holders';
import { membersOf, nameOf, wholeNumber } from './memberships';

/** The lists whose items keep the number of a profile, a schedule, a user or an area after it was deleted. */
const HOLDERS = {
  profiles: { list: 'user_codes', what: 'User', numbers: (user: Item) => SLOTS.map((slot) => user[slot]) },
  time_schedules: {
    list: 'profiles',
    what: 'Profile',
    numbers: (profile: Item) => membersOf(profile, 'accessible_schedules'),
  },
  user_codes: { list: 'keyfobs', what: 'Key Fob', numbers: (fob: Item) => [fob.user_num] },
  area_informations: {
    list: 'zone_informations',
    what: 'Zone',
    numbers: (zone: Item) => numberRangeToCSV(String(zone.area_list as string)),
  },
} as const;

type Held = keyof typeof HOLDERS;
const kindOf = (concept: Held) => PANEL_CONCEPTS[concept].single_name!.toLowerCase();
const namesOf = (what: string, holders: readonly Item[]) => firstFew(holders.map((one) => nameOf(what, one)));

/** Undefined if it can't be read. Who may not read that list can still add or delete a profile. */
async function read({ panel_id }: Panel, list: ConceptKey): Promise<readonly Item[] | undefined> {
  const answer = await PanelProgrammingService.get(list, { panel_id }).catch(log.debug);
  return answer?.[list] as readonly Item[] | undefined;
}

/** The users with this profile, the profiles with this schedule, the key fobs of this user, or the zones in this area. */
async function holdersOf(panel: Panel, concept: Held, { number }: Item): Promise<Item[]> {
  const { list, numbers } = HOLDERS[concept];
  const all = (await read(panel, list)) ?? [];
  return all.filter((one) => numbers(one).some((held) => sameId(held, number)));
}

/**
 * To be called before a new profile, schedule or user is sent. Asks if its number still stands in users or profiles, as these
 * get it at once: nobody should get rights that nobody gave.
 */
export async function askForHolders(panel: Panel, concept: Held, item: Item): Promise<void> {
  const holders = item.isNew ? await holdersOf(panel, concept, item) : [];
  if (!holders.length) return;
  const names = namesOf(HOLDERS[concept].what, holders);
  const words = `${names} had the ${kindOf(concept)} ${wholeNumber(item.number)} that was deleted, and will get this one.`;
  if (!(await Popups.confirm('Number Still in Use', words, 'Send'))) throw 'USER_CANCELLED';
}

/** What a user leaves behind that still works: key fobs, and a card that others have as well. */
async function leftBy(panel: Panel, user: Item): Promise<string> {
  const [fobs, card] = await Promise.all([holdersOf(panel, 'user_codes', user), tellKeptCard(panel, user)]);
  const names = namesOf(HOLDERS.user_codes.what, fobs);
  return [names && `The panel goes on taking ${names}, which belongs to this user.`, card].filter(Boolean).join(' ');
}

/**
 * Names who loses a profile or schedule if it is deleted, first those who have no other, the zones of an area, or what a
 * user leaves behind. Empty if there is nothing.
 */
export async function lossesOf(panel: Panel, concept: Held, item: Item): Promise<string> {
  if (concept === 'user_codes') return leftBy(panel, item);
  const { what, numbers } = HOLDERS[concept];
  const holders = await holdersOf(panel, concept, item);
  if (concept === 'area_informations')
    return holders.length ? `These zones will be in no area, and so never armed: ${namesOf(what, holders)}.` : '';
  const others = (panel[concept] ?? []).filter(({ number }) => !sameId(number, item.number));
  const hasOther = (one: Item) => numbers(one).some((held) => findItem(others, 'number', held));
  const tell = (which: string, some: readonly Item[]) =>
    some.length ? `It is ${which} of ${namesOf(what, some)}.` : '';
  const kind = kindOf(concept);
  const only = holders.filter((one) => !hasOther(one));
  return `${tell(`the only ${kind}`, only)} ${tell(`one of several ${kind}s`, holders.filter(hasOther))}`.trim();
}

/** Where the areas stand that somebody may enter or arm: on large panels in the profiles. */
const ADMITTED = {
  small: { list: 'user_codes', what: 'User', areas: (user: Item) => numberRangeToCSV(String(user.areas as string)) },
  large: {
    list: 'profiles',
    what: 'Profile',
    areas: (profile: Item) => [...membersOf(profile, 'accessible_areas'), ...membersOf(profile, 'armable_areas')],
  },
} as const;

/** The areas that the panel does not have yet. Without any of its own it works as one area, the first. */
function newAreas(panel: Panel, areas: readonly Item[]): Item[] {
  const known = (pristineOf(panel, 'area_informations') ?? []) as Item[];
  return areas.filter(({ number }) => !findItem(known.length ? known : [{ number: 1 }], 'number', number));
}

/** Tells which zones already have the number of a new area, as those of a deleted one keep it. */
function tellZones(zones: readonly Item[], area: Item): string {
  const { what, numbers } = HOLDERS.area_informations;
  const names = namesOf(
    what,
    zones.filter((zone) => numbers(zone).includes(Number(area.number))),
  );
  return names && `${nameWithNumber('area_informations', area)} gets the zones that already have its number: ${names}.`;
}

/**
 * To be called before areas are sent. Names who gets the new ones at once: "all areas" is stored as the numbers 1 to 6,
 * whether or not these areas exist. And the zones that will be in them.
 */
export async function askForAdmitted(panel: Panel, areas: readonly Item[]): Promise<void> {
  const added = newAreas(panel, areas);
  if (!added.length || !armsByAreas(panel)) return; // in other arming modes everybody has all areas
  const { list, what, areas: areasOf } = ADMITTED[panel.isZQ580Family(panel.panel_model) ? 'large' : 'small'];
  const [all, zones = []] = await Promise.all([read(panel, list), read(panel, 'zone_informations')]);
  const gains = new Map<string, string[]>();
  for (const area of added) {
    const getting = all?.filter((one) => areasOf(one).includes(Number(area.number)));
    const names = getting ? namesOf(what, getting) : 'Everybody with all areas';
    if (names) gains.set(names, [...(gains.get(names) ?? []), nameWithNumber('area_informations', area)]);
  }
  const admitted = [...gains].map(([names, gained]) => `${names} will have access to ${gained.join(', ')} at once.`);
  const words = [
    ...admitted,
    admitted.length ? 'You can take it from them afterwards.' : '',
    ...added.map((area) => tellZones(zones, area)),
  ].filter(Boolean);
  if (!words.length) return;
  const title = admitted.length ? 'Access to New Areas' : 'Zones in New Areas';
  if (!(await Popups.confirm(title, words.join(' '), 'Send'))) throw 'USER_CANCELLED';
}

/** To be called before a profile, schedule, user or area is deleted. Asks if `lossesOf` finds anything. */
export async function askForLosses(panel: Panel, concept: Held, item: Item): Promise<void> {
  const losses = await lossesOf(panel, concept, item);
  const title = `${PANEL_CONCEPTS[concept].single_name} Still in Use`;
  if (losses && !(await Popups.confirm(title, losses, 'Delete', { danger: true }))) throw 'USER_CANCELLED';
}
