import { HttpFailure } from '@/common/api/http';
import { log } from '@/common/lib/log';

/** The sign-in pages open without it. Where an update has removed it, whoever reports failures says so. */
export const findLoginService = () =>
  import('./login-service').then(
    ({ LoginService }) => LoginService,
    async (failure) => {
      const asking = import('@/common/session/new-version').then(({ isOutdated }) => isOutdated());
      throw (await asking.catch(() => false)) ? failure : new HttpFailure(-1);
    },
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
