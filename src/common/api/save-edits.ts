import { formsBeingSaved } from '@/common/forms/while-saving';
import { holdPage } from '@/common/lib/hold-page';
import { log } from '@/common/lib/log';
import { copy, isBlank } from '@/common/lib/model';
import {
  type Edits,
  editsOf,
  isNoted,
  noteRead,
  ownChanges,
  putEdits,
  saysSame,
  takeEdits,
} from '@/common/lib/record-edits';
import { service } from '@/common/lib/service';
import { alerts } from '@/common/ui/alerts';
import { refusal } from '@/common/ui/failures';
import { nextTick, toRaw } from 'vue';
import { dropPrefetched, hasStatus, HttpFailure } from './http';

interface Together<Name> {
  readonly what: string;
  readonly fields: readonly Name[];
}

export interface Ways<R extends object, Now extends object> {
  /** Reads the record as the cloud holds it now, in the form in which it is edited here. */
  readonly read: () => Promise<Now>;
  /** Adds what every save sends, edited or not, like one more note. */
  readonly finish?: (next: R, now: Now) => R;
  /** Sends the merged record. Returns what the cloud made of it, if its answer says so. */
  readonly write: (next: R, now: Now) => Promise<Partial<R> | void>;
  /** Fields that only make sense with one another, like a country and its state, and what the user calls them. */
  readonly together?: Together<keyof R & keyof Now>;
  /** What the user calls an entry of one of the record's lists. By default its name, title or number. */
  readonly nameOf?: (entry: never) => string;
}

const NAMES = ['name', 'title', 'Name', 'Title', 'number', 'Number'];
export function usualName(entry: Record<string, unknown>): string {
  const name = NAMES.find((field) => !isBlank(entry[field]));
  return name ? String(entry[name]) : 'An entry';
}

/** Tells the user what a colleague has deleted. By default it adds that the user's changes to it were not saved. */
export function showDeletedByOthers(names: readonly string[], outcome?: string): void {
  if (!names.length) return;
  const what = names.length === 1 ? 'it' : 'them';
  const lost = `Your changes to ${what} were not saved.`;
  const text = `A colleague has deleted ${names.join(', ')} meanwhile. ${outcome ?? lost}`;
  alerts.push({ type: 'warning', text, stays: true });
}

/**
 * Whether the form of a record finds errors in what two people have made of it together. Each of them may have removed
 * one of two recipients. If so, the form goes on showing that.
 */
async function breaksRules<R extends object>(record: R, merged: R): Promise<boolean> {
  const forms = formsBeingSaved();
  if (!forms.length || forms.some(({ invalid }) => invalid)) return false;
  const edited = { ...record };
  Object.assign(record, copy({ ...merged }));
  await nextTick();
  const isBroken = forms.some(({ invalid }) => invalid);
  if (!isBroken) Object.assign(record, edited);
  return isBroken;
}

/** Says "Not Found" in words that fit a record which was open a moment ago. */
async function sayDeleted<T>(reading: Promise<T>): Promise<T> {
  try {
    return await reading;
  } catch (failure) {
    if (failure !== 'Not found' && !hasStatus(failure, 404)) throw failure;
    throw new HttpFailure(404, 'A colleague has deleted this meanwhile');
  }
}

const beginSession = () => ({
  /** The end of the last save of each record that is still running. */
  saves: new Map<string, Promise<void>>(),
  /** What the user has last saved of each record. */
  saved: new Map<string, object>(),
  /** End what must not go on without the session. */
  ends: new Set<() => void>(),
});
let session = beginSession();
class Saves {
  signedOut(): void {
    const { ends } = session;
    session = beginSession();
    for (const end of ends) end();
  }
}
service(Saves);
const SESSION_OVER = 'STALE_STATE_CALL';

/** Fails at once if the session ends, so that the user can be told before they sign in again. */
export function untilSignedOut<T>(work: Promise<T>): Promise<T> {
  const { ends } = session;
  return new Promise((done, fail) => {
    const end = () => fail(SESSION_OVER);
    ends.add(end);
    void work.then(done, fail).finally(() => ends.delete(end));
  });
}

/** Begins when all work before it under one of these names has ended. */
function queue<T>(names: readonly string[], work: () => Promise<T>): Promise<T> {
  const { saves } = session;
  const before = names.flatMap((name) => saves.get(name) ?? []);
  const saving = holdPage(() => (before.length ? untilSignedOut(Promise.all(before)).then(work) : work()));
  const end = saving.then(
    () => {},
    () => {},
  );
  for (const name of names) {
    saves.set(name, end);
    void end.then(() => saves.get(name) === end && saves.delete(name));
  }
  return saving;
}

/**
 * To be put around a save that takes several steps, with the name of the record, or of all that it changes: on a slow line
 * the user may save again before it has ended. The next save then waits for all of its steps. None of these may wait for a
 * turn under the same name, but `saveEdits` can have it.
 */
