import type { ConceptKey } from '@/common/config/panel-concepts';
import { log } from '@/common/lib/log';
import { copy, sameId } from '@/common/lib/model';
import { numberRangeToCSV } from '@/common/lib/slots';
import { findItem } from '../compare';
import { itemsOf, pristineOf } from '../concepts';
import { handlingOf } from '../handling';
import { pairsOf } from '../identity/pairs';
import { REFERENCES, refersTo } from '../identity/references';
import { hasSameSerial, isSame, nameLength } from '../identity/whereabouts';
import { nameOf } from '../item-keys';
import type { Panel } from '../panel';
import { PanelProgrammingService } from '../panel-programming-service';
import { lookUp } from '../read';
import type { Item } from '../types';
import { SLOTS } from '../user-codes/user-code';
import { isWireless } from '../wiring';
import { remove, write } from '../sending/write';

// While a panel is restored its lists are empty for minutes. A colleague at the panel sees free numbers, and uses them.

/** An item that has got another number, as the restored programming needs its own. */
interface Move {
  readonly concept: ConceptKey;
  readonly name: string;
  readonly from: Item['number'];
  readonly to: Item['number'];
}
/** What others have sent to a panel while it was restored, by name. */
export interface Newcomers {
  readonly kept: readonly string[];
  readonly moved: readonly Move[];
  readonly displaced: readonly string[];
}

export const NO_NEWCOMERS: Newcomers = { kept: [], moved: [], displaced: [] };
export const joinNewcomers = (all: readonly Newcomers[]): Newcomers => ({
  kept: all.flatMap(({ kept }) => kept),
  moved: all.flatMap(({ moved }) => moved),
  displaced: all.flatMap(({ displaced }) => displaced),
});

/** What belongs to a place, like a terminal or an output, can't have another number. */
function freeNumberFor(panel: Panel, concept: ConceptKey, item: Item): string | null {
  const isPart = REFERENCES.some((reference) => reference.from === concept && reference.isPart);
  return isPart || !isWireless(panel, concept, item) ? null : panel.getNextManUp(concept, true);
}

/** Gives an item another number. Returns undefined if it could only be deleted. */
async function move(panel: Panel, concept: ConceptKey, item: Item): Promise<Item['number']> {
  const next = freeNumberFor(panel, concept, item);
  await remove(panel, concept, item.number!);
  if (next === null) return undefined;
  const number = panel.padNumber(concept, next);
  await write(panel, { concept, sent: { ...copy(item), number }, isNew: true });
  return number;
}

/**
 * Makes room for the `restored` items of one list where others have added something. `before` is what the panel had in this
 * list when it was last read, with all that was sent since. Everything else comes from others. What can stay is added to
 * `restored`.
 */
export async function makeRoom(
  panel: Panel,
  concept: ConceptKey,
  before: readonly Item[],
  restored: Item[],
): Promise<Newcomers> {
  const held = (pristineOf(panel, concept) ?? []) as Item[];
  const longest = nameLength(panel, concept);
  const [kept, moved, displaced]: [string[], Move[], string[]] = [[], [], []];
  const { come } = pairsOf(concept, before, held, longest);
  // Their numbers are taken, too.
  const items = itemsOf(panel, concept) ?? [];
  const there = held.filter(({ number }) => !findItem(items, 'number', number));
  items.push(...there.map((item) => copy(item)));

  for (const item of come) {
    const instead = findItem(restored, 'number', item.number);
    const name = nameOf(concept, item);
    const options = pristineOf(panel, 'system_options') as Item | undefined;
    const isOwn = !handlingOf(panel, concept, item, { options }).isDeletable; // it has come by itself
    if (isOwn || (instead && isSame(item, instead, longest))) continue;
    // The panel would refuse the same sensor under its former number.
    const twin = restored.find((one) => !sameId(one.number, item.number) && hasSameSerial(one, item));
    if (!instead && !twin) {
      kept.push(name);
      restored.push(copy(item));
      continue;
    }
    const moving = twin ? remove(panel, concept, item.number!) : move(panel, concept, item);
    const number = await moving.catch(log.debug); // what could not be deleted is changed later
    if (!number) displaced.push(name);
    else {
      moved.push({ concept, name, from: item.number, to: number });
      restored.push({ ...copy(item), number });
    }
  }
  // What was to be deleted is not sent by the next try.
  for (const { number } of there.filter((item) => !come.includes(item)))
    items.splice(
      items.findIndex((item) => sameId(item.number, number)),
      1,
    );
  return { kept, moved, displaced };
}

const OF_USERS = REFERENCES.filter(({ from }) => from === 'user_codes');

/**
 * Others may already have given what was moved to new users, like a profile. They keep it under its new number, as they
 * would get whatever has the old one now. `before` are the users that the panel had at first.
 */
export async function followMoves(panel: Panel, before: readonly Item[], moves: readonly Move[]): Promise<void> {
  const isHolder = (user: Item) =>
    moves.some(({ concept, from }) =>
      OF_USERS.some((reference) => reference.to === concept && refersTo(reference, user, { number: from })),
    );
  const next = (list: ConceptKey, number: unknown) =>
    moves.find(({ concept, from }) => concept === list && sameId(from, number))?.to ?? number;
  async function follow({ code: _code, user_pin: _pin, ...user }: Item): Promise<void> {
    for (const slot of SLOTS) if (slot in user) user[slot] = next('profiles', user[slot]);
    if (typeof user.areas === 'string')
      user.areas = numberRangeToCSV(user.areas)
        .map((area) => Number(next('area_informations', area)))
        .join(',');
    const options = { panel_id: panel.panel_id, returnResults: false };
    await PanelProgrammingService.update('user_codes', { user_code: user }, user.number!, options);
  }
  if (!moves.some(({ concept }) => OF_USERS.some(({ to }) => to === concept))) return;
  const now = await lookUp(panel, 'user_codes');
  await Promise.all(pairsOf('user_codes', before, now).come.filter(isHolder).map(follow));
}
