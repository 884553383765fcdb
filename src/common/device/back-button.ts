import { onScopeDispose } from 'vue';

interface BackAction {
  readonly priority: number;
  readonly run: () => unknown;
}
const actions: BackAction[] = [];

/** What the phone's own back button does while a screen is open. Of several the highest priority acts alone. */
export function useBackButton(priority: number, run: () => unknown): void {
  const action = { priority, run };
  actions.push(action);
  onScopeDispose(() => void actions.splice(actions.indexOf(action), 1));
}

/** Called by the device's adapter. Of equal ones the newest acts; without any the screen before opens. */
export function pressBack(): void {
  const dialog = document.querySelector('.q-dialog');
  if (dialog) {
    // An open question is answered as by Escape.
    for (const type of ['keydown', 'keyup'])
      dialog.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { keyCode: 27, key: 'Escape' }));
    return;
  }
  const next = actions.toSorted((a, b) => a.priority - b.priority).at(-1);
  if (next) next.run();
  else history.back();
}
