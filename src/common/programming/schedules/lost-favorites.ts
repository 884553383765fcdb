import { PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { findItem } from '../compare';
import { isSame } from '../identity/whereabouts';
import { membersOf, nameOf } from '../profiles/memberships';
import type { ConceptValues, Item } from '../types';

/**
 * Favorites can't be sent. This removes from the programming everything that would run favorites that the panel lacks:
 * their own schedules, and their entries in other schedules. Returns the names of these schedules.
 */
export function dropLostFavorites(content: ConceptValues, heldFavorites: readonly Item[]): string[] {
  const { favorites, favorite_schedules: schedules = [], time_schedules = [] } = content;
  /** The panel may have another favorite by now with that number. */
  function isHeld(number: unknown): boolean {
    const [held, meant] = [heldFavorites, favorites].map((list) => findItem(list, 'number', number));
    return held !== undefined && (!meant || isSame(meant, held));
  }

  const lost = schedules.filter(({ number }) => !isHeld(number));
  if (lost.length) content.favorite_schedules = schedules.filter((one) => !lost.includes(one));
  const incomplete = time_schedules.filter((one) => !membersOf(one, 'favorite_ids').every(isHeld));
  for (const schedule of incomplete) schedule.favorite_ids = membersOf(schedule, 'favorite_ids').filter(isHeld);

  const { single_name } = PANEL_CONCEPTS.favorite_schedules;
  return [
    ...lost.map(({ number }) => nameOf(single_name!, { number, ...findItem(favorites, 'number', number) })),
    ...incomplete.map((schedule) => nameOf('Schedule', schedule)),
  ];
}
