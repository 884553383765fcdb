import { PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { findItem } from '../compare';
import { pristineOf } from '../concepts';
import type { Panel } from '../panel';
import { membersOf, nameOf } from '../profiles/memberships';
import { refreshConcept } from '../read';
import type { Item } from '../types';

/**
 * Backups can't restore favorites. This removes from the backup in `panel` everything that would run favorites missing
 * on the panel: their own schedules, and their entries in other schedules. Returns the names of these schedules.
 */
export async function dropLostFavorites(panel: Panel): Promise<string[]> {
  const { favorites, favorite_schedules, time_schedules } = panel;
  if (!favorite_schedules?.length && !time_schedules?.some((one) => membersOf(one, 'favorite_ids').length)) return [];
  await refreshConcept(panel, 'favorites', 'pristine');
  const storedFavorites = pristineOf(panel, 'favorites') as Item[] | undefined;
  const isHeld = (number: unknown) => findItem(storedFavorites, 'number', number) !== undefined;

  const lost = (favorite_schedules ?? []).filter(({ number }) => !isHeld(number));
  if (lost.length) panel.favorite_schedules = favorite_schedules!.filter((one) => !lost.includes(one));
  const incomplete = (time_schedules ?? []).filter((one) => !membersOf(one, 'favorite_ids').every(isHeld));
  for (const schedule of incomplete) schedule.favorite_ids = membersOf(schedule, 'favorite_ids').filter(isHeld);

  const { single_name } = PANEL_CONCEPTS.favorite_schedules;
  return [
    ...lost.map(({ number }) => nameOf(single_name!, { number, ...findItem(favorites, 'number', number) })),
    ...incomplete.map((schedule) => nameOf('Schedule', schedule)),
  ];
}
