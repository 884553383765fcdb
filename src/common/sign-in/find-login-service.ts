import { HttpFailure } from '@/common/api/http';
import { log } from '@/common/lib/log';

/** The sign-in pages open without it. */
export const findLoginService = () =>
  import('./login-service').then(
    ({ LoginService }) => LoginService,
    () => Promise.reject(new HttpFailure(-1)),
  );

type Fetch = () => Promise<unknown>;

/**
 * Code that comes while the user types, so that it is there when they are in, and when the signal goes. One after the
 * other, so that typing goes on.
 */
export function fetchWhileTyping(findBehind: () => Promise<{ behind: readonly Fetch[] }>): void {
  async function fetchAll(): Promise<void> {
    await findLoginService();
    for (const fetch of (await findBehind()).behind) await fetch();
  }
  setTimeout(() => void fetchAll().catch(log.debug), 1000);
}
