import { sameId } from '@/common/lib/model';
import { findItem } from '../compare';
import { newsOf } from '../identity/news';
import { sightWith, wasTold } from '../identity/sight';
import type { Panel } from '../panel';
import { readAgain } from '../read';
import type { Item } from '../types';
import { SLOTS } from './user-code';

/**
 * To be called for an edited user when they are about to be sent. Removes the profiles that were deleted: no form shows
 * them, and a later profile with the same number would go to this user. Who has just been given one was told that before.
 */
export async function dropDeletedProfiles(panel: Panel, user: Item): Promise<void> {
  if (!panel.profiles?.length) return; // not read, or not known yet
  const before = findItem(panel.pristine.user_codes, 'number', user.number) ?? {};
  const isHeld = (number: unknown) => SLOTS.some((slot) => sameId(before[slot], number));
  const { profiles } = sightWith(user) ?? {};
  function isNews(number: unknown): boolean {
    const seen = findItem(profiles, 'number', number);
    return !isHeld(number) && seen !== undefined && !wasTold(user, newsOf(panel, 'profiles', seen, profiles)?.text);
  }
  const isDeleted = (number: unknown) =>
    Number(number) > 0 && !findItem(panel.profiles, 'number', number) && !isNews(number);
  const held = () => SLOTS.map((slot) => user[slot]);
  if (!held().some(isDeleted)) return;
  await readAgain(panel, 'profiles'); // a colleague may have added it meanwhile
  if (!held().some(isDeleted)) return;
  const kept = held().filter((number) => number && !isDeleted(number));
  for (const [place, slot] of SLOTS.entries()) user[slot] = kept[place] ?? '';
}
