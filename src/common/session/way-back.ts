import type { User } from '@/common/api/people';
import { sameId } from '@/common/lib/model';
import { stateChange } from '@/common/router/current';
import type { StateChange } from '@/common/router/router';
import { goBackTo, type NotedPlace, placeOf } from '@/common/ui/leaving';
import { UserService } from './user-service';

/** Where the next sign-in leads, with what was typed there. */
export interface Left extends NotedPlace {
  /** Whose place it is; anybody's, if nobody was signed in, as behind a central station's link. */
  readonly email?: string;
  /** By it the cloud knows them also once the office has corrected their address. */
  readonly userId?: number;
  readonly isBoundToPhone?: boolean;
}
let left: Left | undefined;
export const leftPlace = (): Left | undefined => left;
export const leaveAt = (place?: Left): void => {
  left = place;
};

/** The cloud ended the session while somebody worked. The sign-in page says so, and leads them back to where they were. */
export function endSession(change: StateChange = stateChange!, email = UserService.email): void {
  if (!email && !UserService.auth_token) return; // several calls were refused at once
  const userId = UserService.user?.id;
  left = { ...placeOf(change), email, userId, isBoundToPhone: UserService.isBoundToPhone() };
  UserService.logout();
}

/** Who signs in next is led to where this change was to go. */
export const comeBackTo = ({ next, nextParams }: StateChange): void => leaveAt({ next, nextParams, typed: [] });

/** Whose session ended, for the sign-in page. */
export const endedFor = (): Left | undefined => (left?.email ? left : undefined);
export const SESSION_ENDED = 'Your session has ended. Sign in to go on where you were.';

/** True when they are back. Whoever else signs in begins at home. */
export async function goBack({ id, email }: Pick<User, 'id' | 'email'>): Promise<boolean> {
  const place = left;
  left = undefined;
  if (!place) return false;
  const isTheirs = place.userId
    ? sameId(place.userId, id)
    : !place.email || place.email.toLowerCase() === email.toLowerCase();
  return isTheirs && goBackTo(place, { replace: true });
}
