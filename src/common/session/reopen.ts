import { isRefusal } from '@/common/api/http';
import { same } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { onStateChange, stateChange, states } from '@/common/router/current';
import { alerts } from '@/common/ui/alerts';
import {
  dropDraftsWithScreen,
  hasUnsavedChanges,
  type NotedPlace,
  noteDraftsStored,
  placeOf,
  restoreDrafts,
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

/** Screens that the user had to leave with unsaved text. It is put back when the same user opens them again. */
let left: NotedPlace[] = [];
class LeftScreens {
  forgetUser(): void {
    left = [];
  }
}
service(LeftScreens);
onStateChange(({ next, nextParams }) => {
  const place = left.find((one) => one.next === next && same(one.nextParams, nextParams));
  if (!place) return;
  left = left.filter((one) => one !== place);
  restoreDrafts(place.typed);
  dropDraftsWithScreen();
});

/** Whether the screen is at work on a panel, or saves its text: that must not be put back while it is being sent. */
function isAtWork(): boolean {
  noteDraftsStored(true);
  const isSaving = hasUnsavedChanges() && !isFree();
  noteDraftsStored(false);
  return isSaving || isAsking() || UserService.isBusy;
}

/** Builds the open screen anew, with its text. Undefined if the cloud did not answer: then it stays as it is. */
async function rebuild({ next, typed }: NotedPlace): Promise<boolean | undefined> {
  let failure: unknown;
  const stopListening = states.vueRouter.onError((found) => {
    failure = found;
  });
  restoreDrafts(typed);
  const isOpen = await Popups.busy(states.reload(), 'Your rights have changed.');
  stopListening();
  if (isOpen && states.current.value.name === next) {
    dropDraftsWithScreen();
    return true;
  }
  restoreDrafts();
  const isSentAway = stateChange?.next.startsWith('page.') === true;
  return isSentAway || (isRefusal(failure) && failure !== 'STALE_STATE_CALL') ? false : undefined;
}

/**
 * Opens the open screen anew after the user's rights have changed, or leads home if the user may not be there any more.
 * False if it has to wait, because the screen is at work or the cloud does not answer.
 */
export async function reopen({ mayStay, goHome }: FrontEnd): Promise<boolean> {
  if (reopening.isOn || isAtWork()) return false;
  const place = placeOf();
  const hadText = hasUnsavedChanges();
  const title = document.querySelector('h1')?.textContent?.trim() || 'this page';
  reopening.isOn = true;
  try {
    const isOpen = isForUser(place.next) && mayStay(place.next) ? await rebuild(place) : false;
    if (isOpen !== false) return isOpen === true;
    if (hadText) left.push(place);
    if (!UserService.user) return true; // the page that has opened says why
    await goHome();
    dropErrors();
  } finally {
    reopening.isOn = false;
  }
  const words = [
    UserService.user
      ? `Your rights have changed: you may not open "${title}" any more.`
      : 'Your rights have changed: you may not work here any more.',
    hadText && 'What you typed is kept.',
  ];
  alerts.push({ type: 'warning', text: words.filter(Boolean).join(' '), stays: true });
  return true;
}
