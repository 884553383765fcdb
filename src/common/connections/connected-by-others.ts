import { refusal } from '@/common/ui/failures';

// The cloud doesn't name who connects a panel. It may be the same person, with the phone beside the site.
const MEANWHILE = 'This panel was connected meanwhile. Nothing was sent. Check its programming before you send again.';
const JUST_NOW =
  'A colleague, or another device of yours, has just connected this panel and may still be programming it. Nothing was sent. Try again in some minutes.';

/**
 * Failures of sends to a panel that a colleague has connected since this user began to work on it. What was to be sent
 * belongs to the programming of before, and would undo the colleague's work. The value tells whether the colleague may
 * still be sending.
 */
const failures = new WeakMap<object, { readonly isRecent: boolean }>();

export function connectedByOthers(isRecent = false): Error {
  const failure = refusal(isRecent ? JUST_NOW : MEANWHILE);
  failures.set(failure, { isRecent });
  return failure;
}
/** Undefined if the failure has another reason. */
export const asConnectedByOthers = (failure: unknown) => failures.get(failure as object);
