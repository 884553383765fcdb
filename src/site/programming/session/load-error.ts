/*
 * Turns a failed reading of the programming into a sentence for the user, chosen by the error code
 * of the panel's job.
 */
import type { JobAnswer } from '@/common/api/jobs';
import { ERROR_CODES } from '@/common/config/panel-connection';

const REASONS: Readonly<Record<string, string>> = {
  [ERROR_CODES.CONNECTION_TIMED_OUT]: 'The panel did not answer in time. Try again in a few minutes.',
  [ERROR_CODES.INVALID_ACCOUNT_NUMBER]: 'The panel has another account number than the settings of the system.',
  [ERROR_CODES.INVALID_REMOTE_KEY]: 'The panel has another remote key than the settings of the system.',
};

/** Why the programming could not be read, if the panel has told the reason. */
export function reasonOf(failure: unknown): string {
  // The failure can be anything that was thrown. One of another shape, or undefined, has no code
  // and leads to the general sentence.
  const code = (failure as Partial<JobAnswer> | undefined)?.job?.details?.code;
  return REASONS[code ?? ''] ?? 'The programming could not be read. Nothing on the panel has changed.';
}
