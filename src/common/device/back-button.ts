import { onScopeDispose } from 'vue';

interface BackAction {
  readonly priority: number;
  readonly run: () => unknown;
}
const actions: BackAction[] = [];

/**
 * Sets the action of the phone's back button while a component exists. Of several actions, only the one with the
 * highest priority runs.
 */
export function useBackButton(priority: number, run: () => unknown): void {
  const action = { priority, run };
  actions.push(action);
  onScopeDispose(() => void actions.splice(actions.indexOf(action), 1));
}

/**
 * Called by the device's adapter. Of actions with equal priority the newest runs. Without any, goes back to the
 * previous screen.
 */
export function pressBack(): void {
  // The busy overlay covers everything else, and some have a button that ends the waiting.
  const wayOut = document.querySelector<HTMLElement>('.q-loading button');
  if (wayOut) {
    wayOut.click();
    return;
  }
  const onTop = document.querySelector('.q-loading, .q-dialog, .q-menu, .q-drawer__backdrop:not(.hidden)');
  if (onTop) {
    // Dialogs, menus and the busy overlay are closed as by Escape.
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
