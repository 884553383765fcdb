import type { HttpFailure } from '@/common/api/http';

/** Why a sign-in did not work: in the cloud's own words where it has any. */
export function signInWords(failure: unknown): string {
  if (typeof failure === 'string') return failure;
  const { status, data } = failure as Partial<HttpFailure>;
  const { error } = (data ?? {}) as { error?: unknown };
  if (error && typeof error === 'string') return error;
  return status === -1 ? 'Connection Error' : 'Invalid Login';
}
