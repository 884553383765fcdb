import { log } from '@/common/lib/log';
import { type Alert, alerts } from './alerts';

/** The user backed out, or left the screen that asked: nothing to tell. */
const SILENT: unknown[] = ['USER_CANCELLED', 'STALE_STATE_CALL'];
export const isSilent = (failure: unknown): boolean => SILENT.includes(failure);

const words = new WeakMap<object, string>();

/** What the user hears should this fail, from whoever tells the failure in the end. The innermost words hold. */
export async function named<T>(text: string, work: Promise<T>): Promise<T> {
  try {
    return await work;
  } catch (failure) {
    if (isSilent(failure)) throw failure;
    const told = typeof failure === 'object' && failure ? failure : new Error(String(failure));
    if (!words.has(told)) words.set(told, text);
    throw told;
  }
}

/** "Error removing zone: FRONT DOOR". Without a reason or a name the words stand alone. */
export const withReason = (text: string, reason?: string | null): string =>
  [text, reason?.trim()].filter(Boolean).join(': ');

/** For what can't be done: the user hears these words alone. */
export function refusal(text: string): Error {
  const failure = new Error(text);
  words.set(failure, text);
  return failure;
}

/** Somebody expected that it may fail: no fault of the program. */
export const isNamed = (failure: unknown): boolean => words.has(failure as object);

/** The words of `named` come first. Without any the failure is for the log alone. */
export function tell(json: unknown, otherwise?: string, more?: Pick<Alert, 'title' | 'stays' | 'action'>): void {
  if (isSilent(json)) return;
  const text = words.get(json as object) ?? otherwise;
  if (text) alerts.push({ type: 'error', text, json, ...more });
  else log.error(json);
}
