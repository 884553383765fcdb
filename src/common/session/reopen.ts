import { isRefusal } from '@/common/api/http';
import { isAtWork } from '@/common/lib/hold-page';
import { stateChange, states } from '@/common/router/current';
import { type Alert, alerts } from '@/common/ui/alerts';
import { hasUnsavedChanges, placeOf, whileKept } from '@/common/ui/leaving';
import { dropErrors, isAsking, Popups } from '@/common/ui/popups';
import { isForUser } from './allowed';
import { reopening } from './reopening';
import { UserService } from './user-service';

/** What the front ends do differently when the user's rights have changed. */
export interface FrontEnd {
  /** Whether the user may use the front end, and this state of it, apart from what the state's row says. */
  readonly mayStay: (state: string) => boolean;
  /** Opens the user's first screen, or the sign-in page if there is none for them any more. */
  readonly goHome: () => Promise<unknown>;
}

/** Whether the screen is at work on a panel, or saves its text: that must not be put back while it is being sent. */
const mustWait = () => (hasUnsavedChanges() && isAtWork()) || isAsking() || UserService.isBusy;

/**
 * Builds the open screen anew, with its text. False if the user may not be there any more. Undefined if the cloud did not
 * answer: then it stays as it is.
 */
async function rebuild(): Promise<boolean | undefined> {
  let failure: unknown;
  const stopListening = states.vueRouter.onError((found) => {
    failure = found;
  });
  const before = stateChange;
  const isOpen = await Popups.busy(states.reload(), 'Your rights have changed.');
  await states.untilQuiet(); // the user may have gone elsewhere meanwhile
  stopListening();
  const isSentAway = stateChange?.next !== before?.next && stateChange?.next.startsWith('page.');
  if (isSentAway) return false;
  if (isOpen || stateChange !== before) return true;
  return isRefusal(failure) && failure !== 'STALE_STATE_CALL' ? false : undefined;
}

/** After a try that the user has seen fail, the next one waits, as it covers the screen again. */
const PAUSE = 300_000;
let failedAt = -PAUSE;

/**
 * Opens the open screen anew after the user's rights have changed, or leads home if the user may not be there any more.
 * False if it has to wait, because the screen is at work or the cloud does not answer.
 */
export async function reopen({ mayStay, goHome }: FrontEnd): Promise<boolean> {
  if (reopening.isOn || states.isUnderWay() || mustWait() || performance.now() - failedAt < PAUSE) return false;
  const place = placeOf();
  const hadText = hasUnsavedChanges();
  const title = document.querySelector('h1')?.textContent?.trim() || 'this page';
  const tell = (text: string, how?: Partial<Alert>) =>
    alerts.push({ type: 'warning', text: `${text}${hadText ? ' What you typed is kept.' : ''}`, ...how });
  async function open(): Promise<boolean> {
    const isOpen = isForUser(place.next) && mayStay(place.next) ? await rebuild() : false;
    if (isOpen && hadText) tell('Your rights have changed.');
    if (isOpen === undefined) failedAt = performance.now();
    if (isOpen !== false) return isOpen === true;
    if (!UserService.user) return true; // the page that has opened says why
    await goHome();
    dropErrors();
    const what = UserService.user ? `open "${title}" any more` : 'work here any more';
    // On the sign-in page, the message closes with that.
    tell(`Your rights have changed: you may not ${what}.`, UserService.user ? { stays: true } : { type: 'error' });
    return true;
  }
  reopening.isOn = true;
  try {
    return await whileKept(place, open);
  } finally {
    reopening.isOn = false;
  }
}
