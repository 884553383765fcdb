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

export function closeStanding(message: Standing): void {
  standingMessages.list = standingMessages.list.filter((one) => one !== message);
}

const isHidden = () => scrollY > 0 || document.querySelector('.q-dialog') !== null;
/** A save closes its screen within this time, and the next one begins at its top. */
const SCREEN_CHANGES = 1000;

/** On a small screen, a toast that stays would cover the buttons that it speaks of. */
export function showStandingOnPage(): void {
  showStanding(async (message) => {
    const others = standingMessages.list.filter((one) => one.message !== message.message);
    standingMessages.list = [message, ...others];
    await wait(SCREEN_CHANGES);
    const isOpen = standingMessages.list.some((one) => one.message === message.message);
    if (isOpen && isHidden()) Popups.toast(message.message, message.type); // passes by itself
  });
}
