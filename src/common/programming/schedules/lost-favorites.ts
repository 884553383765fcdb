import { PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { findItem } from '../compare';
import { pristineOf } from '../concepts';
import type { Panel } from '../panel';
import { membersOf, nameOf } from '../profiles/memberships';
import { refreshConcept } from '../read';
import type { Item } from '../types';

/**
 * A backup brings no favorites to its panel. Takes out of the one in `panel` what would run those that the panel lacks:
 * their own schedules, and their part in others. Answers what these schedules are called.
 */
export async function dropLostFavorites(panel: Panel): Promise<string[]> {
  const { favorites, favorite_schedules, time_schedules } = panel;
  if (!favorite_schedules?.length && !time_schedules?.some((one) => membersOf(one, 'favorite_ids').length)) return [];
  await refreshConcept(panel, 'favorites', 'pristine');
  const held = pristineOf(panel, 'favorites') as Item[] | undefined;
  const isHeld = (number: unknown) => findItem(held, 'number', number) !== undefined;

  const lost = (favorite_schedules ?? []).filter(({ number }) => !isHeld(number));
  if (lost.length) panel.favorite_schedules = favorite_schedules!.filter((one) => !lost.includes(one));
  const lame = (time_schedules ?? []).filter((one) => !membersOf(one, 'favorite_ids').every(isHeld));
  for (const schedule of lame) schedule.favorite_ids = membersOf(schedule, 'favorite_ids').filter(isHeld);

  const { single_name } = PANEL_CONCEPTS.favorite_schedules;
  return [
    ...lost.map(({ number }) => nameOf(single_name!, { number, ...findItem(favorites, 'number', number) })),
    ...lame.map((schedule) => nameOf('Schedule', schedule)),
  ];
}
