/*
 * Turns what a panel still lacks after its programming was sent into one warning for the user. The
 * sentences are built by a function that takes a list formatter, so the same text can be made
 * twice: shortened for the alert itself and with every name for the dialog behind it. A result
 * equal to the bare success sentence means that there is nothing to warn about.
 */
import { date } from '@/common/filters/dates';
import type { Alert } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import type { Remainder } from './restore';

const FEW = 12;
/**
 * Twelve names are still given in full; of 14, the first 12 are followed by "and 2 more".
 */
const first = (names: readonly string[]) =>
  names.length > FEW ? `${names.slice(0, FEW).join(', ')} and ${names.length - FEW} more` : names.join(', ');
/** The text if nothing is missing. */
const COMPLETE = 'The panel has its programming';
const all = (names: readonly string[]) => names.join(', ');

const sinceBackup = (day?: string) => (day ? ` since ${date(day, 'short')}` : '');

function describe(remainder: Remainder, list: typeof all): string {
  const { withoutFavorites, onlyAtPanel, featureKeys, withoutKey, unlinked, tooMuch, unread, users } = remainder;
  const left = [...tooMuch, ...users.strangers];
  // An empty list makes this 0, which `lacks || ''` below keeps out of the text. Otherwise the
  // first sentence could never equal `COMPLETE`.
  const lacks = withoutFavorites.length && `, but lacks the favorites of these schedules: ${list(withoutFavorites)}`;
  return [
    `${COMPLETE}${lacks || ''}`,
    users.withoutCodes.length &&
      `The user codes of the old panel were not stored. Enter them again: ${list(users.withoutCodes)}`,
    users.areUnchanged && 'The backup has no user codes, so the users stay as they are',
    onlyAtPanel.length && `These can only be added at the panel: ${list(onlyAtPanel)}`,
    featureKeys.length && `Enter these feature keys again: ${list(featureKeys).replaceAll('_', ' ')}`,
    withoutKey.length && `These need a feature key: ${list(withoutKey)}`,
    unlinked.length && `These profiles are no longer managed through Hearthview Access: ${list(unlinked)}`,
    left.length && `These are still on the panel: ${list(left)}`,
    unread &&
      `The old panel could not be read any more. Check what was changed at its keypad${sinceBackup(unread.lastBackup)}`,
  ]
    .filter(Boolean)
    .join('. ');
}

/** A warning that names items. If there are many, it begins with the first ones, and offers to show all. */
export function warningWith(textWith: (list: typeof all) => string): Alert {
  const [text, whole] = [textWith(first), textWith(all)];
  const action = { label: 'Show All', run: () => Popups.tell('Missing Programming', whole) };
  // The texts differ only if a list was shortened, so the button appears only when it has more to
  // show.
  return { type: 'warning', text, stays: true, ...(whole !== text && { action }) };
}

/** What the user has to know after a whole programming was sent. Undefined if nothing is missing. */
export function warningOf(remainder: Remainder): Alert | undefined {
  if (describe(remainder, all) === COMPLETE) return undefined;
  return warningWith((list) => describe(remainder, list));
}
