import { type Credential, CredentialsApi } from '@/common/api/credentials';
import type { Id } from '@/common/api/odata';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { UserService } from '@/common/session/user-service';
import { findItem } from '../compare';
import { pristineOf } from '../concepts';
import { systemNames } from '../system-names';
import type { Panel } from '../panel';
import type { Item } from '../types';

// Users of several systems can have the same card.

/** Who else has the card of this user, like "user 1 on Conference Centre". Empty if nobody has. */
export async function othersWith(card: Credential, panelId: Id, { number }: Item): Promise<string> {
  const isHere = (holder: { panel_id: number }) => sameId(holder.panel_id, panelId);
  const others = card.user_codes.filter((holder) => !isHere(holder) || !sameId(holder.number, number));
  const names = others.every(isHere) ? undefined : await systemNames(UserService.customer_id);
  const placeOf = ({ panel_id }: { panel_id: number }) => names?.get(panel_id) ?? 'another system';
  return firstFew(
    others.map((holder) => `user ${holder.number} on ${isHere(holder) ? 'this system' : placeOf(holder)}`),
  );
}

/** Tells for whom the card of a user stays valid after the user was deleted. Empty if it doesn't. */
export async function tellKeptCard(panel: Panel, user: Item): Promise<string> {
  const stored = findItem(pristineOf(panel, 'user_codes') as Item[] | undefined, 'number', user.number);
  const locator = Number(stored?.credential_id);
  if (!locator) return '';
  const answer = await CredentialsApi.show_all({ locator }).catch(log.debug);
  const card = answer?.[0]?.credential;
  const others = card && (await othersWith(card, panel.panel_id!, user));
  return others ? `The card of this user stays valid for ${others}.` : '';
}
