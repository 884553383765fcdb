import { checkPlain } from '@/common/lib/check-plain';
import { screenLeft, stateChange, states } from '@/common/router/current';
import type { GoOptions, StateChange } from '@/common/router/router';
import { onScopeDispose, shallowRef, watch, watchPostEffect } from 'vue';
import { isAsking, Popups } from './popups';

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
const ENDING: Question = { ...SAVING, text: 'Your changes are still being saved. If you leave now, they may be lost.' };

/** How typed text finds back to where it was typed: after a session ended, or when a save failed behind the user's back. */
export interface Keep {
  /** Tells it from all else on its screen. */
  readonly name: () => string;
  /** As plain data: it may outlast a reload of the page. */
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
async function askWhileSaving(isSaving: () => boolean, words: Question): Promise<boolean | undefined> {
  let stop = () => {};
  let hasEnded = false;
  const end = new Promise<void>((done) => {
    stop = watch(isSaving, () => {
      if (!document.querySelector('.q-dialog--modal')) return; // it was answered, and is just fading
      hasEnded = true;
      done();
    });
  });
  const mayGo = await ask(words, end);
  stop();
  return mayGo || !hasEnded ? mayGo : undefined;
}

/**
 * Before a screen, an editor or a record makes place for another: true when nothing would be lost, or it may be.
 * Without its question it asks for all that is open.
 */
export async function mayLeave(isUnsaved?: () => boolean, leading?: Leading, whileSaving = SAVING): Promise<boolean> {
  const unsaved = [...open].filter((one) => one.isUnsaved(leading));
  if (!(isUnsaved ? isUnsaved() : unsaved.length)) return true;
  // A save that waits for an answer ends with its question: nothing of it goes on behind the user's back.
  const isStuck = isAsking() && !question;
  const saving = isStuck ? undefined : unsaved.find((one) => one.isSaving?.())?.isSaving;
  const isGivenUp = saving ? await askWhileSaving(saving, whileSaving) : await ask(DISCARD);
  if (isGivenUp === undefined) return mayLeave(isUnsaved, leading, whileSaving);
  // A change of screen may ask again, when it leads elsewhere in the end.
  if (isGivenUp && !isUnsaved) for (const typed of unsaved) typed.discard?.();
  return isGivenUp;
}

/** Before the session ends, or the whole window leaves. */
export const mayEnd = (): Promise<boolean> => mayLeave(undefined, undefined, ENDING);

/** Something would be lost if this screen made place. */
export const isTyped = (): boolean => [...open].some(({ isUnsaved }) => isUnsaved());

type Kept = ReadonlyMap<string, readonly unknown[]>;
const kept = shallowRef(new Map<string, readonly unknown[]>());

/** All that was typed on this screen and is not saved, with what still waits for its place there. */
export function takeTyped(): Kept {
  const typed = new Map([...open].map(({ keep }) => [keep.name(), keep.take()]));
  for (const [name, waiting] of kept.value) typed.set(name, [...waiting, ...(typed.get(name) ?? [])]);
  if (import.meta.env.DEV) checkPlain(Object.fromEntries(typed), 'typed');
  return typed;
}

/** For the screen that opens next; without any, what nobody has asked for is dropped. */
export function giveBack(typed: Iterable<readonly [string, readonly unknown[]]> = []): void {
  kept.value = new Map(typed);
}

/** What the screen that is open by now has not asked for goes with it. */
export function dropWithScreen(waiting = kept.value): void {
  void screenLeft().then(() => {
    if (kept.value === waiting) giveBack(); // and not what waits for the next one
  });
}

/** A place with all that was typed there, as plain data. */
export interface NotedPlace extends Pick<StateChange, 'next' | 'nextParams'> {
  readonly typed: readonly (readonly [string, readonly unknown[]])[];
}
export const placeOf = (change = stateChange): NotedPlace => ({
  next: change?.next ?? '',
  nextParams: change?.nextParams ?? {},
  typed: [...takeTyped()],
});

export async function goBackTo({ next, nextParams, typed }: NotedPlace, options?: GoOptions): Promise<boolean> {
  giveBack(typed);
  const waiting = kept.value;
  const isThere = await states.go(next as 'login', nextParams, options);
  dropWithScreen(waiting);
  return isThere;
}

/** This place with all that is typed here. What it gives leads back there. */
export function notePlace(): (options?: GoOptions) => Promise<boolean> {
  const place = placeOf();
  return (options) => goBackTo(place, options);
}

/** What was typed there before, once. */
export function typedBefore<T>(name: string): readonly T[] {
  const typed = kept.value.get(name) ?? [];
  kept.value.delete(name);
  return typed as readonly T[];
}

let isWritten = false;
/** The page is about to be loaded anew, and what is typed outlasts that: only a save under way would be cut short. */
export const noteWritten = (now: boolean): void => {
  isWritten = now;
};

/** As long as this component lives, no change of screen and no reload drops its unsaved changes without a question. */
export function guardUnsaved(typed: Typed): void {
  const { isUnsaved, isSaving } = typed;
  open.add(typed);
  // By hand: each first screen asks `mayLeave`, and would bring VueUse along.
  const warn = (event: Event) => {
    if (isUnsaved() && (!isWritten || isSaving?.())) event.preventDefault();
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
