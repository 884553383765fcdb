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
  // The busy overlay lies above all else. Some work has a way out of the wait.
  const wayOut = document.querySelector<HTMLElement>('.q-loading button');
  if (wayOut) {
    wayOut.click();
    return;
  }
  const onTop = document.querySelector('.q-loading, .q-dialog, .q-menu, .q-drawer__backdrop:not(.hidden)');
  if (onTop) {
    // What lies over the screen is closed as by Escape: a question, a menu, a wait.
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
