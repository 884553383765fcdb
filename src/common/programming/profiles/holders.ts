import { PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { Popups } from '@/common/ui/popups';
import type { Panel } from '../panel';
import { PanelProgrammingService } from '../panel-programming-service';
import type { Item } from '../types';
import { SLOTS } from '../user-codes/user-code';
import { membersOf, nameOf, wholeNumber } from './memberships';

/** The lists whose items keep the number of a profile or a schedule after it was deleted. */
const HOLDERS = {
  profiles: { list: 'user_codes', what: 'User', numbers: (user: Item) => SLOTS.map((slot) => user[slot]) },
  time_schedules: {
    list: 'profiles',
    what: 'Profile',
    numbers: (profile: Item) => membersOf(profile, 'accessible_schedules'),
  },
} as const;

/**
 * To be called before a new profile or schedule is sent. Asks if its number still stands in users or profiles, as these
 * get it at once: nobody should get rights that nobody gave.
 */
export async function askForHolders(panel: Panel, concept: keyof typeof HOLDERS, item: Item): Promise<void> {
  if (!item.isNew) return;
  const { list, what, numbers } = HOLDERS[concept];
  const { panel_id } = panel;
  // Who may not read that list can still add a profile.
  const answer = await PanelProgrammingService.get(list, { panel_id }).catch(log.debug);
  const all = (answer?.[list] ?? []) as readonly Item[];
  const holders = all.filter((one) => numbers(one).some((number) => sameId(number, item.number)));
  if (!holders.length) return;
  const kind = PANEL_CONCEPTS[concept].single_name!.toLowerCase();
  const names = firstFew(holders.map((one) => nameOf(what, one)));
  const words = `${names} had the ${kind} ${wholeNumber(item.number)} that was deleted, and will get this one.`;
  if (!(await Popups.confirm('Number Still in Use', words, 'Send'))) throw 'USER_CANCELLED';
}
