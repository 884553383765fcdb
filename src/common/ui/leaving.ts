import { checkPlain } from '@/common/lib/check-plain';
import { screenLeft, stateChange, states } from '@/common/router/current';
import type { GoOptions, StateChange } from '@/common/router/router';
import { onScopeDispose, shallowRef, watch, watchPostEffect } from 'vue';
import { isAsking, openDialog, type OpenDialog, Popups } from './popups';

/** Where a change of screen leads. There is none when the whole page is closed or reloaded. */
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

/**
 * How unsaved text is put back into its fields when its screen opens again: after the end of a session, or after a save
 * that failed while the user was on another screen.
 */
export interface Keep {
  /** The key under which the text waits. No other text on the same screen has it. */
  readonly name: () => string;
  /** The text as plain data, because it may have to outlast a reload of the page. */
  readonly take: () => readonly unknown[];
}
/** A form, or anything else on the screen that the user edits and has to save. */
export interface UnsavedInput {
  /** Whether it holds changes that leaving the screen would drop. */
  readonly isUnsaved: IsUnsaved;
  readonly keep: Keep;
  /** Called when the user answers "Discard". */
  readonly discard?: () => void;
  /** Whether its changes are being sent to the cloud. */
  readonly isSaving?: () => boolean;
}
/** Everything on the open screen that `guardUnsaved` protects. */
const open = new Set<UnsavedInput>();

let question: Promise<boolean> | undefined;
/**
 * Asks the question. If it is open already, waits for the same answer: a second click on a link opens no second
 * question.
 */
function ask({ title, text, ok, cancel }: Question, until?: Promise<unknown>): Promise<boolean> {
  question ??= Popups.confirm(title, text, ok, { danger: true, cancel, until }).finally(() => {
    question = undefined;
  });
  return question;
}

/**
 * Asks while a save is running. Undefined if the save ends before the answer: the caller then checks again what is
 * unsaved.
 */
async function askWhileSaving(isSaving: () => boolean, words: Question): Promise<boolean | undefined> {
  let stop = () => {};
  let hasEnded = false;
  const end = new Promise<void>((done) => {
    stop = watch(isSaving, () => {
      if (!document.querySelector('.q-dialog--modal')) return; // the question was answered, and is fading out
      hasEnded = true;
      done();
    });
  });
  const mayGo = await ask(words, end);
  stop();
  return mayGo || !hasEnded ? mayGo : undefined;
}

/**
 * To be called before a screen, an editor or a record is replaced by another. True when there are no unsaved changes,
 * or the user gives them up. `isUnsaved` limits it to one form; else it is about everything on the screen.
 */
export async function mayLeave(isUnsaved?: () => boolean, leading?: Leading, whileSaving = SAVING): Promise<boolean> {
  const unsaved = [...open].filter((one) => one.isUnsaved(leading));
  if (!(isUnsaved ? isUnsaved() : unsaved.length)) return true;
  // A save that has itself asked the user something doesn't go on in the background: it ends when its question closes.
  const isStuck = isAsking() && !question;
  const saving = isStuck ? undefined : unsaved.find((one) => one.isSaving?.())?.isSaving;
  const isGivenUp = saving ? await askWhileSaving(saving, whileSaving) : await ask(DISCARD);
  if (isGivenUp === undefined) return mayLeave(isUnsaved, leading, whileSaving);
  // A change of screen may be redirected, and then comes here again: what was given up must not be asked for twice.
  if (isGivenUp && !isUnsaved) for (const typed of unsaved) typed.discard?.();
  return isGivenUp;
}

/** To be called before the session ends, or the window goes to another site. */
export const mayEnd = (): Promise<boolean> => mayLeave(undefined, undefined, ENDING);

/** Whether the screen holds unsaved changes. */
export const hasUnsavedChanges = (): boolean => [...open].some(({ isUnsaved }) => isUnsaved());

/** Unsaved text of a screen that was left without a choice, by key. It waits until that screen is open again. */
type Drafts = ReadonlyMap<string, readonly unknown[]>;
const drafts = shallowRef(new Map<string, readonly unknown[]>());

/** All unsaved text of this screen, and what was typed there earlier and has not been put back into its fields yet. */
export function collectDrafts(): Drafts {
  const typed = new Map([...open].map(({ keep }) => [keep.name(), keep.take()]));
  for (const [name, waiting] of drafts.value) typed.set(name, [...waiting, ...(typed.get(name) ?? [])]);
  if (import.meta.env.DEV) checkPlain(Object.fromEntries(typed), 'typed');
  return typed;
}

/** Hands unsaved text to the screen that opens next. Called without any, it drops what is still waiting. */
export function restoreDrafts(typed: Iterable<readonly [string, readonly unknown[]]> = []): void {
  drafts.value = new Map(typed);
}

/** Drops the text that the open screen has not put back into a field by the time it is left. */
export function dropDraftsWithScreen(waiting = drafts.value): void {
  void screenLeft().then(() => {
    if (drafts.value === waiting) restoreDrafts(); // text for the next screen may be waiting by now
  });
}

/** A screen with all its unsaved text, as plain data. */
export interface NotedPlace extends Pick<StateChange, 'next' | 'nextParams'> {
  readonly typed: readonly (readonly [string, readonly unknown[]])[];
}
export const placeOf = (change = stateChange): NotedPlace => ({
  next: change?.next ?? '',
  nextParams: change?.nextParams ?? {},
  typed: [...collectDrafts()],
});

