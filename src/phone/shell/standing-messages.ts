import { wait } from '@/common/lib/wait';
import { service } from '@/common/lib/service';
import { Popups, type Standing } from '@/common/ui/popups';

interface Message extends Standing {
  /** The name of the system that it is about. */
  readonly about?: string;
}
/** The messages that stay until the user closes them. Every screen shows them above its content. */
class StandingMessages {
  list: readonly Message[] = [];
  signedOut(): void {
    this.list = [];
  }
}
export const standingMessages = service(StandingMessages);

export function closeStanding({ message }: Standing): void {
  standingMessages.list = standingMessages.list.filter((one) => one.message !== message);
}

const isOpen = ({ message }: Standing) => standingMessages.list.some((one) => one.message === message);
const isHidden = () => scrollY > 0 || document.querySelector('.q-dialog') !== null;
/** By then a toast has passed by itself. */
const TOAST_PASSES = 6000;
/** Ends once the message on the page can be seen, so that it is never there twice. */
async function untilSeen(message: Standing): Promise<void> {
  const end = Date.now() + TOAST_PASSES;
  while (isOpen(message) && isHidden() && Date.now() < end) await wait(200);
}

/** A save closes its screen within this time, and the next one begins at its top. */
const SCREEN_CHANGES = 1000;

/** On a small screen, a toast that stays would cover the buttons that it speaks of. */
export async function showOnPage(message: Message): Promise<void> {
  closeStanding(message);
  standingMessages.list = [message, ...standingMessages.list];
  void message.until?.finally(() => closeStanding(message));
  await wait(SCREEN_CHANGES);
  if (isOpen(message) && isHidden()) Popups.toast(message.message, message.type, { until: untilSeen(message) });
}
