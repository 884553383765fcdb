import type { VideoVerification } from '@/common/api/video';
import { screenLeft } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';

/** With a secure id the dealer speaks to the central station. Whoever was signed in is again once they go on. */
export function speakForDealer({ master_identifiers }: VideoVerification['dealer']): void {
  const token = master_identifiers.find(({ primary }) => primary)?.authentication_token;
  const own = UserService.auth_token;
  if (!token || token === own) return;
  UserService.auth_token = token;
  void screenLeft().then(() => {
    if (UserService.auth_token === token) UserService.auth_token = own;
  });
}
