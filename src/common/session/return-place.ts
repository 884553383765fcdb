import type { User } from '@/common/api/people';
import { sameId } from '@/common/lib/model';
import { stateChange } from '@/common/router/current';
import type { StateChange } from '@/common/router/router';
import { dropDrafts, goBackTo, type NotedPlace, placeOf } from '@/common/ui/leaving';
import { isForUser } from './allowed';
import { UserService } from './user-service';

/** The screen to which the next sign-in leads, with its unsaved text. */
export interface ReturnPlace extends NotedPlace {
  /** Only this user is led back. Missing if nobody was signed in, as with a central station's link: then anybody is. */
  readonly email?: string;
  /** Identifies the user even if their e-mail address was changed meanwhile. */
  readonly userId?: number;
  readonly isBoundToPhone?: boolean;
  readonly extra?: StateChange['extra'];
}
let returnTo: ReturnPlace | undefined;
export const returnPlace = (): ReturnPlace | undefined => returnTo;
export const setReturnPlace = (place?: ReturnPlace): void => {
  returnTo = place;
};

/** Of what the address says besides the screen, only whether the phone app has opened it. */
const fromPhone = ({ extra: { headless } }: StateChange): StateChange['extra'] =>
  headless === undefined ? {} : { headless };

/**
 * To be called when the cloud has ended the session. The sign-in page then says so, and leads the user back to this
 * screen.
 */
export function endSession(change: StateChange = stateChange!, email = UserService.email): void {
  if (!email && !UserService.auth_token) return; // several calls were refused at once
  const userId = UserService.user?.id;
  const isBoundToPhone = UserService.isBoundToPhone();
  returnTo = { ...placeOf(change), email, userId, isBoundToPhone, extra: fromPhone(change) };
  UserService.logout();
  dropDrafts(); // they are in the noted place
}

/** Makes the next sign-in lead to the target of this change of screen. */
export const returnAfterSignIn = (change: StateChange): void =>
  setReturnPlace({ next: change.next, nextParams: change.nextParams, typed: [], extra: fromPhone(change) });

/** The user whose session has ended, for the sign-in page. */
export const expiredSession = (): ReturnPlace | undefined => (returnTo?.email ? returnTo : undefined);
export const SESSION_ENDED = 'Your session has ended. Sign in to go on where you were.';

function isFor({ userId, email: owner, next }: ReturnPlace, { id, email }: Pick<User, 'id' | 'email'>): boolean {
  if (userId) return sameId(userId, id);
  if (owner) return owner.toLowerCase() === email.toLowerCase();
  return isForUser(next); // a link or a bookmark, which can lead to a page that this user may not open
}

/**
 * Leads the user who has just signed in back to their screen. False if it belongs to another user, or there is none.
 */
export async function returnToPlace(user: Pick<User, 'id' | 'email'>): Promise<boolean> {
  const place = returnTo;
  returnTo = undefined;
  return place !== undefined && isFor(place, user) && goBackTo(place, { replace: true, extra: place.extra });
}
