import { onScopeDispose } from 'vue';
import { Popups } from './popups';

interface Typed {
  /** It holds text that nobody has saved. */
  readonly isUnsaved: () => boolean;
  /** The user gives it up. */
  readonly discard: () => void;
}
const open = new Set<Typed>();

let question: Promise<boolean> | undefined;
/** However often the user tries to leave, there is one question. */
function ask(): Promise<boolean> {
  question ??= Popups.confirm('Discard Changes?', 'What you changed here is not saved yet.', 'Discard', {
    danger: true,
    cancel: 'Keep Editing',
  }).finally(() => {
    question = undefined;
  });
  return question;
}

/**
 * Before a screen, an editor or a record makes place for another: true when nothing would be lost, or it may be.
 * Without an argument it asks for all that is open.
 */
export async function mayLeave(isUnsaved?: () => boolean): Promise<boolean> {
  const unsaved = [...open].filter((typed) => typed.isUnsaved());
  if (!(isUnsaved ? isUnsaved() : unsaved.length)) return true;
  const isGivenUp = await ask();
  // A change of screen may ask again, when it leads elsewhere in the end.
  if (isGivenUp && !isUnsaved) for (const typed of unsaved) typed.discard();
  return isGivenUp;
}

/** As long as this component lives, no change of screen and no reload drops its unsaved changes without a question. */
export function guardUnsaved(isUnsaved: () => boolean, discard: () => void = () => {}): void {
  const typed = { isUnsaved, discard };
  open.add(typed);
  // By hand: each first screen asks `mayLeave`, and would bring VueUse along.
  const warn = (event: Event) => {
    if (isUnsaved()) event.preventDefault();
  };
  addEventListener('beforeunload', warn);
  onScopeDispose(() => {
    open.delete(typed);
    removeEventListener('beforeunload', warn);
  });
}

/** The same for a form. After `form.pristine()` nothing is asked: call it after a save, and where "Cancel" leads away. */
export const keepUnsaved = (form: { readonly dirty: boolean; pristine(): void }): void =>
  guardUnsaved(
    () => form.dirty,
    () => form.pristine(),
  );
