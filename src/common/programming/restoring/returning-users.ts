import type { Id } from '@/common/api/odata';
import { PROPS } from '@/common/config/props';
import { tabStore } from '@/common/device/tab-store';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { singleFlight } from '@/common/lib/single-flight';
import { wait } from '@/common/lib/wait';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { isSame } from '../identity/whereabouts';
import { nameOf } from '../item-keys';
import { panelServices } from '../panel-services';
import { PanelProgrammingService } from '../panel-programming-service';
import { tellDisplaced, warningWith } from './remainder';
import type { Item } from '../types';

// The cloud sends the users of a backup to their panel after everything else, which takes minutes. It names no job for
// that, so the panel's list tells how far it is.

type Expected = Pick<Item, 'number' | 'name'>;
interface Return {
  readonly count: number;
  /** Who is not on the panel yet. */
  readonly missing: readonly Expected[];
  /** Who was added by others under a number of theirs. */
  readonly others: readonly Expected[];
}
const STORE = 'returning_users';

class Returning {
  /** By panel. Kept over a reload. */
  panels = JSON.parse(tabStore.get(STORE) ?? '{}') as Record<Id, Return>;

  keep(): void {
    tabStore.set(STORE, JSON.stringify(this.panels));
  }
  forgetUser(): void {
    this.panels = {};
  }
}
const returning = service(Returning);

function note(panelId: Id, now?: Return): void {
  if (now) returning.panels[panelId] = now;
  else delete returning.panels[panelId];
  returning.keep();
}

const pick = ({ number, name }: Item): Expected => ({ number, name });
/** Compares the list of the panel with those who are still missing. */
function look({ count, missing, others }: Return, users: readonly Item[]): Return {
  const numbered = new Map(users.map((user) => [Number(user.number), user]));
  const holderOf = (user: Expected) => numbered.get(Number(user.number));
  const isThere = (user: Expected) => holderOf(user) !== undefined && isSame(user, holderOf(user)!);
  const left = missing.filter((user) => !isThere(user));
  const strangers = left
    .map(holderOf)
    .filter((user) => user !== undefined)
    .map(pick);
  return {
    count,
    missing: left,
    others: [...others, ...strangers.filter((one) => !others.some((known) => isSame(known, one)))],
  };
}

const namesOf = (users: readonly Expected[]) => users.map((user) => nameOf('user_codes', user));
function tellEnd(panelId: Id, { missing, others }: Return): void {
  const gone = others.filter((one) => !missing.some(({ number }) => sameId(number, one.number)));
  if (!missing.length && !gone.length) {
    const title = panelServices.systemOf(panelId)?.name ?? undefined;
    alerts.push({ type: 'success', title, text: 'All user codes of the backup are on the panel' });
    return;
  }
  const told = warningWith(panelId, (list) =>
    [
      missing.length &&
        `These users of the backup have not reached the panel so far. Enter them again if they don't come: ${list(namesOf(missing))}`,
      gone.length && tellDisplaced(namesOf(gone), list),
    ]
      .filter(Boolean)
      .join('. '),
  );
  alerts.push(told);
}

/** Waits until all have arrived, or nobody has for minutes. */
const follow = singleFlight(String, async (panelId: Id) => {
  const isSignedIn = UserService.holdSession();
  let pause = 1;
  for (let silent = 0; returning.panels[panelId]?.missing.length && silent < PROPS.pollMaxTimes; silent += pause) {
    await wait(pause * PROPS.pollWaitTime);
    const reading = PanelProgrammingService.get('user_codes', { panel_id: panelId });
    const answer = await reading.catch((failure) => log.debug('The returning users could not be read', failure));
    if (!isSignedIn()) return;
    const before = returning.panels[panelId];
    if (!answer || !before) continue;
    const users = answer.user_codes as Item[];
    const now = look(before, users);
    if (now.missing.length < before.missing.length) silent = 0;
    pause = 1 + users.length / 100; // long lists are read less often
    note(panelId, now);
  }
  const end = returning.panels[panelId];
  if (end) tellEnd(panelId, end);
  note(panelId);
});

/** To be called when the cloud has begun to send these users to their panel. Resolves when it is done. */
export function awaitUsers(panelId: Id, users: readonly Item[]): Promise<void> {
  note(panelId, { count: users.length, missing: users.map(pick), others: [] });
  return follow(panelId);
}

/** How many users are on their way to the panel, and how many of them are there. Undefined if none are. */
export function returningTo(panelId: Id): { readonly count: number; readonly there: number } | undefined {
  const { count, missing } = returning.panels[panelId] ?? {};
  return count === undefined ? undefined : { count, there: count - missing!.length };
}

/**
 * Resolves when all users are on the panel who were on their way, also before a reload of the page. Undefined if none are.
 */
export const untilReturned = (panelId: Id): Promise<void> | undefined =>
  returning.panels[panelId] ? follow(panelId) : undefined;
