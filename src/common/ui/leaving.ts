import { onScopeDispose } from 'vue';
import { useEventListener } from '@vueuse/core';
import { Popups } from './popups';

/** What is open and may hold typed text that nobody has saved. */
const open = new Set<() => boolean>();
const hasUnsaved = () => [...open].some((isUnsaved) => isUnsaved());

const ask = () =>
  Popups.confirm('Unsaved Changes', 'What you changed here is not saved.', 'Discard Changes', {
    danger: true,
    cancel: 'Keep Editing',
  });

/** Before a screen, an editor or a record makes place for another: true when nothing would be lost, or it may be. */
export async function mayLeave(isUnsaved: () => boolean = hasUnsaved): Promise<boolean> {
  return !isUnsaved() || ask();
}

/** As long as this component lives, no change of screen and no reload drops its unsaved changes without a question. */
export function guardUnsaved(isUnsaved: () => boolean): void {
  open.add(isUnsaved);
  onScopeDispose(() => open.delete(isUnsaved));
  useEventListener('beforeunload', (event) => {
    if (isUnsaved()) event.preventDefault();
  });
}
