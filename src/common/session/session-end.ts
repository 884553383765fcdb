import { hasStatus } from '@/common/api/http';
import { AboutMeV2API } from '@/common/api/sign-in';
import { appProperties } from '@/common/config/app-properties';
import { states } from '@/common/router/current';
import { isChangingPassword } from './password';
import { UserService } from './user-service';
import { endSession } from './way-back';

async function check(): Promise<boolean> {
  const isStillIn = UserService.holdSession();
  try {
    await AboutMeV2API.get({ auth_token: UserService.auth_token });
  } catch (failure) {
    if (isStillIn() && hasStatus(failure, 401)) {
      endSession();
      await states.go(appProperties.type === 'fieldkit' ? 'login' : 'page.login', {}, { replace: true });
    }
  }
  return !isStillIn();
}

let checking: Promise<boolean> | undefined;

/**
 * A service refused the session's token. Some know logins of their own, so the cloud says whether the session is over.
 * Then the user is led to the sign-in page, before any screen tells of a failure.
 */
export async function isSessionOver(): Promise<boolean> {
  if (isChangingPassword()) return false; // a new session is about to begin
  checking ??= check().finally(() => {
    checking = undefined;
  });
  return checking;
}
