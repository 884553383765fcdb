import { hasStatus } from '@/common/api/http';
import { AboutMeV2API } from '@/common/api/sign-in';
import { appProperties } from '@/common/config/app-properties';
import { tabStore } from '@/common/device/tab-store';
import { states } from '@/common/router/current';
import { UserService } from './user-service';
import { endSession } from './way-back';

/** What was typed waits for the same person. */
export async function leadToSignIn(): Promise<void> {
  endSession();
  await states.go(appProperties.type === 'fieldkit' ? 'login' : 'page.login', {}, { replace: true });
}

async function check(): Promise<boolean> {
  const isStillIn = UserService.holdSession();
  try {
    await AboutMeV2API.get({ auth_token: UserService.auth_token });
  } catch (failure) {
    if (isStillIn() && hasStatus(failure, 401)) {
      const own = tabStore.get('auth_token');
      // Where a central station's link speaks, it is the link that has ended: from now on its reader does.
      if (own && own !== UserService.auth_token) UserService.auth_token = own;
      else await leadToSignIn();
    }
  }
  return !isStillIn();
}

let renewals = 0;
/** A new password ends the session, and a new one begins: that the old one is refused meanwhile says nothing. */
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
 * A service refused the session's token. Some know logins of their own, so the cloud says whether the session is over.
 * Then the user is led to the sign-in page, before any screen tells of a failure.
 */
export async function isSessionOver(): Promise<boolean> {
  if (renewals) return false;
  checking ??= check().finally(() => {
    checking = undefined;
  });
  return checking;
}
