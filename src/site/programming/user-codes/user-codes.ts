import { copy, sameId } from '@/common/lib/model';
import { findItem } from '@/common/programming/compare';
import type { Panel } from '@/common/programming/panel';
import { askForLosses } from '@/common/programming/identity/holders';
import { noteAbsent, shareSight, sightWith } from '@/common/programming/identity/sight';
import type { Item } from '@/common/programming/types';
import { dropDeletedProfiles } from '@/common/programming/user-codes/chosen-profiles';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { toRaw } from 'vue';
import type { Cards } from '../credentials/cards';

/** Reads the user codes from the cloud again. */
export const readUsers = (panel: Panel): Promise<void> =>
  named('error retrieving programming from the server', panel.fetch('user_codes'));

export async function deleteUser(panel: Panel, cards: Cards, user: Item): Promise<void> {
  await askForLosses(panel, 'user_codes', user);
  const card = await named('error getting credentials', cards.of(user));
  await named('error deleting user code.', panel.deleteItem('user_codes', user, false));
  alerts.push({ type: 'success', text: `User Code ${user.number} was deleted from the system` });
  if (card) await cards.drop(card, user);
  void cards.reading.read();
}

/** The users as they were when the form of this one was opened. */
const seenWith = (panel: Panel, user: Item) => (sightWith(user) ?? panel.pristine).user_codes;

/**
 * Sends a user who is edited outside of the panel's list. The user is in this list only for the moment in which the
 * send notes what to do. So a user who was refused or never sent leaves no trace in the session.
 */
export async function sendUser(panel: Panel, user: Item): Promise<void> {
  await dropDeletedProfiles(panel, user);
  const list = toRaw(panel.user_codes!);
  const held = user.isNew ? -1 : list.findIndex(({ number }) => sameId(number, user.number));
  const place = held < 0 ? list.length : held;
  const sent = copy(user);
  shareSight(user, sent);
  const replaced = list.splice(place, 1, sent);
  const known = user.isNew ? undefined : findItem(seenWith(panel, user), 'number', user.number);
  const sending = panel.sendProgramming('user_codes', false, false, user.number);
  list.splice(place, 1, ...replaced);
  try {
    await sending;
    user.isNew = false; // the list has them now, and would name them as the holder of this number
  } catch (failure) {
    // A user whom a colleague has deleted meanwhile can only be added again, and needs a code for that.
    if (known && !findItem(panel.pristine.user_codes, 'number', user.number)) {
      user.isNew = true;
      noteAbsent(user, known);
    }
    throw failure;
  }
}

/** A new user with a free number. The panel here does not keep it, as the editor has its own copy. */
export async function beginNew(panel: Panel): Promise<Item> {
  const made = await panel.newItem('user_codes', false, false);
  await panel.deleteItem('user_codes', made, false);
  return made;
}
