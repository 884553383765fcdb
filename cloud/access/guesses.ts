import { MINUTE } from '@/common/lib/time-spans';
import { refuse } from '../core/errors';
import type { World } from '../core/world';

/**
 * The id of a person, or an e-mail address without a login. Both are counted alike, so that nobody can find out which
 * addresses have a login.
 */
type Whose = number | string;

const MOST_IN_A_ROW = 10;
const MOST_IN_A_MINUTE = 20;

/** The number of wrong passwords since the last right one. */
const inARow = () => new Map<Whose, number>();
/** The times of all wrong passwords from a network address, for any login. */
const lately = () => new Map<string, number[]>();

/** Refuses callers who have tried too many passwords within a minute, for one login or for many. */
export function limitGuesses(world: World): void {
  const now = world.clock.now();
  const recent = (world.of(lately).get(world.visitor) ?? []).filter((at) => at <= now && at > now - MINUTE);
  world.of(lately).set(world.visitor, recent);
  if (recent.length >= MOST_IN_A_MINUTE) throw refuse(429, 'Too many wrong passwords. Try again in a minute.');
}

export function noteGuess(world: World, whose: Whose): void {
  world.of(inARow).set(whose, (world.of(inARow).get(whose) ?? 0) + 1);
  world.of(lately).get(world.visitor)?.push(world.clock.now());
}

export const hasGuessedTooOften = (world: World, whose: Whose): boolean =>
  (world.of(inARow).get(whose) ?? 0) >= MOST_IN_A_ROW;

export const forgetGuesses = (world: World, person: number): boolean => world.of(inARow).delete(person);
