import { states, stateChange } from '@/common/router/current';
import type { StateChange } from '@/common/router/router';
import { notePlace } from '@/common/ui/leaving';
import { UserService } from './user-service';

interface Left {
  /** Whose place it is; anybody's, if nobody was signed in. */
  readonly email?: string;
  readonly isBoundToPhone?: boolean;
  /** With what they had typed, in memory alone. */
  readonly goThere: ReturnType<typeof notePlace>;
}
let left: Left | undefined;

/** The cloud ended the session while somebody worked. The sign-in page says so, and leads them back to where they were. */
export function endSession(change: StateChange = stateChange!, email = UserService.email): void {
  if (!email) return; // several calls were refused at once
  // A central station's link has no user, and something else in place of the address.
  const user = email.includes('@') ? email : undefined;
  left = { email: user, isBoundToPhone: UserService.isBoundToPhone(), goThere: notePlace(change) };
  UserService.logout();
}

/** Who signs in next is led to where this change was to go. */
export function comeBackTo({ next, nextParams }: StateChange): void {
  left = { goThere: (options) => states.go(next as 'login', nextParams, options) };
}

/** Whose session ended, for the sign-in page. */
export const endedFor = (): Omit<Left, 'goThere'> | undefined => (left?.email ? left : undefined);
export const SESSION_ENDED = 'Your session has ended. Sign in to go on where you were.';

/** True when they are back. Whoever else signs in begins at home. */
export async function goBack(email: string): Promise<boolean> {
  const place = left;
  left = undefined;
  if (!place || (place.email && place.email.toLowerCase() !== email.toLowerCase())) return false;
  return place.goThere({ replace: true });
}