export const inTurn = <T>(name: string | readonly string[], work: () => Promise<T>): Promise<T> =>
  queue(
    [name].flat().map((one) => `all of ${one}`),
    work,
  );

/** What was typed in each record when its next saves were begun. */
const waiting = new WeakMap<object, Set<Edits<object>>>();

/**
 * Takes what is typed in a record now, for a save that may have to wait for its turn: what is typed or dropped later has
 * no say in it.
 */
export function takeTyped<R extends object>(record: R): Edits<R> {
  const typed = takeEdits(record);
  const own = toRaw(record);
  waiting.set(own, (waiting.get(own) ?? new Set<Edits<object>>()).add(typed));
  return typed;
}

/** Gives the record these values, but for what was typed since `sent` was taken. */
function show<R extends object>(record: R, sent: R, values: object): void {
  noteRead(record, sent);
  Object.assign(record, editsOf(record)(values));
}

/** After a save, the record shows what the cloud has, but for what was typed since. So do the saves that still wait. */
function giveBack<R extends object>(record: R, sent: R, now: object): void {
  const known = { ...sent, ...now }; // with the screen's own marks, which the cloud does not send
  for (const typed of waiting.get(toRaw(record)) ?? []) {
    const edited = putEdits({ before: sent, edited: typed.edited }, now);
    Object.assign(typed, { before: copy(known), edited });
  }
  show(record, sent, now);
  noteRead(record, known);
}

/**
 * Saves an existing record. Reads it again and changes only the fields that the user has edited, so a colleague's
 * changes stay. If nothing was edited, nothing is sent. Afterwards the record shows what the cloud holds, except for
 * what was typed during the save.
 *
 * `name` tells the record from all others, like "customer 2001": a second save waits for the first one, which would undo
 * it on a slow line. What it sends is settled now. The record must have been passed to `noteRead` when it was read. Save
 * new records with `createOnce`.
 */
export const saveEdits = <R extends object, Now extends object>(
  name: string,
  record: R,
  ways: Ways<R, Now>,
  typed = takeTyped(record),
): Promise<R> => queue([name], () => save(name, record, typed, ways));

async function save<R extends object, Now extends object>(
  name: string,
  record: R,
  typed: Edits<R>,
  ways: Ways<R, Now>,
): Promise<R> {
  waiting.get(toRaw(record))?.delete(typed);
  if (!isNoted(record)) {
    const mistake = new TypeError('saveEdits() got a record that was never passed to noteRead()');
    if (import.meta.env.DEV) throw mistake;
    log.error(mistake); // a save that overwrites a colleague's changes is better than none
  }
  const current = session;
  const { before } = typed;
  let { edited: sent } = typed;
  dropPrefetched(); // a colleague may have saved since that answer came
  const now = await sayDeleted(untilSignedOut(ways.read()));
  // On a slow line the form can be older than the user's last save. That is no news from a colleague.
  const own = ownChanges(now, before, current.saved.get(name));
  const known = { ...before, ...own };
  if (Object.keys(own).length) {
    sent = putEdits(typed, known);
    const edited = editsOf(record)(known);
    noteRead(record, known);
    Object.assign(record, edited);
  }
  const gone: never[] = [];
  const merged = putEdits(typed, now, gone);
  const next = ways.finish?.(merged, now) ?? merged;
  const { what, fields = [] } = ways.together ?? {};
  /** Whether one of the two people has left these fields like that. */
  const isLikeIn = (one: Partial<R>) => fields.every((field) => saysSame(next[field], one[field]));
  if (!isLikeIn(sent) && !isLikeIn(now as Partial<R>)) {
    const theirs = Object.fromEntries(fields.map((field) => [field, now[field]]));
    show(record, sent, { ...next, ...theirs });
    noteRead(record, { ...sent, ...now });
    throw refusal(`A colleague has changed the ${what} meanwhile. It replaces yours: check it, and save again.`);
  }
  if (!saysSame(now, before) && (await breaksRules(record, next))) {
    noteRead(record, { ...sent, ...now });
    const who = saysSame({ ...known, ...now }, known) ? 'Your last save' : 'A colleague';
    throw refusal(`${who} has changed this meanwhile. Together with your changes it has errors.`);
  }
  if (session !== current) throw SESSION_OVER; // the next user must not send it
  current.saved.set(name, copy({ ...next })); // the cloud may store it even if its answer gets lost
  const answer = saysSame(next, now) ? undefined : await ways.write(next, now);
  const result = { ...next, ...answer };
  current.saved.set(name, copy({ ...result }));
  giveBack(record, sent, result);
  showDeletedByOthers(gone.map(ways.nameOf ?? usualName));
  return result;
}

/**
 * To be put around the save of one of several records. If a colleague has deleted it, tells the user, so that the other
 * records are still saved.
 */
export async function unlessDeleted<T>(name: string, saving: Promise<T>): Promise<T | undefined> {
  try {
    return await saving;
  } catch (failure) {
    if (!hasStatus(failure, 404)) throw failure;
    showDeletedByOthers([name]);
    return undefined;
  }
}
