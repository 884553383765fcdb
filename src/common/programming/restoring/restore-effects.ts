import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { dateTimeForceUTC } from '@/common/lib/dates';
import { firstFew } from '@/common/lib/first-few';
import { saysSame } from '@/common/lib/record-edits';
import { DAY } from '@/common/lib/time-spans';
import { isPeople, lostBetween, pairsOf } from '../identity/pairs';
import { type Reference, REFERENCES, targetOf } from '../identity/references';
import { markOf } from '../identity/whereabouts';
import { nameIn, nameOf } from '../item-keys';
import type { ConceptValues, Item } from '../types';
import { hasCard, isMaster } from '../user-codes/edit';
import { SLOTS } from '../user-codes/user-code';

// A backup brings back people who have left, and deletes those who came since. Nobody should learn that at the door.

/** What changes if an older programming takes the place of a panel's own. Everybody is given by name. */
export interface Effects {
  /** Have access afterwards, but not before. */
  readonly admitted: readonly string[];
  /** Have more than before, like another profile. */
  readonly extended: readonly string[];
  /** Have access before, but not afterwards. */
  readonly shutOut: readonly string[];
  /** Zones and the like that the older programming does not have. */
  readonly dropped: readonly string[];
}

export const NO_EFFECTS: Effects = { admitted: [], extended: [], shutOut: [], dropped: [] };

const TOLD: Readonly<Record<keyof Effects, string>> = {
  admitted: 'Access again',
  extended: 'More access',
  shutOut: 'No access any more',
  dropped: 'Gone, as the backup lacks them',
};
/** In words that are right before and after it. */
export const tellEffects = (effects: Effects): { readonly what: string; readonly names: readonly string[] }[] =>
  (Object.keys(TOLD) as (keyof Effects)[])
    .map((kind) => ({ what: TOLD[kind], names: effects[kind] }))
    .filter(({ names }) => names.length);

const listIn = (programming: ConceptValues, concept: ConceptKey): readonly Item[] =>
  programming[concept as 'user_codes'] ?? [];

/** What somebody can be given. The other things to which a profile refers open nothing. */
const GIVEN: readonly ConceptKey[] = ['profiles', 'area_informations', 'time_schedules', 'device_informations'];
const GIFTS = REFERENCES.filter(({ to }) => GIVEN.includes(to));

/** Who can do what with this programming. `asBefore` returns the item that this one was in the other programming. */
function accessIn(programming: ConceptValues, now: number, asBefore: (item: Item) => Item = (item) => item) {
  const known = new Map<string, readonly Gift[]>();
  function behind(reference: Reference, number: number): readonly Gift[] {
    const { to } = reference;
    const key = `${to} ${number}`;
    const target = known.has(key) ? undefined : targetOf(reference, listIn(programming, to), number);
    if (!known.has(key)) known.set(key, target ? [{ to, item: asBefore(target) }, ...givenTo(to, target)] : []);
    return known.get(key)!;
  }
  /** Everything that belongs to an item: to a user the profiles, and their areas. */
  const givenTo = (from: ConceptKey, item: Item): Gift[] =>
    GIFTS.filter((reference) => reference.from === from).flatMap((reference) =>
      reference.numbers(item).flatMap((number) => behind(reference, number)),
    );

  const isOver = ({ temp_user, temp_date }: Item) =>
    temp_user === 'Y' && Boolean(temp_date) && Number(dateTimeForceUTC(new Date(temp_date as string))) + DAY <= now;
  const needsProfile = (user: Item) => SLOTS[0] in user && programming.profiles !== undefined;
  const givenToUser = (user: Item) => givenTo('user_codes', user);
  return {
    given: givenToUser,
    isIn: (user: Item) => user.active !== 'N' && !isOver(user) && (!needsProfile(user) || givenToUser(user).length > 0),
  };
}
interface Gift {
  readonly to: ConceptKey;
  readonly item: Item;
}
const nameOfGift = ({ to, item }: Gift) => `${PANEL_CONCEPTS[to].single_name} ${nameIn(item) || Number(item.number)}`;

/** A profile can contain 32 areas. */
const MOST_GAINS = 2;

const byNumber = (one: Item, other: Item) => Number(one.number) - Number(other.number);
const namesOf = (users: readonly Item[]) => users.toSorted(byNumber).map(nameOfUser);
const nameOfUser = (user: Item) => (nameIn(user) ? `${user.number} ${nameIn(user)}` : `User ${user.number}`);