export async function goBackTo({ next, nextParams, typed }: NotedPlace, options?: GoOptions): Promise<boolean> {
  restoreDrafts(typed);
  const waiting = drafts.value;
  const isThere = await states.go(next as 'login', nextParams, options);
  dropDraftsWithScreen(waiting);
  return isThere;
}

/** Leads back to a place that was noted. */
export interface ComeBack {
  (options?: GoOptions): Promise<boolean>;
  readonly place: NotedPlace;
}
/** Remembers the open screen with its unsaved text. The function that it gives leads back there. */
export function notePlace(): ComeBack {
  const place = placeOf();
  return Object.assign((options?: GoOptions) => goBackTo(place, options), { place });
}

/** Takes the text that waits under this key. A second call gets nothing. */
export function takeDrafts<T>(name: string): readonly T[] {
  const typed = drafts.value.get(name) ?? [];
  drafts.value.delete(name);
  return typed as readonly T[];
}

let areDraftsStored = false;
/**
 * The page is about to be reloaded, and its unsaved text is stored: the browser warns only of a save that would be cut
 * off.
 */
export const noteDraftsStored = (now: boolean): void => {
  areDraftsStored = now;
};

/**
 * As long as this component lives, leaving the screen or closing the page asks before its unsaved changes are dropped.
 */
export function guardUnsaved(typed: UnsavedInput): void {
  const { isUnsaved, isSaving } = typed;
  open.add(typed);
  // Without VueUse: this file belongs to the first screen, which has to stay small.
  const warn = (event: Event) => {
    if (isUnsaved() && (!areDraftsStored || isSaving?.())) event.preventDefault();
  };
  addEventListener('beforeunload', warn);
  onScopeDispose(() => {
    open.delete(typed);
    removeEventListener('beforeunload', warn);
  });
}

/**
 * Keeps something that belongs to unsaved text without being text, like the record for which a dialog was open. Leaving
 * never asks about it. `takeDrafts` gives it back.
 */
export const keepDraft = (name: string, take: () => readonly unknown[]): void =>
  guardUnsaved({ isUnsaved: () => false, keep: { name: () => name, take } });

interface Form<Edit> {
  readonly dirty: boolean;
  /** A form with changes in it is read-only while these are being saved. */
  readonly isReadonly?: boolean;
  /** Set if the edits of a whole record are kept. */
  readonly record?: { readonly isThere: boolean };
  isRestored?: boolean;
  pristine(): void;
  edits(): Edit[];
  redo(edit: Edit): boolean;
}

const nameOf = (form: unknown) => `form ${String(form)}`;
/** Whether unsaved text waits for this form. A form that a button opens then opens by itself. */
export const hasDraft = (form: unknown): boolean => Boolean(drafts.value.get(nameOf(form))?.length);
/** Drops the unsaved text that waits for this form, so that it doesn't open by itself. */
export const dropDraft = (form: unknown): void => void takeDrafts(nameOf(form));

/** The arguments of a function that opens a dialog: nothing, or the thing that the dialog is about. */
type About<T> = [T] extends [void] ? [] : undefined extends T ? [thing?: T] : [thing: T];

/**
 * Returns a function that opens a dialog whose text survives the end of a session: after the next sign-in the dialog
 * opens again by itself, with its text. `show` opens it by the function that it gets in place of `openDialog`. `key` must
 * be unique on the screen. If the dialog can be about one of several things, `key` makes the key from the thing, and
 * `things` lists them all.
 */
export function dialogWithDraft<R, T = void>(
  key: string | ((thing: T) => string),
  show: (open: OpenDialog, thing: T) => R,
  things: () => readonly T[] | undefined = () => [undefined as T],
): (...about: About<T>) => R {
  const keyOf = typeof key === 'string' ? () => key : key;
  function openFor(thing: T): R {
    const draftKey = keyOf(thing);
    return show((dialog, props) => openDialog(dialog, { draftKey, ...props }), thing);
  }
  let last: Drafts | undefined;
  watch(
    () => (drafts.value === last ? [] : (things() ?? []).filter((thing) => hasDraft(keyOf(thing)))),
    (awaited) => {
      if (!awaited.length) return;
      last = drafts.value;
      void openFor(awaited[0]);
    },
    { immediate: true },
  );
  return (...[thing]) => openFor(thing as T);
}

/** Keeps the edits in a form. If one form shows several records in turn, `of` says which one it shows. */
export function fieldsOf<Edit>(form: Form<Edit>, of: () => unknown = () => ''): Keep {
  const name = () => nameOf(of());
  function putBack(): void {
    const typed = takeDrafts<Edit>(name());
    if (typed.length) form.isRestored = true;
    const edits = typed.filter((edit) => !form.redo(edit));
    if (edits.length) drafts.value.set(name(), edits);
  }
  if (drafts.value.size) {
    // The record's edits are put back before it is drawn.
    watch(() => form.record?.isThere, putBack, { flush: 'sync', immediate: true });
    // A field may appear later than the form: with its record, or when another field makes room for it.
    watchPostEffect(putBack);
  }
  return { name, take: () => form.edits() };
}

/**
 * `guardUnsaved` for a form. Call `form.pristine()` after a save and before "Cancel" leads away: then nothing is asked.
 */
export const keepUnsaved = <Edit>(form: Form<Edit>, of?: () => unknown): void =>
  guardUnsaved({
    isUnsaved: () => form.dirty,
    keep: fieldsOf(form, of),
    discard: () => form.pristine(),
    isSaving: () => form.isReadonly === true && form.dirty,
  });
