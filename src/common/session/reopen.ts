import { isRefusal } from '@/common/api/http';
import { same } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { onStateChange, screenLeft, stateChange, states } from '@/common/router/current';
import { alerts } from '@/common/ui/alerts';
import {
  collectDrafts,
  dropDraftsWithScreen,
  hasUnsavedChanges,
  type NotedPlace,
  noteDraftsStored,
  placeOf,
  restoreDrafts,
  takeDrafts,
} from '@/common/ui/leaving';
import { dropErrors, isAsking, Popups } from '@/common/ui/popups';
import { isForUser } from './allowed';
import { isFree } from './new-version';
import { reopening } from './reopening';
import { UserService } from './user-service';

/** What the front ends do differently when the user's rights have changed. */
export interface FrontEnd {
  /** Whether the user may use the front end, and this state of it, apart from what the state's row says. */
  readonly mayStay: (state: string) => boolean;
  /** Opens the user's first screen, or the sign-in page if there is none for them any more. */
  readonly goHome: () => Promise<unknown>;
}

/** Unsaved text whose screen the user may not open or edit now. It is put back when the same user may again. */
let left: NotedPlace[] = [];
class LeftScreens {
  forgetUser(): void {
    left = [];
  }
}
service(LeftScreens);

/** Takes the text that waits for a screen. */
function takeLeft({ next, nextParams }: Pick<NotedPlace, 'next' | 'nextParams'>): NotedPlace['typed'] {
  const isThere = (one: NotedPlace) => one.next === next && same(one.nextParams, nextParams);
  const typed = left.filter(isThere).flatMap((one) => one.typed);
  left = left.filter((one) => !isThere(one));
  return typed;
}

const OURS = 'put back after a change of rights';
const putBack = (typed: NotedPlace['typed']): void => restoreDrafts([...typed, [OURS, [true]]]);
/**
 * To be called when the text was put back. If the user may only look at the screen now, its fields don't take the text.
 * Then it goes on waiting when the screen is left.
 */
function keepWaiting({ next, nextParams }: Pick<NotedPlace, 'next' | 'nextParams'>): void {
  void screenLeft().then(() => {
    if (reopening.isOn) return; // `reopen` has noted it
    if (!takeDrafts(OURS).length) return; // text for another screen waits by now
    const typed = [...collectDrafts().keys()].map((name) => [name, takeDrafts(name)] as const);
    if (typed.some(([, edits]) => edits.length)) left.push({ next, nextParams, typed });
  });
  dropDraftsWithScreen();
}
onStateChange((change) => {
  const typed = takeLeft(change);
  if (!typed.length) return;
  putBack(typed);
  keepWaiting(change);
});

/** Whether the screen is at work on a panel, or saves its text: that must not be put back while it is being sent. */
function isAtWork(): boolean {
  noteDraftsStored(true);
  const isSaving = hasUnsavedChanges() && !isFree();
  noteDraftsStored(false);
  return isSaving || isAsking() || UserService.isBusy;
}

/** Builds the open screen anew, with its text. Undefined if the cloud did not answer: then it stays as it is. */
async function rebuild(place: NotedPlace): Promise<boolean | undefined> {
  let failure: unknown;
  const stopListening = states.vueRouter.onError((found) => {
    failure = found;
  });
  putBack(place.typed);
  const isOpen = await Popups.busy(states.reload(), 'Your rights have changed.');
  stopListening();
  if (isOpen && states.current.value.name === place.next) {
    keepWaiting(place);
    return true;
  }
  restoreDrafts();
  const isSentAway = stateChange?.next.startsWith('page.') === true;
  return isSentAway || (isRefusal(failure) && failure !== 'STALE_STATE_CALL') ? false : undefined;
}

/** After a try that the user has seen fail, the next one waits, as it covers the screen again. */
const PAUSE = 300_000;
let failedAt = -PAUSE;

/**
 * Opens the open screen anew after the user's rights have changed, or leads home if the user may not be there any more.
 * False if it has to wait, because the screen is at work or the cloud does not answer.
 */
export async function reopen({ mayStay, goHome }: FrontEnd): Promise<boolean> {
  if (reopening.isOn || states.isUnderWay() || isAtWork() || performance.now() - failedAt < PAUSE) return false;
  const here = placeOf();
  const place = { ...here, typed: [...here.typed, ...takeLeft(here)] };
  const hadText = hasUnsavedChanges();
  const title = document.querySelector('h1')?.textContent?.trim() || 'this page';
  const tell = (text: string, stays = false) =>
    alerts.push({ type: 'warning', text: `${text}${hadText ? ' What you typed is kept.' : ''}`, stays });
  reopening.isOn = true;
  try {
    const isOpen = isForUser(place.next) && mayStay(place.next) ? await rebuild(place) : false;
    if (isOpen && hadText) tell('Your rights have changed.');
    if (isOpen === undefined) failedAt = performance.now();
    if (isOpen !== false) return isOpen === true;
    if (place.typed.length) left.push(place);
    if (!UserService.user) return true; // the page that has opened says why
    await goHome();
    dropErrors();
    const what = UserService.user ? `open "${title}" any more` : 'work here any more';
    tell(`Your rights have changed: you may not ${what}.`, true);
    return true;
  } finally {
    reopening.isOn = false;
  }
}
