import { hasUnsavedChanges, mayEnd } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { isFree } from './new-version';

/** Tell whether something waits to be sent that the next sign-in does not bring back. */
export const lostAtSignOut = new Set<() => boolean>();

/**
 * To be called before the user signs out. Also asks about work in the background, which would end with the session:
 * updates of many systems, a panel replacement, photos that were not sent yet.
 */
export async function maySignOut(): Promise<boolean> {
  if (!(await mayEnd())) return false;
  const isKept = ![...lostAtSignOut].some((isLost) => isLost());
  if (hasUnsavedChanges() || (isFree() && isKept)) return true; // `mayEnd` has already asked about unsaved text
  const text = 'Something is still being sent, or waits to be sent again. If you leave now, it may be lost.';
  return Popups.confirm('Leave Now?', text, 'Leave', { danger: true, cancel: 'Stay' });
}
