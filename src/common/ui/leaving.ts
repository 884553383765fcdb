import { checkPlain } from '@/common/lib/check-plain';
import { askBeforeClosing } from '@/common/lib/hold-page';
import { same } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { onOpened, openPlace, screenStayed, stateChange, states } from '@/common/router/current';
import type { GoOptions, StateChange } from '@/common/router/router';
import { onScopeDispose, shallowRef, watch } from 'vue';
import { isAsking, Popups } from './popups';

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
  /** Whether its changes are being sent to the cloud. That goes on when the screen is left. */
  readonly isSaving?: () => boolean;
}
type Asked = Omit<UnsavedInput, 'keep'>;
/** Everything on the open screen that `guardUnsaved` protects. */
const open = new Set<UnsavedInput>();

let question: Promise<boolean | undefined> | undefined;
/** While the user is asked whether to leave: the answer. Work that can't be taken back waits for it. */
export const leavingAnswer = (): typeof question => question;
/**
 * Asks the question. If it is open already, waits for the same answer: a second click on a link opens no second
 * question. Undefined if it has closed without an answer.
 */
function ask({ title, text, ok, cancel }: Question, until: Promise<unknown>): NonNullable<typeof question> {
  let isAnswered = true;
  const withdrawn = () => {
    isAnswered = false;
  };
  question ??= Popups.confirm(title, text, ok, { danger: true, cancel, until, withdrawn })
    .then((mayGo) => (isAnswered ? mayGo : undefined))
    .finally(() => {
      question = undefined;
    });
  return question;
}

/**
 * Asks as long as there is a reason to. Undefined if that ends before the answer: the caller then checks again what is
 * unsaved.
 */
async function askWhile(isReason: () => boolean, words: Question): Promise<boolean | undefined> {
  let stop = () => {};
  let hasEnded = false;
  const end = new Promise<void>((done) => {
    stop = watch(isReason, () => {
      hasEnded = true;
      done();
    });
  });
  const mayGo = await ask(words, Promise.race([end, screenStayed()]));
  stop();
  return mayGo ?? (hasEnded ? undefined : false);
}

/** What the user has left in the belief that its save goes on. */
let leftSaving: readonly Asked[] = [];
export const leftWhileSaving = (): boolean => leftSaving.length > 0;

/**
 * To be called before a screen, an editor or a record is replaced by another. True when there are no unsaved changes,
 * or the user gives them up. `only` limits it to one form; else it is about everything on the screen. What is being
 * saved goes on, so the question is about the rest, if there is any.
 */
export async function mayLeave(only?: Asked, leading?: Leading, asksOfSaves = true): Promise<boolean> {
  if (!only) untaken = [...drafts.value];
  // A save that has itself asked the user something doesn't go on in the background: it ends when its question closes.
  const isStuck = isAsking() && !question;
  const unsaved = (): Asked[] => (only ? [only] : [...open]).filter((one) => one.isUnsaved(leading));
  const isSaving = (one: Asked) => !isStuck && one.isSaving?.() === true;
  const isTyped = () => !unsaved().every(isSaving);
  const isSent = () => asksOfSaves && unsaved().some((one) => isSaving(one) && !leftSaving.includes(one));
  const words = isTyped() ? DISCARD : SAVING;
  const isReason = words === DISCARD ? isTyped : isSent;
  if (!isReason()) return true;
  const mayGo = await askWhile(isReason, words);
  if (mayGo === undefined) return mayLeave(only, leading, asksOfSaves);
  if (!mayGo) return false;
  // A change of screen may be redirected, and then comes here again: nothing must be asked twice.
  leftSaving = unsaved().filter(isSaving);
  if (!only && words === DISCARD) {
    for (const one of unsaved()) if (!isSaving(one)) one.discard?.();
    dropDrafts();
  }
  return true;
}

/** To be called before the session ends: asks only about what is not being saved. */
export const mayEnd = (): Promise<boolean> => mayLeave(undefined, undefined, false);

/** Whether the screen holds unsaved changes. */
export const hasUnsavedChanges = (): boolean => [...open].some(({ isUnsaved }) => isUnsaved());

type Drafts = ReadonlyMap<string, readonly unknown[]>;
/** Unsaved text that waits for its fields on the open screen, by key. */
export const drafts = shallowRef(new Map<string, readonly unknown[]>());

/** All unsaved text of this screen, and what was typed there earlier and has not been put back into its fields yet. */
export function collectDrafts(): Drafts {
  const typed = new Map([...open].map(({ keep }) => [keep.name(), keep.take()]));
  for (const [name, waiting] of drafts.value) typed.set(name, [...waiting, ...(typed.get(name) ?? [])]);
  if (import.meta.env.DEV) checkPlain(Object.fromEntries(typed), 'typed');
  return typed;
}

/** Gives unsaved text to the fields of the open screen, in place of what still waits for them. */
export function restoreDrafts(typed: Iterable<readonly [string, readonly unknown[]]> = []): void {
  drafts.value = new Map(typed);
}

/** A screen with all its unsaved text, as plain data. */
export interface NotedPlace extends Place {
  readonly typed: readonly (readonly [string, readonly unknown[]])[];
}
type Place = Pick<StateChange, 'next' | 'nextParams'>;
export const isAt = (one: Place, { next, nextParams }: Place) =>
  one.next === next && same({ ...one.nextParams }, { ...nextParams });