function compareUsers(before: ConceptValues, after: ConceptValues, now: number): Omit<Effects, 'dropped'> {
  const was = new Map(
    GIVEN.flatMap((concept) => [...pairsOf(concept, listIn(before, concept), listIn(after, concept)).both]).map(
      ([one, next]) => [next, one],
    ),
  );
  const then = accessIn(before, now);
  const later = accessIn(after, now, (item) => was.get(item) ?? item);
  const { both, gone, come } = pairsOf('user_codes', before.user_codes, after.user_codes);

  /** What is new for a user. With a whole profile, its areas are not named, too. */
  function gainsOf(user: Item, next: Item): string[] {
    const had = new Set(then.given(user).map(({ item }) => item));
    const news = later.given(next).filter(({ item }) => !had.has(item));
    const profiles = news.filter(({ to }) => to === 'profiles');
    const hasOtherCard = hasCard(next) && Number(next.credential_id) !== Number(user.credential_id);
    return [
      ...new Set((profiles.length ? profiles : news).map(nameOfGift)),
      ...(hasOtherCard ? ['former card'] : []),
      ...(isMaster(next) && !isMaster(user) ? ['Master'] : []),
      ...(user.arm_only && !next.arm_only ? ['may disarm'] : []),
    ];
  }
  const pairs = [...both].map(([user, next]) => ({ user, next, wasIn: then.isIn(user), isIn: later.isIn(next) }));
  return {
    admitted: namesOf([
      ...pairs.filter(({ wasIn, isIn }) => !wasIn && isIn).map(({ next }) => next),
      ...come.filter(later.isIn),
    ]),
    extended: pairs
      .filter(({ wasIn, isIn }) => wasIn && isIn)
      .flatMap(({ user, next }) => {
        const gains = gainsOf(user, next);
        return gains.length ? `${nameOfUser(next)} (${firstFew(gains.slice(0, MOST_GAINS), gains.length)})` : [];
      }),
    shutOut: namesOf([
      ...pairs.filter(({ wasIn, isIn }) => wasIn && !isIn).map(({ user }) => user),
      ...gone.filter(then.isIn),
    ]),
  };
}

const OF_FOBS = REFERENCES.find(({ from, to }) => from === 'keyfobs' && to === 'user_codes')!;
/** A fob needs no code, so whoever has it has access. */
function nameOfFob({ user_codes = [] }: ConceptValues, fob: Item): string {
  const owner = OF_FOBS.numbers(fob).map((number) => targetOf(OF_FOBS, user_codes, number))[0];
  return [nameOf('keyfobs', fob), markOf(fob), owner && nameIn(owner) && `(${nameIn(owner)})`]
    .filter(Boolean)
    .join(' ');
}

/** Who can program the panel from afar again, if the backup has another remote key. */
function nameOfProgrammers({ remote_options: was }: ConceptValues, { remote_options: next }: ConceptValues): string[] {
  if (was?.crypt_key === undefined || next?.crypt_key === undefined || saysSame(was.crypt_key, next.crypt_key))
    return [];
  return [next.crypt_key ? 'whoever knows the former remote key' : 'everybody, as the backup has no remote key'];
}

/**
 * What it means that `after` takes the place of `before`. Lists that it does not hold stay as they are. `isDeleted` tells
 * which zones and the like go if it lacks them.
 */
export function effectsOf(
  before: ConceptValues,
  after: ConceptValues,
  isDeleted: (concept: ConceptKey, item: Item) => boolean,
  now = Date.now(),
): Effects {
  const next = { ...before, ...after };
  const { admitted, shutOut, extended } = compareUsers(before, next, now);
  const fobs = pairsOf('keyfobs', before.keyfobs, next.keyfobs);
  const lists = (Object.keys(after) as ConceptKey[]).filter(
    (concept) => concept !== 'feature_keys' && !isPeople(concept) && Array.isArray(listIn(after, concept)),
  );
  return {
    admitted: [...admitted, ...fobs.come.map((fob) => nameOfFob(next, fob)), ...nameOfProgrammers(before, next)],
    extended,
    shutOut: [...shutOut, ...fobs.gone.map((fob) => nameOfFob(before, fob))],
    // "Zone 005 CELLAR (BEDROOM again)"
    dropped: lists.flatMap((concept) =>
      lostBetween(concept, listIn(before, concept), listIn(next, concept))
        .filter(({ item }) => isDeleted(concept, item))
        .map(({ item, instead = {} }) => `${nameOf(concept, item)}${nameIn(instead) && ` (${nameIn(instead)} again)`}`),
    ),
  };
}
