/*
 * Checks who is led back to a noted screen after signing in. A fake router counts the calls of
 * `go`, while `endSession` or `returnAfterSignIn` notes the place and `returnToPlace` uses it up,
 * so no noted place is left for the next case.
 */
import { useRouter } from '@/common/router/current';
import type { StateChange } from '@/common/router/router';
import { beforeEach, expect, test, vi } from 'vitest';
import { type SignedInUser, UserService } from './user-service';
import { endSession, returnAfterSignIn, returnToPlace } from './return-place';

const go = vi.fn<(name: string) => Promise<boolean>>(async () => true);
beforeEach(() => {
  go.mockClear();
  useRouter({ go });
});
const place = { next: 'app.news', nextParams: {}, extra: {} as StateChange['extra'] } as StateChange;
const tess = { id: 3, email: 'tech@example.com', accessible_type: 'Dealer', accessible_id: 741 } as SignedInUser;

test.each([
  ['the same user under a corrected address', tess, { id: 3, email: 'tess@example.com' }, true],
  ['a colleague who has got the old address', tess, { id: 4, email: 'tech@example.com' }, false],
  ['who was not known yet after a reload', undefined, { id: 3, email: 'Tech@example.com' }, true],
])('where a session ended: %s', async (_, user, next, isLedBack) => {
  UserService.login(tess.email, 'T0P');
  if (user) UserService.setUser(user);
  endSession(place);
  // The array is filled from left to right, so the calls are counted only after `returnToPlace`
  // has finished: one for a user who is led back, none for another.
  expect([await returnToPlace(next), go.mock.calls.length]).toEqual([isLedBack, Number(isLedBack)]);
});

test.each([true, false])('a link leads on after the sign-in only if it is for this user: %s', async (isForThem) => {
  useRouter({ go, rowOf: () => ({ allow: () => isForThem }) });
  returnAfterSignIn(place);
  expect(await returnToPlace(tess)).toBe(isForThem);
});
