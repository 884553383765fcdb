import { screenLeft, stateChange, states } from '@/common/router/current';
import type { GoOptions } from '@/common/router/router';
import { onScopeDispose, shallowRef, watch, watchPostEffect } from 'vue';
import { Popups } from './popups';

/** The state that is to take the screen's place; none where the whole page goes. */
export interface Leading {
  readonly next: string;
  readonly nextParams: Readonly<Record<string, unknown>>;
}
type IsUnsaved = (leading?: Leading) => boolean;

interface Question {
  readonly title: string;
  readonly text: string;
  readonly ok: string;
  readonly cancel: string;
}
const DISCARD: Question = {
  title: 'Discard Changes?',
  text: 'What you changed here is not saved yet.',
  ok: 'Discard',
  cancel: 'Keep Editing',
};

const SAVING: Question = {
  title: 'Leave Now?',
  text: 'Your changes are still being saved. That goes on if you leave.',
  ok: 'Leave',
  cancel: 'Stay',
};

/** How typed text finds back to where it was typed: after a session ended, or when a save failed behind the user's back. */
export interface Keep {
  /** Tells it from all else on its screen. */
  readonly name: () => string;
  readonly take: () => readonly unknown[];
}
export interface Typed {
  /** It holds text that nobody has saved, and that would be lost on the way there. */
  readonly isUnsaved: IsUnsaved;
  readonly keep: Keep;
  /** The user gives it up. */
  readonly discard?: () => void;
  /** It is on its way to the cloud. */
  readonly isSaving?: () => boolean;
}
const open = new Set<Typed>();

let question: Promise<boolean> | undefined;
/** However often the user tries to leave, there is one question. */
function ask({ title, text, ok, cancel }: Question, until?: Promise<unknown>): Promise<boolean> {
  question ??= Popups.confirm(title, text, ok, { danger: true, cancel, until }).finally(() => {
    question = undefined;
  });
  return question;
}

/** Undefined when the save ended before the user had answered: what may be lost is another matter by then. */
async function askWhileSaving(isSaving: () => boolean): Promise<boolean | undefined> {
  let stop = () => {};
  let hasEnded = false;
  const end = new Promise<void>((done) => {
    stop = watch(isSaving, () => {
      if (!document.querySelector('.q-dialog--modal')) return; // it was answered, and is just fading
      hasEnded = true;
      done();
    });
  });
  const mayGo = await ask(SAVING, end);
  stop();
  return mayGo || !hasEnded ? mayGo : undefined;
}

/**
 * Before a screen, an editor or a record makes place for another: true when nothing would be lost, or it may be.
 * Without its question it asks for all that is open.
 */
export async function mayLeave(isUnsaved?: () => boolean, leading?: Leading): Promise<boolean> {
  const unsaved = [...open].filter((one) => one.isUnsaved(leading));
  if (!(isUnsaved ? isUnsaved() : unsaved.length)) return true;
  const saving = unsaved.find((one) => one.isSaving?.())?.isSaving;
  const isGivenUp = saving ? await askWhileSaving(saving) : await ask(DISCARD);
  if (isGivenUp === undefined) return mayLeave(isUnsaved, leading);
  // A change of screen may ask again, when it leads elsewhere in the end.
  if (isGivenUp && !isUnsaved) for (const typed of unsaved) typed.discard?.();
  return isGivenUp;
}

/** Something would be lost if this screen made place. */
export const isTyped = (): boolean => [...open].some(({ isUnsaved }) => isUnsaved());

type Kept = ReadonlyMap<string, readonly unknown[]>;
const kept = shallowRef(new Map<string, readonly unknown[]>());

/** All that was typed on this screen and is not saved. */
export const takeTyped = (): Kept => new Map([...open].map(({ keep }) => [keep.name(), keep.take()]));

/** For the screen that opens next; without any, what nobody has asked for is dropped. */
export function giveBack(typed: Kept = new Map()): void {
  kept.value = new Map(typed);
}

/** This place with all that is typed here. What it gives leads back there. */
export function notePlace(place = stateChange): (options?: GoOptions) => Promise<boolean> {
  const typed = takeTyped();
  return async (options) => {
    giveBack(typed);
    const isThere = await states.go(place!.next as 'login', place!.nextParams, options);
    void screenLeft().then(() => giveBack());
    return isThere;
  };
}

/** What was typed there before, once. */
export function typedBefore<T>(name: string): readonly T[] {
  const typed = kept.value.get(name) ?? [];
  kept.value.delete(name);
  return typed as readonly T[];
}

/** As long as this component lives, no change of screen and no reload drops its unsaved changes without a question. */
export function guardUnsaved(typed: Typed): void {
  const { isUnsaved } = typed;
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

/** What stands around typed text, like the dialog that was open: nobody is asked about it, but it waits along. */
export const keepToo = (name: string, take: () => readonly unknown[]): void =>
  guardUnsaved({ isUnsaved: () => false, keep: { name: () => name, take } });

interface Form<Edit> {
  readonly dirty: boolean;
  /** With changes in it, it is closed because they are on their way. */
  readonly isReadonly?: boolean;
  pristine(): void;
  edits(): Edit[];
  redo(edit: Edit): boolean;
}

const nameOf = (form: unknown) => `form ${String(form)}`;
/** Text waits for this form: one that opens by a button then opens by itself. */
export const isAwaited = (form: unknown): boolean => Boolean(kept.value.get(nameOf(form))?.length);

/** Opens a dialog by itself where text waits for it. Of several `things` the one that it belongs to, once it is there. */
export function openAwaited<T = void>(
  open: (thing: T) => unknown,
  formOf: (thing: T) => unknown,
  things: () => readonly T[] | undefined = () => [undefined as T],
): void {
  let last: Kept | undefined;
  watch(
    () => (kept.value === last ? [] : (things() ?? []).filter((thing) => isAwaited(formOf(thing)))),
    (awaited) => {
      if (!awaited.length) return;
      last = kept.value;
      void open(awaited[0]);
    },
    { immediate: true },
  );
}

/**
 * What stands in the fields of a form. Where one form serves several records, `of` says which: what was typed before
 * finds back to its own.
 */
export function fieldsOf<Edit>(form: Form<Edit>, of: () => unknown = () => ''): Keep {
  const name = () => nameOf(of());
  // A field comes with its record, or with what another one says.
  if (kept.value.size)
    watchPostEffect(() => {
      const edits = typedBefore<Edit>(name()).filter((edit) => !form.redo(edit));
      if (edits.length) kept.value.set(name(), edits);
    });
  return { name, take: () => form.edits() };
}

/** The same for a form. After `form.pristine()` nothing is asked: call it after a save, and where "Cancel" leads away. */
export const keepUnsaved = <Edit>(form: Form<Edit>, of?: () => unknown): void =>
  guardUnsaved({
    isUnsaved: () => form.dirty,
    keep: fieldsOf(form, of),
    discard: () => form.pristine(),
    isSaving: () => form.isReadonly === true && form.dirty,
  });
