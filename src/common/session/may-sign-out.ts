import { isTyped, mayEnd } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { isFree } from './new-version';

/**
 * Before the user signs out. What goes on or waits behind other screens ends with the session, too: updates of many
 * systems, a panel that takes over the programming of another one, photos that did not get through.
 */
export async function maySignOut(): Promise<boolean> {
  if (!(await mayEnd())) return false;
  if (isTyped() || isFree()) return true; // what is typed was asked about
  const text = 'Something is still being sent, or waits to be sent again. If you leave now, it may be lost.';
  return Popups.confirm('Leave Now?', text, 'Leave', { danger: true, cancel: 'Stay' });
}
