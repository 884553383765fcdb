import { HttpFailure } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import { copy, sameId } from '@/common/lib/model';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { findItem, isSameContent, isStars } from '../compare';
import { itemsOf, pristineOf } from '../concepts';
import { combineFailures } from '../errors';
import type { Panel } from '../panel';
import { panelServices } from '../panel-services';
import { PanelProgrammingService } from '../panel-programming-service';
import { pairsOf, stayingIn } from '../identity/pairs';
import { isOwn, isUnnamed, nameLength } from '../identity/whereabouts';
import { nameIn, nameOf } from '../item-keys';
import { type Newcomers, NO_NEWCOMERS } from './newcomers';
import type { Destination } from './restore';
import { askPanel } from '../read';
import { awaitUsers } from './returning-users';
import type { Item } from '../types';
import { byNumber, numbered } from '../sending/merge';
import { type Entity, write, writeAll } from '../sending/write';

/** What the user has to know about the users after their panel was programmed. */
export interface UsersLeft {
  /** The names of users whose codes nobody has, or whose numbers belong to others. They are not on the panel. */
  readonly withoutCodes: readonly string[];
  /** The names of key fobs whose users have no number on the panel, or another one: they count as somebody else's. */
  readonly lostFobs: readonly string[];
  /** The names of others who are on the new panel. */
  readonly strangers: readonly string[];
  /** The users were not touched, as the backup has no codes. */
  readonly areUnchanged: boolean;
  /** The names of users whom others have deleted meanwhile. The backup has them, so they are back. */
  readonly back: readonly string[];
  readonly newcomers: Newcomers;
}
const NOTHING: UsersLeft = {
  withoutCodes: [],
  lostFobs: [],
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

/** Whether the cloud still has users of a panel's predecessor, with their codes. */
export async function hasKeptUsers(panel_id: Id, known: readonly Item[] = []): Promise<boolean> {
  if (!known.some(({ stored }) => stored === true)) return false;
  const reading = PanelProgrammingService.get('user_codes', { panel_id });
  // If it is not known, the cloud sends its list. That of the panel itself does no harm.
  const { user_codes } = await reading.catch(() => ({ user_codes: known }));
  return stayingIn('user_codes', known, user_codes as Item[]).size > 0;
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

/** The cloud has no code for this new user, or somebody else has got the code or the number. */
function isNoPlace(failure: unknown): boolean {
  const { errors = {} } = (failure instanceof HttpFailure ? failure.data : {}) as { errors?: Item };
  return 'code' in errors || 'number' in errors;
}

/**
 * Gives a new panel its people. `prepared` are those whom the cloud had for it, and `held` those who are on it, with their
 * own codes if they are `back`. Only the cloud has the others' codes. It knows them by number and name, and refuses people
 * without a code: so they come as they were prepared, and then get what was edited. Nobody gets the number of somebody
 * else, whose code would then be theirs.
 */
async function bringUsers(panel: Panel, prepared: readonly Item[], held: readonly Item[], areBack: boolean) {
  const concept = 'user_codes';
  const users = copy(panel.user_codes!);
  const [before, holders] = [numbered(prepared), numbered(held)];
  const asPrepared = (user: Item) => (!user.isNew && before.get(Number(user.number))) || user;
  const longest = nameLength(panel, concept);
  const first = pairsOf(concept, users.map(asPrepared), held, longest);
  // An earlier try may have given them their new names.
  const { both: edited } = pairsOf(concept, users, first.come, longest);
  const find = (user: Item) => first.both.get(asPrepared(user)) ?? edited.get(user);
  /** Each new panel has a USER 1, who is nobody's. */
  const isOurs = (there: Item) => areBack || !isUnnamed(there) || isOwn(panel, concept, there);
  const there = new Map(users.map((user) => [user, find(user)] as const).filter(([, one]) => one && isOurs(one)));
  const taken = new Set([...holders.keys(), ...numbered(users).keys()]);
  const nextFree = () => panel.placeholderToNumberRange(concept).find((number) => !taken.has(number));
  const left: Item[] = [];

  function entityOf(user: Item): Entity | undefined {
    const now = there.get(user);
    if (now) {
      const sent = { ...user, number: now.number };
      return isSameContent(sent, now) ? undefined : { concept, sent, isNew: false };
    }
    const number = !holders.has(Number(user.number)) ? user.number : !isStars(user.code) && nextFree();
    if (!number) return void left.push(user);
    taken.add(Number(number));
    return { concept, sent: { ...user, number: panel.padNumber(concept, number) }, isNew: true };
  }
  async function bring(entity: Entity): Promise<void> {
    const { sent, isNew } = entity;
    const known = isNew && isStars(sent.code) ? asPrepared(sent) : sent;
    try {
      await write(panel, { ...entity, sent: known });
    } catch (failure) {
      if (!isNew || !isNoPlace(failure)) throw failure;
      return void left.push(sent);
    }
    if (!isSameContent(known, sent)) await write(panel, { ...entity, isNew: false });
  }
  const entities = users.map(entityOf).filter((entity) => entity !== undefined);
  const failures = await writeAll([{ concept, entities }], [], bring);
  if (failures.length) throw combineFailures(failures);
  const ours = new Set(there.values());
  const added = entities.filter(({ sent, isNew }) => isNew && !left.includes(sent)).map(({ sent }) => sent);
  const lost = users.filter((user) => !findItem(there.has(user) ? [there.get(user)!] : added, 'number', user.number));
  return {
    ...NOTHING,
    withoutCodes: namesOf(left.toSorted(byNumber)),
    lostFobs: (itemsOf(panel, 'keyfobs') ?? []).flatMap((fob) => {
      const owner = lost.find(({ number }) => sameId(number, fob.user_num));
      return owner ? [`${nameOf('keyfobs', fob)} (${nameIn(owner)})`] : [];
    }),
    strangers: namesOf(held.filter((user) => !ours.has(user))),
  };
}

/**
 * Brings the users of `panel` back. Their codes are known to the cloud only, which has already sent those that it has kept.
 * Edits of users follow after that. `before` are the users that the panel had at first.
 */
export async function restoreUsers(
  panel: Panel,
  destination: Destination,
  before?: readonly Item[],
): Promise<UsersLeft> {
  const { isNewPanel, isAgain, hasKeptCodes, sendStoredUsers } = destination;
  const known = pristineOf(panel, 'user_codes') as Item[] | undefined;
  if (!known || !panel.user_codes) return NOTHING;
  if (!isNewPanel && !sendStoredUsers) return { ...NOTHING, areUnchanged: true };
  const held = await askPanel(panel, 'user_codes');
  // If somebody has read the new panel before they were sent, the cloud has lost the old users.
  const isBack = hasKeptCodes && stayingIn('user_codes', panel.user_codes, held).size > 0;
  return sendStoredUsers && !isBack
    ? sendStored(panel, known, held, isNewPanel && isAgain ? [] : before, sendStoredUsers)
    : bringUsers(panel, known, held, isBack);
}
