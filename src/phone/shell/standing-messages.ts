import { wait } from '@/common/lib/wait';
import { service } from '@/common/lib/service';
import { Popups, showStanding, type Standing } from '@/common/ui/popups';

/** The messages that stay until the user closes them. Every screen shows them above its content. */
class StandingMessages {
  list: readonly Standing[] = [];
  signedOut(): void {
    this.list = [];
  }
}
export const standingMessages = service(StandingMessages);

export function closeStanding({ message }: Standing): void {
  standingMessages.list = standingMessages.list.filter((one) => one.message !== message);
}

const isHidden = () => scrollY > 0 || document.querySelector('.q-dialog') !== null;
/** A save closes its screen within this time, and the next one begins at its top. */
const SCREEN_CHANGES = 1000;

/** On a small screen, a toast that stays would cover the buttons that it speaks of. */
export function showStandingOnPage(): void {
  showStanding(async (message) => {
    closeStanding(message);
    standingMessages.list = [message, ...standingMessages.list];
    void message.until?.finally(() => closeStanding(message));
    await wait(SCREEN_CHANGES);
    const isOpen = standingMessages.list.some((one) => one.message === message.message);
    if (isOpen && isHidden()) Popups.toast(message.message, message.type); // passes by itself
  });
}
