import { log } from '@/common/lib/log';
import { type Alert, alerts } from './alerts';

/** Not really failures: the user cancelled, or has left the screen that made the call. They are never shown. */
const SILENT: unknown[] = ['USER_CANCELLED', 'STALE_STATE_CALL'];
export const isSilent = (failure: unknown): boolean => SILENT.includes(failure);

/** Failures with the message that `named` gave them. */
const words = new WeakMap<object, string>();

/**
 * Gives a piece of work the message that the user sees if it fails. The failure travels on with it, and whoever catches
 * it in the end shows it by `showFailure`. If several calls of `named` lie around each other, the innermost message is shown.
 */
export async function named<T>(text: string, work: Promise<T>): Promise<T> {
  try {
    return await work;
  } catch (failure) {
    if (isSilent(failure)) throw failure;
    const error = typeof failure === 'object' && failure ? failure : new Error(String(failure));
    if (!words.has(error)) words.set(error, text);
    throw error;
  }
}

/**
 * Like `named`, for what must not fail unnoticed, like a deletion: nothing on the screen looks wrong then, and its user may be
 * elsewhere. So the message says in a title what it is about, and stays.
 */
export async function namedFor(title: string, text: string, work: Promise<unknown>): Promise<void> {
  await named(text, work).catch((failure) => {
    showFailure(failure, undefined, { title, stays: true });
    throw 'STALE_STATE_CALL';
  });
}

/** "Error removing zone: FRONT DOOR", or "Error removing zone" where there is no reason. */
export const withReason = (text: string, reason?: string | null): string =>
  [text, reason?.trim()].filter(Boolean).join(': ');

/** A failure of our own making, for something that can't be done. The user sees just this text. */
export function refusal(text: string): Error {
  const failure = new Error(text);
  words.set(failure, text);
  return failure;
}

/** Whether the failure has a message from `named` or `refusal`. One without any is a fault of the program. */
export const isNamed = (failure: unknown): boolean => words.has(failure as object);

/** Shows a failure with its message from `named`, else with `otherwise`. Without either it only goes into the log. */
export function showFailure(
  failure: unknown,
  otherwise?: string,
  more?: Pick<Alert, 'title' | 'stays' | 'action' | 'closed'>,
): void {
  if (isSilent(failure)) return;
  const text = words.get(failure as object) ?? otherwise;
  if (text) alerts.push({ type: 'error', text, json: failure, ...more });
  else log.error(failure);
}
