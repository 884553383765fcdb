import { lastRun } from '@/common/lib/last-run';
import { watch } from 'vue';
import { drafts, hasDraft } from './leaving';
import { openDialog, type OpenDialog, Popups } from './popups';

/** What goes on after dialogs were closed, by their keys: a save that was left, and reading again what it changes. */
const after = new Map<string, Promise<unknown>>();
/** To be called when a dialog is closed. */
export function noteAfter(key: string, work: unknown): void {
  const end = Promise.allSettled([after.get(key), work]);
  after.set(key, end);
  void end.then(() => after.get(key) === end && after.delete(key));
}

const NEW = 'new ';

/** The arguments of a function that opens a dialog: nothing, or the thing that the dialog is about. */
type About<T> = [T] extends [void] ? [] : undefined extends T ? [thing?: T] : [thing: T];

/**
 * Returns a function that opens a dialog whose text survives the end of a session: after the next sign-in the dialog
 * opens again by itself, with its text. `show` opens it by the function that it gets in place of `openDialog`. `key` must
 * be unique on the screen. If the dialog can be about one of several things, `key` makes the key from the thing, and
 * `things` lists them all.
 *
 * Who opens it again while the same thing is being saved waits for that, and sees what was saved. A key that begins with
 * "new" is for what doesn't exist yet: several can be added one right after the other.
 */
export function dialogWithDraft<R, T = void>(
  key: string | ((thing: T) => string),
  show: (open: OpenDialog, thing: T) => R,
  things: () => readonly T[] | undefined = () => [undefined as T],
): (...about: About<T>) => Promise<Awaited<R> | undefined> {
  const keyOf = typeof key === 'string' ? () => key : key;
  const begin = lastRun();

  async function openFor(thing: T): Promise<Awaited<R>> {
    const draftKey = keyOf(thing);
    const open: OpenDialog = async (dialog, props, end) => {
      const answer = await openDialog<never>(dialog, { draftKey, ...props }, end);
      noteAfter(draftKey, shown);
      return answer;
    };
    const shown = show(open, thing);
    return await shown;
  }
  async function openAnew(thing: T): Promise<Awaited<R> | undefined> {
    const isLate = begin();
    await Popups.busy(after.get(keyOf(thing))!, 'Saving...', begin);
    const now = things()?.filter((one) => keyOf(one) === keyOf(thing)) ?? [thing]; // it can be gone
    return isLate() || !now.length ? undefined : openFor(now[0]);
  }

  let last: typeof drafts.value | undefined;
  watch(
    () => (drafts.value === last ? [] : (things() ?? []).filter((thing) => hasDraft(keyOf(thing)))),
    (awaited) => {
      if (!awaited.length) return;
      last = drafts.value;
      void openFor(awaited[0]);
    },
    { immediate: true },
  );
  return (...[thing]) => {
    const own = keyOf(thing as T);
    return (after.has(own) && !own.startsWith(NEW) ? openAnew : openFor)(thing as T);
  };
}
