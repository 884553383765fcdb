import { formsBeingSaved } from '@/common/forms/while-saving';
import { log } from '@/common/lib/log';
import { copy, isBlank } from '@/common/lib/model';
import { editsOf, isNoted, lastRead, noteRead, saysSame } from '@/common/lib/record-edits';
import { alerts } from '@/common/ui/alerts';
import { refusal } from '@/common/ui/failures';
import { nextTick } from 'vue';
import { dropPrefetched, hasStatus, HttpFailure, transport } from './http';

interface Together<Name> {
  readonly what: string;
  readonly fields: readonly Name[];
}

interface Ways<R extends object, Now extends object> {
  /** Tells the record from all others. With it, a save waits for the one before. */
  readonly key?: string;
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

/** The last save of each record that has not ended yet. */
const underway = new Map<string, Promise<unknown>>();

/**
 * Saves an existing record. Reads it again and changes only the fields that the user has edited, so a colleague's
 * changes stay. If nothing was edited, nothing is sent. Afterwards the record shows what the cloud holds, except for
 * what was typed during the save.
 *
 * The record must have been passed to `noteRead` when it was read. Save new records with `createOnce`.
 */
export function saveEdits<R extends object, Now extends object>(record: R, ways: Ways<R, Now>): Promise<R> {
  const { key } = ways;
  if (!key) return save(record, ways);
  const { auth_token } = transport;
  /** `former` is what the save before has made of the record. That is no news from a colleague. */
  function follow(former?: R): Promise<R> {
    if (transport.auth_token !== auth_token) throw 'STALE_STATE_CALL'; // the next user must not send it
    if (former) {
      const joined = editsOf(record)(former);
      noteRead(record, { ...lastRead(record), ...former });
      Object.assign(record, joined);
    }
    return save(record, ways);
  }
  // On a slow line the user may save again before the first save has ended. That one would write over the second.
  const before = underway.get(key) as Promise<R> | undefined;
  const saving = before?.then(follow, () => follow()) ?? save(record, ways);
  underway.set(key, saving);
  const forget = () => {
    if (underway.get(key) === saving) underway.delete(key);
  };
  saving.then(forget, forget);
  return saving;
}

async function save<R extends object, Now extends object>(record: R, ways: Ways<R, Now>): Promise<R> {
  if (!isNoted(record)) {
    const mistake = new TypeError('saveEdits() got a record that was never passed to noteRead()');
    if (import.meta.env.DEV) throw mistake;
    log.error(mistake); // a save that overwrites a colleague's changes is better than none
  }
  const sent = copy({ ...record });
  const before = lastRead(record);
  const putOn = editsOf(record);
  dropPrefetched(); // a colleague may have saved since that answer came
  const now = await sayDeleted(ways.read());
  const gone: never[] = [];
  const merged = putOn(now, gone);
  const next = ways.finish?.(merged, now) ?? merged;
  const { what, fields = [] } = ways.together ?? {};
  /** Whether one of the two people has left these fields like that. */
  const isLikeIn = (one: Partial<R>) => fields.every((name) => saysSame(next[name], one[name]));
  if (!isLikeIn(sent) && !isLikeIn(now as Partial<R>)) {
    const theirs = Object.fromEntries(fields.map((name) => [name, now[name]]));
    Object.assign(record, copy({ ...next, ...theirs }));
    noteRead(record, { ...sent, ...now });
    throw refusal(`A colleague has changed the ${what} meanwhile. It replaces yours: check it, and save again.`);
  }
  if (!saysSame(now, before) && (await breaksRules(record, next))) {
    noteRead(record, { ...sent, ...now });
    throw refusal('A colleague has changed this meanwhile. Together with your changes it has errors.');
  }
  const answer = saysSame(next, now) ? undefined : await ways.write(next, now);
  const result = { ...next, ...answer };
  noteRead(record, sent); // what differs from that was typed during the save
  Object.assign(record, editsOf(record)(result));
  noteRead(record, { ...sent, ...result }); // with the screen's own marks, which the cloud does not send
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