/** The screen to which this change leads. While that one loads, what is typed on the open one does not belong to it. */
export function placeOf({ next, nextParams }: Place = stateChange ?? { next: '', nextParams: {} }): NotedPlace {
  const isOpen = isAt({ next, nextParams }, openPlace() ?? { next, nextParams });
  return { next, nextParams, typed: isOpen ? [...collectDrafts()] : [] };
}

/** The running saves of forms. */
export const savesOfForms = new Set<{ readonly place: Place; readonly end: Promise<unknown> }>();
/** To be awaited before a screen reads its data: who opens a form again while it is being saved sees what was saved. */
export const untilSaved = (change: Place): Promise<unknown> =>
  Promise.allSettled([...savesOfForms].flatMap(({ place, end }) => (isAt(place, change) ? end : [])));

/** Unsaved text that waits for its screen. */
interface Waiting extends NotedPlace {
  /** What no field takes goes on waiting when the screen is left: the user may only look at it now. */
  readonly lasts?: boolean;
}
let waiting: readonly Waiting[] = [];
export const waitingText = (): readonly Waiting[] => waiting;
/** What no field had taken when the user agreed to leave. A field that takes it after that is gone a moment later. */
let untaken: NotedPlace['typed'] = [];
/** What is kept of the open screen when another one replaces it. */
let kept: (() => Waiting) | undefined;

/** Drops the text that still waits for fields of the open screen. */
export function dropDrafts(): void {
  restoreDrafts();
  kept = undefined;
}
class WaitingText {
  forgetUser(): void {
    waiting = [];
    dropDrafts();
  }
}
service(WaitingText);

/** Puts the text back when its screen opens, now or later. */
export function waitForScreen(place: Waiting): void {
  const isKnown = waiting.some((one) => same(one, place));
  if (!isKnown && place.typed.some(([, edits]) => edits.length)) waiting = [...waiting, place];
}

export function join(places: readonly Pick<NotedPlace, 'typed'>[]): Drafts {
  const all = new Map<string, readonly unknown[]>();
  for (const [name, edits] of places.flatMap(({ typed }) => typed)) all.set(name, [...(all.get(name) ?? []), ...edits]);
  return all;
}

/** If the open screen is left or built anew during this work, nobody is asked, and its text waits for it. */
export async function whileKept<T>(place: NotedPlace, work: () => Promise<T>): Promise<T> {
  const before = kept;
  const keep = () => ({ ...place, lasts: true });
  kept = keep;
  try {
    return await work();
  } finally {
    if (kept === keep) kept = before;
  }
}

onOpened((change) => {
  if (!change.current) return; // the first screen gets the text that was stored before a reload
  if (kept) waitForScreen(kept());
  const mine = waiting.filter((one) => isAt(one, change));
  waiting = waiting.filter((one) => !mine.includes(one));
  const { next, nextParams } = stateChange ?? change;
  kept = mine.some(({ lasts }) => lasts) ? () => ({ next, nextParams, typed: untaken, lasts: true }) : undefined;
  restoreDrafts(join(mine));
});

/**
 * Leads to a place that was noted. If it can't be opened now, its text waits until it is. If the user is already there
 * and has typed something else since, asks, and builds the screen anew.
 */
export async function goBackTo(place: NotedPlace, options?: GoOptions): Promise<boolean> {
  const { next, nextParams, typed } = place;
  const isHere = stateChange !== undefined && isAt(place, stateChange);
  if (isHere) {
    const now = collectDrafts();
    if (typed.every(([name, edits]) => !edits.length || same(now.get(name), edits))) return true;
    if (!(await mayLeave())) return false;
    waitForScreen({ next, nextParams, typed: [...drafts.value] }); // no field has taken that yet
  }
  waitForScreen(place);
  return isHere ? states.reload() : states.go(next as 'login', nextParams, options);
}

/** Leads back to a place that was noted. */
export interface ComeBack {
  (options?: GoOptions): Promise<boolean>;
  readonly place: NotedPlace;
}
/** Remembers the open screen with its unsaved text. The function that it gives leads back there. */
export function notePlace(): ComeBack {
  const place = placeOf(openPlace());
  return Object.assign((options?: GoOptions) => goBackTo(place, options), { place });
}

/** Takes the text that waits under this key. A second call gets nothing. */
export function takeDrafts<T>(name: string): readonly T[] {
  const typed = drafts.value.get(name) ?? [];
  drafts.value.delete(name);
  return typed as readonly T[];
}

/** Text that no field has taken yet goes on waiting. */
export const keepWaiting = (name: string, typed: readonly unknown[]) => void drafts.value.set(name, typed);

/**
 * As long as this component lives, leaving the screen or closing the page asks before its unsaved changes are dropped.
 */
export function guardUnsaved(typed: UnsavedInput): void {
  open.add(typed);
  const letGo = askBeforeClosing(() => typed.isUnsaved(), 'text');
  onScopeDispose(() => {
    open.delete(typed);
    letGo();
  });
}

/**
 * Keeps something that belongs to unsaved text without being text, like the record for which a dialog was open. Leaving
 * never asks about it. `takeDrafts` gives it back.
 */
export const keepDraft = (name: string, take: () => readonly unknown[]): void =>
  guardUnsaved({ isUnsaved: () => false, keep: { name: () => name, take } });

/** The key under which the text of a form waits. */
export const nameOf = (form: unknown) => `form ${String(form)}`;
/** Whether unsaved text waits for this form. A form that a button opens then opens by itself. */
export const hasDraft = (form: unknown): boolean => Boolean(drafts.value.get(nameOf(form))?.length);
/** Drops the unsaved text that waits for this form, so that it doesn't open by itself. */
export const dropDraft = (form: unknown): void => void takeDrafts(nameOf(form));
