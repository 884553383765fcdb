import type { VideoVerification } from '@/common/api/video';
import { tabStore } from '@/common/device/tab-store';
import { screenLeft } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';

/** On this screen somebody else speaks. Once the user goes on, whoever is signed in does again, or nobody. */
function speakWith(token?: string): void {
  if (!token || token === UserService.auth_token) return;
  UserService.auth_token = token;
  void screenLeft().then(() => {
    UserService.auth_token = tabStore.get('auth_token');
  });
}

/** With a secure id the dealer speaks to the central station. */
export const speakForDealer = ({ master_identifiers }: VideoVerification['dealer']): void =>
  speakWith(master_identifiers.find(({ primary }) => primary)?.authentication_token);

const LINK = 'video_link';
/** A link's token leaves the address, and a reload or "Back" needs it again. `vv` says which link it was. */
export const noteLink = (vv: string | undefined, token: string): void =>
  tabStore.set(LINK, JSON.stringify({ vv, token }));
/** False if no link has led there. */
export function speakForLink(vv?: string): boolean {
  const link = JSON.parse(tabStore.get(LINK) ?? '{}');
  if (!link.token || link.vv !== vv) return false;
  speakWith(link.token);
  return true;
}
