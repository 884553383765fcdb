/*
 * Collects the digits of a PIN and acts as soon as the sixth is there. The watcher on `pin` then
 * either stores the new PIN and closes to the settings, or compares the typed one with the stored
 * sign-in and enters with its token. Too many wrong tries, or a refused token, lead to the
 * password screen.
 */
import { log } from '@/common/lib/log';
import { useStates } from '@/common/router/use-states';
import { Popups } from '@/common/ui/popups';
import { ref, watch } from 'vue';
import { wrongPins, readSignIn, signInState, storeSignIn } from './stored-sign-in';
import { enterWithToken, signInMessage } from './sign-in';

export const PIN_LENGTH = 6;

/** The PIN screen: the user chooses a new PIN (`isNew`), or signs in with the stored one. */
export function usePin(isNew: boolean) {
  const states = useStates();
  const pin = ref('');
  const refusal = ref('');

  async function choose(): Promise<void> {
    try {
      await storeSignIn({ pin: pin.value });
    } catch (failure) {
      log.error(failure);
      pin.value = '';
      refusal.value = 'The PIN could not be stored';
      return;
    }
    await states.closeTo('dealer.settings');
  }

  async function toPassword(title: string, text: string): Promise<void> {
    // Set before the login screen opens, as its `start()` would otherwise offer the sensor or the
    // PIN again.
    signInState.needsPassword = true;
    await Popups.tell(title, text);
    await states.go('login');
  }

  const lock = () => toPassword('PIN Locked', 'Please sign in with your password.');

  async function enter(typed: string): Promise<void> {
    pin.value = '';
    // Checked before the comparison, so after ten wrong tries even the right PIN is not accepted.
    if (wrongPins.areTooMany()) return lock();
    const stored = await readSignIn();
    // A missing stored sign-in counts as a wrong PIN too. The ninth miss only shows the refusal,
    // the tenth locks.
    if (stored?.pin !== typed) {
      refusal.value = 'Incorrect PIN, please try again';
      return wrongPins.add() ? lock() : undefined;
    }
    try {
      if (await enterWithToken(stored)) return;
      await toPassword('Password has changed!', 'Returning to login page, must login standard way.');
    } catch (failure) {
      refusal.value = signInMessage(failure);
    }
  }

  watch(pin, (typed) => {
    // An empty value is passed over, because `enter` and `choose` empty the pin themselves and
    // their refusal must stay readable.
    if (typed) refusal.value = '';
    if (typed.length === PIN_LENGTH) return isNew ? choose() : enter(typed);
    return undefined;
  });

  return {
    pin,
    refusal,
    press(digit: number): void {
      if (pin.value.length < PIN_LENGTH) pin.value += digit;
    },
    erase(): void {
      pin.value = pin.value.slice(0, -1);
    },
  };
}
