import type { Credential } from '@/common/api/credentials';
import { copy, sameId } from '@/common/lib/model';
import { findItem } from '@/common/programming/compare';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';
import { toRaw } from 'vue';
import type { Cards } from '../credentials/cards';

/** True when the panel has the user no more. */
export async function deleteUser(panel: Panel, cards: Cards, { number }: Item): Promise<boolean> {
  const user = findItem(panel.user_codes, 'number', number)!;
  let card: Credential | undefined;
  let failed = 'error getting credentials';
  try {
    card = await cards.of(user);
    failed = 'error deleting user code.';
    await panel.deleteItem('user_codes', user, false);
  } catch (json) {
    alerts.push({ type: 'error', text: failed, json });
    return false;
  }
  alerts.push({ type: 'success', text: `User Code ${number} was deleted from the system` });
  if (card) await cards.drop(card, user);
  return true;
}

/**
 * Sends a user that is edited beside the panel's list. There it stands only as long as it takes to note what is sent:
 * what is refused, or was never sent, leaves no trace in the session.
 */
export function sendUser(panel: Panel, user: Item): Promise<void> {
  const list = toRaw(panel.user_codes!);
  const place = user.isNew ? list.length : list.findIndex(({ number }) => sameId(number, user.number));
  const held = list.splice(place, 1, copy(user));
  const sending = panel.sendProgramming('user_codes', false, false, user.number);
  list.splice(place, 1, ...held);
  return sending;
}
