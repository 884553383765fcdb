import { PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { findItem } from '../compare';
import { membersOf, nameOf } from '../profiles/memberships';
import type { ConceptValues, Item } from '../types';

/**
 * Favorites can't be sent. This removes from the programming everything that would run favorites that the panel lacks:
 * their own schedules, and their entries in other schedules. Returns the names of these schedules.
 */
export function dropLostFavorites(content: ConceptValues, heldFavorites: readonly Item[]): string[] {
  const { favorites, favorite_schedules: schedules = [], time_schedules = [] } = content;
  const isHeld = (number: unknown) => findItem(heldFavorites, 'number', number) !== undefined;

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
