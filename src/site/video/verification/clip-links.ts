/*
 * Turns a clip and the details of its system into a title and a mail link.
 */
import type { VideoVerification } from '@/common/api/video';
import type { Clip } from './clips';

export function accountOf({ panels }: VideoVerification): string {
  const { account_prefix, account_number } = panels[0] ?? {};
  // Empty parts are dropped, so no stray dash remains: 1 and 5022 give "1-5022", 5022 alone gives
  // "5022".
  return [account_prefix, account_number].filter(Boolean).join('-');
}

/** The full name of a clip, for use outside of the list of clips. */
export function titleOf({ camera_name, time }: Clip, info: VideoVerification): string {
  const system = [accountOf(info), info.control_system.name].filter(Boolean).join(' - ');
  return `${info.customer.name} : ${system}, ${camera_name} - ${time}`;
}

export function mailOf(clip: Clip, info: VideoVerification): string {
  // Unencoded, a `&` or `#` in a name would cut the subject short.
  const [subject, body] = [`Clip for ${titleOf(clip, info)}`, clip.url].map(encodeURIComponent);
  return `mailto:${info.customer.email ?? ''}?subject=${subject}&body=${body}`;
}
