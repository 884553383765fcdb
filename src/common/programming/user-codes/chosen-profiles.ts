import { sameId } from '@/common/lib/model';
import { isRenamedByOthers, tellClash } from '../clashes';
import { findItem } from '../compare';
import { pristineOf } from '../concepts';
import { nameOf } from '../item-keys';
import type { Panel } from '../panel';
import { readAgain } from '../read';
import type { Item } from '../types';
import { SLOTS } from './user-code';

const listOf = (panel: Panel, concept: 'profiles' | 'user_codes') => pristineOf(panel, concept) as Item[] | undefined;

/**
 * Reads the profiles that these users get, and says which of them a colleague has deleted or replaced meanwhile: users
 * hold profiles by number, and would get rights that nobody has chosen.
 */
export async function otherProfiles(panel: Panel, users: readonly Item[]): Promise<string[]> {
  const held = (user: Item) => findItem(listOf(panel, 'user_codes'), 'number', user.number) ?? {};
  const given = (user: Item) =>
    SLOTS.map((slot) => user[slot]).filter(
      (number) => number && !SLOTS.some((slot) => sameId(held(user)[slot], number)),
    );
  const chosen = new Set(users.flatMap(given));
  const before = listOf(panel, 'profiles');
  if (!chosen.size || !before?.length) return [];
  await readAgain(panel, 'profiles');
  return [...chosen].flatMap((number) => {
    const [was, is] = [before, listOf(panel, 'profiles')].map((profiles) => findItem(profiles, 'number', number));
    if (!was) return [];
    if (!is) return `${nameOf('profiles', was)} was deleted`;
    return isRenamedByOthers(panel, 'profiles', was, is) ? tellClash(panel, 'profiles', { before: was, now: is }) : [];
  });
}

/**
 * To be called before a user is sent. Removes the profiles that were deleted: no form shows them, and a later profile
 * with the same number would go to this user.
 */
export async function dropDeletedProfiles(panel: Panel, user: Item): Promise<void> {
  if (!panel.profiles?.length) return; // not read, or not known yet
  const isDeleted = (number: unknown) => Number(number) > 0 && !findItem(panel.profiles, 'number', number);
  const held = () => SLOTS.map((slot) => user[slot]);
  if (!held().some(isDeleted)) return;
  await readAgain(panel, 'profiles'); // a colleague may have added it meanwhile
  if (!held().some(isDeleted)) return;
  const kept = held().filter((number) => number && !isDeleted(number));
  for (const [place, slot] of SLOTS.entries()) user[slot] = kept[place] ?? '';
}
