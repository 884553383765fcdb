import { hasStatus } from '@/common/api/http';
import { AboutMeV2API } from '@/common/api/sign-in';
import { appProperties } from '@/common/config/app-properties';
import { tabStore } from '@/common/device/tab-store';
import { log } from '@/common/lib/log';
import { states } from '@/common/router/current';
import { UserService } from './user-service';
import { storeUntilSignIn } from './new-version';
import { endSession } from './return-place';

/** Unsaved text is kept for the same user's next sign-in. */
export async function leadToSignIn(): Promise<void> {
  endSession();
  const isPhone = appProperties.type === 'fieldkit';
  await states.go(isPhone ? 'login' : 'page.login', {}, { replace: true });
  if (isPhone) storeUntilSignIn().catch(log.debug); // a browser that can't encrypt stores nothing
}

async function check(): Promise<boolean> {
  const isStillIn = UserService.holdSession();
  try {
    await AboutMeV2API.get({ auth_token: UserService.auth_token });
  } catch (failure) {
    if (isStillIn() && hasStatus(failure, 401)) {
      const own = tabStore.get('auth_token');
      // If the ended token came from a central station's link, the signed-in user's own session is used again.
      if (own && own !== UserService.auth_token) UserService.auth_token = own;
      else await leadToSignIn();
    }
  }
  return !isStillIn();
}

let renewals = 0;
/**
 * To be put around a change of password, which replaces the session. A refusal of the old token meanwhile does not mean
 * that the session has ended.
 */
export async function whileRenewed<T>(renew: () => Promise<T>): Promise<T> {
  renewals++;
  try {
    return await renew();
  } finally {
    renewals--;
  }
}

let checking: Promise<boolean> | undefined;

/**
 * To be called when a service has refused the session's token. Some services have their own logins, so this asks the
 * cloud whether the session has ended. If so, leads the user to the sign-in page, before any screen shows the failure.
 */
export async function isSessionOver(): Promise<boolean> {
  if (renewals) return false;
  checking ??= check().finally(() => {
    checking = undefined;
  });
  return checking;
}
