import { useStates } from '@/common/router/use-states';
import { Popups } from '@/common/ui/popups';
import { ref, watch } from 'vue';
import { misses, readRow, run, writeRow } from './kept-sign-in';
import { enterWithToken, wordsFor } from './sign-in';

export const PIN_LENGTH = 6;

/** Six digits: to choose them (`isNew`), or to sign in with them. */
export function usePin(isNew: boolean) {
  const states = useStates();
  const pin = ref('');
  const refusal = ref('');

  async function choose(): Promise<void> {
    await writeRow({ pin: pin.value });
    await states.closeTo('dealer.settings');
  }

  async function toPassword(title: string, text: string): Promise<void> {
    run.needsPassword = true;
    await Popups.tell(title, text);
    await states.go('login');
  }

  const lock = () => toPassword('PIN Locked', 'Please sign in with your password.');

  async function enter(typed: string): Promise<void> {
    pin.value = '';
    if (misses.areTooMany()) return lock();
    const row = await readRow();
    if (row?.pin !== typed) {
      refusal.value = 'Incorrect PIN, please try again';
      return misses.add() ? lock() : undefined;
    }
    try {
      if (await enterWithToken(row)) return;
      await toPassword('Password has changed!', 'Returning to login page, must login standard way.');
    } catch (failure) {
      refusal.value = wordsFor(failure);
    }
  }

  watch(pin, (typed) => {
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
