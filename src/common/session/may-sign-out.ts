import { askOnArrival } from '@/common/forms/ask-on-arrival';
import { hasFailedText } from '@/common/forms/failed-saves';
import { isAtWork } from '@/common/lib/hold-page';
import { wait } from '@/common/lib/wait';
import { alerts } from '@/common/ui/alerts';
import { mayEnd } from '@/common/ui/leaving';
import { watch } from 'vue';

/** Tell whether something waits to be sent that the next sign-in does not bring back. */
export const lostAtSignOut = new Set<() => boolean>();

/** Whether a sign-out would end work, on whatever screen it was begun, or drop what waits to be sent or saved again. */
const wouldLose = () => isAtWork() || hasFailedText() || [...lostAtSignOut].some((isLost) => isLost());
const LOOK = 300;

/**
 * To be called before the user signs out. Asks about unsaved text, and then about all that is still being sent. That
 * question closes once everything has arrived. If something fails before that, the user stays, and reads what.
 */
export async function maySignOut(): Promise<boolean> {
  if (!(await mayEnd())) return false;
  if (!wouldLose()) return true;
  let hasFailed = false;
  const stop = watch(
    () => alerts.at(-1),
    (told) => (hasFailed ||= told !== undefined && told.type !== 'success' && told.type !== 'info'),
    { flush: 'sync' }, // later it has been taken away to be shown
  );
  let isOpen = true;
  async function untilSent(): Promise<void> {
    while (isOpen && wouldLose() && !hasFailed) await wait(LOOK);
  }
  const text = 'Something is still being sent, or could not be saved yet. If you leave now, it may be lost.';
  let isAnswered = true;
  const withdrawn = () => (isAnswered = false); // another screen closes it, too
  const how = { danger: true, cancel: 'Stay', until: untilSent(), withdrawn };
  const isMeant = await askOnArrival('Leave Now?', text, 'Leave', how);
  isOpen = false;
  stop();
  return isAnswered || hasFailed ? isMeant : maySignOut();
}
