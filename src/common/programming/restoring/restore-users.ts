import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { findItem, isSameContent } from '../compare';
import { pristineOf } from '../concepts';
import { combineFailures } from '../errors';
import { handlingOf } from '../handling';
import type { Panel } from '../panel';
import { panelServices } from '../panel-services';
import { PanelProgrammingService } from '../panel-programming-service';
import { pairsOf, stayingIn } from '../identity/pairs';
import { nameOf } from '../item-keys';
import { type Newcomers, NO_NEWCOMERS } from './newcomers';
import type { Destination } from './restore';
import { awaitUsers } from './returning-users';
import type { Item } from '../types';
import { type Entity, write, writeAll } from '../sending/write';

/** What the user has to know about the users after their panel was programmed. */
export interface UsersLeft {
  /** The names of users whose codes nobody has. */
  readonly withoutCodes: readonly string[];
  /** The names of users who were on the new panel, and still are. */
  readonly strangers: readonly string[];
  /** The users were not touched, as the backup has no codes. */
  readonly areUnchanged: boolean;
  /** The names of users whom others have deleted meanwhile. The backup has them, so they are back. */
  readonly back: readonly string[];
  readonly newcomers: Newcomers;
}
const NOTHING: UsersLeft = {
  withoutCodes: [],
  strangers: [],
  areUnchanged: false,
  back: [],
  newcomers: NO_NEWCOMERS,
};

const namesOf = (users: readonly Item[]) => users.map((user) => nameOf('user_codes', user));

function tellUnderWay(panelId: Id): void {
  const title = panelServices.systemOf(panelId)?.name ?? undefined;
  alerts.push({ type: 'success', title, text: 'any user codes stored are being sent to the system' });
}

/** Whether the cloud still has these users of a panel's predecessor, with their codes. */
export async function hasKeptUsers(panel_id: Id, known: readonly Item[] = []): Promise<boolean> {
  if (!known.length || known.some(({ stored }) => stored !== true)) return false;
  const reading = PanelProgrammingService.get('user_codes', { panel_id });
  // If it is not known, the cloud sends its list. That of the panel itself does no harm.
  const { user_codes } = await reading.catch(() => ({ user_codes: known }));
  return stayingIn('user_codes', known, user_codes as Item[]).size === known.length;
}

/** Makes the cloud send the users that it still has from the panel's predecessor. */
export async function restoreKeptCodes(panel_id: Id, bypass = false): Promise<void> {
  await named('error restoring user codes', PanelProgrammingService.restore('user_codes', { panel_id, bypass }));
  tellUnderWay(panel_id);
}

/** Does this at the end of the first connection, if the cloud has their codes. */
export async function restoreStoredUsers(panel_id: Id): Promise<void> {
  const { user_codes } = await PanelProgrammingService.get('user_codes', { panel_id, pageSize: 1 });
  if ((user_codes as Item[])[0]?.stored === true) await restoreKeptCodes(panel_id, true);
}

/**
 * Makes the cloud send the users that it has `stored` with a backup, in place of those that the panel has. Who was added
 * after `before` was read stays, if the number is free.
 */
async function sendStored(
  { panel_id }: Panel,
  stored: readonly Item[],
  held: readonly Item[],
  before: readonly Item[] = held,
  send: () => Promise<void>,
): Promise<UsersLeft> {
  const { come, gone } = pairsOf('user_codes', before, held);
  const isMeant = (user: Item) => findItem(stored, 'number', user.number) !== undefined;
  const kept = come.filter((user) => !isMeant(user));
  const options = { panel_id, returnResults: false };
  // Others may have their codes or numbers.
  const remove = ({ number }: Item) => PanelProgrammingService.delete('user_codes', number!, options);
  await Promise.all(held.filter((user) => !kept.includes(user)).map((user) => remove(user).catch(log.debug)));
  await named('error restoring user codes', send());
  tellUnderWay(panel_id!);
  void awaitUsers(panel_id!, stored);
  const { both } = pairsOf('user_codes', [...come, ...gone], stored);
  return {
    ...NOTHING,
    back: namesOf(gone.filter((user) => both.has(user))),
    newcomers: { kept: namesOf(kept), moved: [], displaced: namesOf(come.filter((u) => isMeant(u) && !both.has(u))) },
  };
}

/**
 * Brings the users of `panel` back. Their codes are known to the cloud only, so it must send them. Edits of users follow
 * after that. `before` are the users that the panel had at first.
 */
export async function restoreUsers(
  panel: Panel,
  destination: Destination,
  before?: readonly Item[],
): Promise<UsersLeft> {
  const { isNewPanel, hasKeptCodes, sendStoredUsers } = destination;
  const { panel_id } = panel;
  const known = pristineOf(panel, 'user_codes') as Item[] | undefined;
  if (!known || !panel.user_codes) return NOTHING;
  if (!isNewPanel && !sendStoredUsers) return { ...NOTHING, areUnchanged: true };
  if (hasKeptCodes) await restoreKeptCodes(panel_id!);
  const reading = PanelProgrammingService.refresh('user_codes', { panel_id }) as Promise<{ user_codes: Item[] }>;
  const held = (await reading).user_codes;
  const users = copy(panel.user_codes);
  const stored = new Map(known.map((user) => [Number(user.number), user]));
  const unedited = (user: Item) => stored.get(Number(user.number)) ?? user;
  const staying = stayingIn('user_codes', users.map(unedited), held);
  const isBack = (user: Item) => staying.has(unedited(user));
  // If somebody has read the new panel meanwhile, the cloud has lost the old users.
  if (sendStoredUsers && !(hasKeptCodes && staying.size))
    return sendStored(panel, known, held, before, sendStoredUsers);

  const isEdited = (user: Item) => unedited(user) === user || !isSameContent(user, unedited(user));
  const isAddable = (user: Item) => handlingOf(panel, 'user_codes', user).addedBy === 'us';
  const sent = users.filter((user) => isEdited(user) && (isBack(user) || isAddable(user)));
  const isIn = (list: readonly Item[], { number }: Item) => findItem(list, 'number', number) !== undefined;
  const entities = sent.map((user): Entity => ({ concept: 'user_codes', sent: user, isNew: !isIn(held, user) }));
  const failures = await writeAll([{ concept: 'user_codes', entities }], [], (entity) => write(panel, entity));
  if (failures.length) throw combineFailures(failures);
  const expected = stayingIn('user_codes', held, known);
  return {
    ...NOTHING,
    withoutCodes: namesOf(users.filter((user) => !isBack(user) && !isIn(sent, user))),
    strangers: namesOf(held.filter((user) => !expected.has(user) && !isIn(sent, user))),
  };
}
