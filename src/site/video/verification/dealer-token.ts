import type { VideoVerification } from '@/common/api/video';
import { tabStore } from '@/common/device/tab-store';
import { screenLeft } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';

/**
 * Replaces the session's token as long as this page is open. After that, the signed-in user's token returns, if there
 * is one.
 */
function switchToken(token?: string): void {
  if (!token || token === UserService.auth_token) return;
  UserService.auth_token = token;
  void screenLeft().then(() => {
    UserService.auth_token = tabStore.get('auth_token');
  });
}

/** The central station uses the dealer's token, which belongs to the primary secure id. */
export const switchToDealerToken = ({ master_identifiers }: VideoVerification['dealer']): void =>
  switchToken(master_identifiers.find(({ primary }) => primary)?.authentication_token);

const LINK = 'video_link';
/**
 * Keeps the token of a link. It is removed from the address, but needed again after a reload or "Back". `vv` tells
 * links apart.
 */
export const keepLinkToken = (vv: string | undefined, token: string): void =>
  tabStore.set(LINK, JSON.stringify({ vv, token }));
/** Uses the token of the link that led here. Returns false if there was no such link. */
export function switchToLinkToken(vv?: string): boolean {
  const link = JSON.parse(tabStore.get(LINK) ?? '{}');
  if (!link.token || link.vv !== vv) return false;
  switchToken(link.token);
  return true;
}
