/*
 * Reads a panel's user codes again and deletes single users together with the card assigned to
 * them, reporting failures under a readable name.
 */
import { namedDeletion, whileDeleting } from '@/common/programming/deleting';
import { turnOf } from '@/common/programming/multi-panel/pending-jobs';
import type { Panel } from '@/common/programming/panel';
import { askForLosses } from '@/common/programming/identity/holders';
import type { Item } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import type { Cards } from '../credentials/cards';

/** Reads the user codes from the cloud again. */
export const readUsers = (panel: Panel): Promise<void> =>
  named('error retrieving programming from the server', panel.fetch('user_codes'));

export async function deleteUser(
  panel: Panel,
  cards: Cards,
  user: Item,
  turn = turnOf(panel, 'user_codes', user),
): Promise<void> {
  // The turn is taken when the function is called, before this first wait. If this rejects,
  // nothing is deleted.
  await askForLosses(panel, 'user_codes', user);
  const readCard = () => named('error getting credentials', cards.of(user));
  const card = await whileDeleting(panel, 'user_codes', user, readCard);
  const deleting = panel.deleteItem('user_codes', user, false, turn);
  await namedDeletion(panel, 'user_codes', user, 'error deleting user code.', deleting);
  alerts.push({ type: 'success', text: `User Code ${user.number} was deleted from the system` });
  // Reached only once the deletion has succeeded, so a user who could not be deleted keeps the
  // card.
  if (card) await cards.drop(card, user);
  void cards.reading.read();
}
