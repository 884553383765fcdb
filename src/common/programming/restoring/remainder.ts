import type { Id } from '@/common/api/odata';
import { date } from '@/common/filters/dates';
import { firstFew } from '@/common/lib/first-few';
import { UserService } from '@/common/session/user-service';
import { type Alert, alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { panelServices } from '../panel-services';
import type { Newcomers } from './newcomers';
import type { Remainder } from './restore';
import { type Effects, tellEffects } from './restore-effects';

const TITLE = 'Check the Programming';
/** Nobody reads the names of thousands of users in notes. */
const LONGEST_NOTE = 2000;
/** The text if nothing is missing. */
const COMPLETE = 'The panel has its programming';
const all = (names: readonly string[]) => names.join(', ');

const sinceBackup = (day?: string) => (day ? ` since ${date(day, 'short')}` : '');

/** Names what others have sent to the panel meanwhile. */
const describeNews = ({ kept, moved, displaced }: Newcomers, back: readonly string[], list: typeof all) => [
  kept.length && `Others have added these meanwhile, and they stay: ${list(kept)}`,
  moved.length &&
    `Others have added these meanwhile, and they have other numbers now: ${list(moved.map(({ name, to }) => `${name} (now ${to})`))}`,
  displaced.length && tellDisplaced(displaced, list),
  back.length && `Others have deleted these meanwhile, but they are in the backup, and back: ${list(back)}`,
];
export const tellDisplaced = (names: readonly string[], list: typeof all): string =>
  `Others have added these meanwhile, but they had to go, as their numbers were needed: ${list(names)}`;

function describe(remainder: Remainder, effects: Effects | undefined, list: typeof all): string {
  const { withoutFavorites, onlyAtPanel, featureKeys, withoutKey, unlinked, tooMuch, unread, users } = remainder;
  const left = [...tooMuch, ...users.strangers];
  const lacks = withoutFavorites.length && `, but lacks the favorites of these schedules: ${list(withoutFavorites)}`;
  return [
    `${COMPLETE}${lacks || ''}`,
    users.withoutCodes.length &&
      `These users are not on the panel, as others have their numbers or their codes were not stored. Enter them again: ${list(users.withoutCodes)}`,
    users.lostFobs.length &&
      `These key fobs still work, but no longer count as their users'. Choose whose they are: ${list(users.lostFobs)}`,
    users.areUnchanged && 'The backup has no user codes, so the users stay as they are',
    ...(effects ? tellEffects(effects) : []).map(({ what, names }) => `${what}: ${list(names)}`),
    ...describeNews(remainder.newcomers, users.back, list),
    onlyAtPanel.length && `These can only be added at the panel: ${list(onlyAtPanel)}`,
    featureKeys.length && `Enter these feature keys again: ${list(featureKeys).replaceAll('_', ' ')}`,
    withoutKey.length && `These need a feature key: ${list(withoutKey)}`,
    unlinked.length && `These profiles are no longer managed through Hearthview Access: ${list(unlinked)}`,
    left.length && `The panel also has these. Delete what should not be there: ${list(left)}`,
    unread &&
      `The old panel could not be read any more. Check what was changed at its keypad${sinceBackup(unread.lastBackup)}`,
  ]
    .filter(Boolean)
    .join('. ');
}

/**
 * A warning that begins with the first items. Its dialog shows all of them. From there the user can keep the text as a
 * note about the system, as somebody else may have to work at the panel.
 */
export function warningWith(panelId: Id, textWith: (list: typeof all) => string): Alert {
  const whole = textWith(all);
  const name = panelServices.systemOf(panelId)?.name ?? undefined;
  async function show(): Promise<void> {
    const title = [TITLE, name].filter(Boolean).join(': ');
    if (!UserService.canEditSystems()) return Popups.tell(title, whole);
    if (!(await Popups.confirm(title, whole, 'Add to Tech Notes', { cancel: 'Close' }))) return;
    try {
      await panelServices.keepNote(panelId, TITLE, whole.length > LONGEST_NOTE ? textWith(firstFew) : whole);
    } catch (failure) {
      alerts.push(warning); // the text exists nowhere else
      throw failure;
    }
  }
  const warning: Alert = {
    type: 'warning',
    title: name,
    text: textWith(firstFew),
    stays: true,
    action: { label: 'Show All', run: show },
  };
  return warning;
}

/**
 * What the user has to know after a whole programming was sent, and what that has changed for others. Undefined if there
 * is nothing.
 */
export function warningOf(panelId: Id, remainder: Remainder, effects?: Effects): Alert | undefined {
  if (describe(remainder, effects, all) === COMPLETE) return undefined;
  return warningWith(panelId, (list) => describe(remainder, effects, list));
}
