import { screenLeft, states, stateChange } from '@/common/router/current';
import type { StateChange } from '@/common/router/router';
import { giveBack, takeTyped } from '@/common/ui/leaving';
import { UserService } from './user-service';

interface Left extends Pick<StateChange, 'next' | 'nextParams'> {
  /** Whose place it is; anybody's, if nobody was signed in. */
  readonly email?: string;
  /** What they had typed, in memory alone. */
  readonly typed: ReturnType<typeof takeTyped>;
}
let left: Left | undefined;

/** The cloud ended the session while somebody worked. The sign-in page says so, and leads them back to where they were. */
export function endSession({ next, nextParams }: StateChange = stateChange!, email = UserService.email): void {
  if (!email) return; // several calls were refused at once
  // A central station's link has no user, and something else in place of the address.
  const user = email.includes('@') ? email : undefined;
  left = { next, nextParams, email: user, typed: takeTyped() };
  UserService.logout();
}

/** Who signs in next is led to where this change was to go. */
export function comeBackTo({ next, nextParams }: StateChange): void {
  left = { next, nextParams, typed: new Map() };
}

/** Whose session ended, for the sign-in page. */
export const endedFor = (): { readonly email: string } | undefined => (left?.email ? { email: left.email } : undefined);
export const SESSION_ENDED = 'Your session has ended. Sign in to go on where you were.';

/** True when they are back. Whoever else signs in begins at home. */
export async function goBack(email: string): Promise<boolean> {
  const place = left;
  left = undefined;
  if (!place || (place.email && place.email.toLowerCase() !== email.toLowerCase())) return false;
  giveBack(place.typed);
  const isThere = await states.go(place.next as 'login', place.nextParams, { replace: true });
  void screenLeft().then(() => giveBack());
  return isThere;
}
