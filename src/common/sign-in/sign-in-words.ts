import { hasStatus, type HttpFailure } from '@/common/api/http';

/** The reason why a sign-in has failed, if possible in the cloud's own words. */
export function signInWords(failure: unknown): string {
  if (typeof failure === 'string') return failure;
  const { status, data } = failure as Partial<HttpFailure>;
  const { error } = (data ?? {}) as { error?: unknown };
  if (error && typeof error === 'string') return error;
  if (hasStatus(failure, 401, 403)) return 'Invalid Login';
  return status === -1 ? 'Connection Error' : 'The cloud is in trouble. Try again in a few minutes.';
}
