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
  const onTop = document.querySelector('.q-dialog, .q-menu, .q-drawer__backdrop:not(.hidden)');
  if (onTop) {
    // An open question or menu is closed as by Escape.
    for (const type of ['keydown', 'keyup'])
      onTop.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { keyCode: 27, key: 'Escape' }));
    return;
  }
  const isBusy = document.getElementById('app')?.hasAttribute('inert');
  if (isBusy) return;
  const next = actions.toSorted((a, b) => a.priority - b.priority).at(-1);
  if (next) next.run();
  else history.back();
}
