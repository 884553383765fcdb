import { HttpFailure } from '@/common/api/http';
import { log } from '@/common/lib/log';

/**
 * Loaded only when needed, to keep the sign-in pages small. If an update has removed the file, the general failure
 * handler tells the user.
 */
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
 * Loads the code of the next screens while the user types, so that they open at once, even if the network fails. Loads
 * one file after the other, so that typing is not delayed.
 */
export function fetchWhileTyping(findPreloaded: () => Promise<{ preloaded: readonly Fetch[] }>): void {
  async function fetchAll(): Promise<void> {
    await findLoginService();
    for (const fetch of (await findPreloaded()).preloaded) await fetch();
  }
  setTimeout(() => void fetchAll().catch(log.debug), 1000);
}
