/*
 * Describes the three kinds of schedule in one table and holds the helpers that work from it.
 * `KINDS` ties each kind to its list on the panel, its model, its job and, for favorites and
 * outputs, the list of things it belongs to. The naming, the search for things without a schedule
 * and the deletion all look up their kind there, so they need no branches of their own for most
 * differences.
 */
import { pad } from '@/common/lib/numbers';
import { findItem } from '@/common/programming/compare';
import { namedDeletion } from '@/common/programming/deleting';
import { turnOf } from '@/common/programming/multi-panel/pending-jobs';
import type { Panel } from '@/common/programming/panel';
import {
  znArmingScheduleModel,
  znFavoriteScheduleModel,
  znOutputScheduleModel,
} from '@/common/programming/schedules/models';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { mdiLightbulbOutline, mdiShieldOutline, mdiStarOutline } from '@quasar/extras/mdi-v7';

/**
 * A small panel has one schedule for arming, and one for each favorite and output. These have the same number as
 * theirs.
 */
export const KINDS = {
  arming: {
    concept: 'schedules',
    of: undefined,
    what: undefined,
    jobs: 'ARM_SCHEDULE',
    model: znArmingScheduleModel,
    title: 'Arming Schedule',
    icon: mdiShieldOutline,
    times: ['Open', 'Close'],
  },
  favorite: {
    concept: 'favorite_schedules',
    of: 'favorites',
    what: 'Favorite',
    jobs: 'FAV_SCHEDULE',
    model: znFavoriteScheduleModel,
    title: 'Favorite Schedule',
    icon: mdiStarOutline,
    times: ['Activate'],
  },
  output: {
    concept: 'output_schedules',
    of: 'output_informations',
    what: 'Output',
    jobs: 'OUT_SCHEDULE',
    model: znOutputScheduleModel,
    title: 'Output Schedule',
    icon: mdiLightbulbOutline,
    times: ['On', 'Off'],
  },
} as const;
/**
 * Follows the keys of `KINDS`. The names of the states contain these keys too, so renaming one
 * here means renaming its states.
 */
export type Kind = keyof typeof KINDS;

export const mayEditSchedules = (): boolean => UserService.canEditProgramming() && UserService.canEditZNSchedules();

/** With three digits, as on the screen and in addresses: "004". */
export const threeDigits = (number: unknown): string => pad(Number(number), 3);

/** A favorite or output that was deleted is named by its number. */
export function nameFor(panel: Panel, kind: Kind, number: unknown): string {
  const { of, title } = KINDS[kind];
  if (!of) return title;
  const name = findItem(panel[of], 'number', number)?.name as string | undefined;
  // A name of only spaces is trimmed to nothing and falls back as well, for example to "output
  // 012".
  return name?.trim() || `${kind} ${threeDigits(number)}`;
}

/** The favorites or outputs that can get a schedule. */
export function unscheduled(panel: Panel, kind: Kind): Item[] {
  const { of, concept } = KINDS[kind];
  // A schedule that is still new does not count, so its favorite or output stays among the
  // choices.
  const schedules = panel[concept]?.filter(({ isNew }) => !isNew);
  // While the list of schedules is undefined nobody can tell what is taken, so nothing is offered.
  // An empty list is different: then everything is free.
  if (!of || !schedules) return [];
  const isOffered = ({ number }: Item) => kind !== 'output' || panel.isValidNumber(concept, number!);
  // With favorites 1, 2 and 3 and a stored schedule 2, this gives 1 and 3.
  return (panel[of] ?? []).filter((one) => isOffered(one) && !findItem(schedules, 'number', one.number));
}

export async function deleteSchedule(
  panel: Panel,
  kind: Kind,
  schedule: Item,
  what: 'data' | 'the schedule',
  turn = turnOf(panel, KINDS[kind].concept, schedule),
): Promise<void> {
  const { concept } = KINDS[kind];
  const text = `Error occurred when attempting to delete ${what} from the system.`;
  // The deletion is started here and its promise handed over. If the awaited call throws, the
  // success message below is not reached.
  await namedDeletion(panel, concept, schedule, text, panel.deleteItem(concept, schedule, false, turn));
  alerts.push({ type: 'success', text: 'Schedule deleted successfully.' });
}
