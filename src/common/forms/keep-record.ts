import { copy } from '@/common/lib/model';
import { shallowRef, toRaw, watch } from 'vue';
import { saysSame } from '@/common/lib/record-edits';
import type { Form } from './form';

type Fields = Readonly<Record<string, unknown>>;

/** A record that a form edits and saves, or several of them. `editedRecord` in `common/api` makes one. */
export interface EditedRecord {
  /** Tells one record from the next, if the form shows several in turn. */
  readonly record: object;
  /** The fields that differ from what is saved, with their present values. */
  changes(): Fields;
  /** The changes of these fields as plain data. */
  take(names: readonly string[]): unknown;
  /** Puts changes on the record as it is saved by now. */
  put(changes: unknown): void;
}

/** Several records that one form saves, each under a name. */
export function together(records: Readonly<Record<string, EditedRecord>>): EditedRecord {
  const parts = Object.entries(records).map(([key, part]) => ({ key, part, begin: `${key}.` }));
  return {
    record: parts[0].part.record,
    changes: () =>
      Object.fromEntries(
        parts.flatMap(({ part, begin }) =>
          Object.entries(part.changes()).map(([name, value]) => [begin + name, value]),
        ),
      ),
    take(names) {
      const fieldsOf = (begin: string) =>
        names.filter((name) => name.startsWith(begin)).map((name) => name.slice(begin.length));
      return Object.fromEntries(parts.map(({ key, part, begin }) => [key, part.take(fieldsOf(begin))]));
    },
    put(changes) {
      const kept = changes as Fields;
      for (const { key, part } of parts) if (key in kept) part.put(kept[key]);
    },
  };
}

/**
 * For `together`: plain data that belongs to the edits without being one, like the values that a switch brings back when
 * it is turned on again. It never counts as unsaved.
 */
export const beside = <T>(take: () => T, put: (kept: T) => void): EditedRecord => ({
  record: {},
  changes: () => ({}),
  take,
  put: (kept) => put(kept as T),
});

/**
 * A part of the record that is read after the others. Its kept edits wait for it. To be made once, while the screen is
 * set up.
 */
export function laterPart(find: () => EditedRecord | undefined): EditedRecord {
  const waiting = shallowRef<unknown>();
  function putWaiting(): void {
    const found = find();
    const edits = waiting.value;
    if (!found || edits === undefined) return;
    waiting.value = undefined;
    found.put(edits);
  }
  watch(() => find() !== undefined, putWaiting, { flush: 'sync' });
  return {
    get record() {
      return find()?.record ?? waiting;
    },
    changes: () => (waiting.value === undefined ? (find()?.changes() ?? {}) : { waiting: waiting.value }),
    take: (names) => waiting.value ?? (names.length ? find()?.take(names) : undefined),
    put(edits) {
      waiting.value = edits;
      putWaiting();
    },
  };
}

/** Leaves out fields by their names, at any depth. */
function without(isLeftOut: (name: string) => boolean, value: unknown): unknown {
  if (Array.isArray(value)) return value.map((one) => without(isLeftOut, one));
  if (typeof value !== 'object' || value === null || Object.getPrototypeOf(value) !== Object.prototype) return value;
  const kept = Object.entries(value).filter(([name]) => !isLeftOut(name));
  return Object.fromEntries(kept.map(([name, field]) => [name, without(isLeftOut, field)]));
}

/** The way back from these edits. */
function undone(edits: unknown): unknown {
  if (typeof edits !== 'object' || edits === null) return edits;
  if ('edited' in edits && 'before' in edits) return { before: edits.edited, edited: edits.before };
  return Object.fromEntries(Object.entries(edits).map(([part, inner]) => [part, undone(inner)]));
}

/**
 * Keeps all edits of a form's record until the user has signed in again, also those that no field shows: a choice made by
 * a button, an added entry, a field on another tab. They are put back before the record is drawn.
 *
 * `find` gives the record as soon as it was read. Everything that the form saves must be in it.
 */
export function keepRecord(form: Form, find: () => EditedRecord | undefined): void {
  /** Changes that are not unsaved edits: the page itself has made them, or they were saved or given up. */
  let settled: Fields = {};
  /** The fields whose edits have come back. */
  let restored: readonly string[] = [];
  const changes = () => find()?.changes() ?? {};
  const edited = () => {
    const now = changes();
    return Object.keys(now).filter((name) => !(name in settled && saysSame(now[name], settled[name])));
  };
  function settle(except: readonly string[] = []): void {
    settled = copy(Object.fromEntries(Object.entries(changes()).filter(([name]) => !except.includes(name))));
  }
  /** Who has lost the right to a field could not save the others with its edit. */
  function dropFixed(): void {
    const isFixed = (name: string) => form.control(name.slice(name.lastIndexOf('.') + 1))?.isFixed;
    const lost = restored.filter(isFixed);
    if (lost.length) find()!.put(undone(find()!.take(lost)));
  }
  const identity = () => toRaw(find()?.record);

  form.record = {
    get isThere() {
      return identity() !== undefined;
    },
    get isEdited() {
      return edited().length > 0;
    },
    edits() {
      const names = edited().filter((name) => !form.isSecret(name));
      return names.length ? [without(form.isSecret, find()!.take(names))] : [];
    },
    redo(edits) {
      const found = find();
      found?.put(edits);
      restored = Object.keys(changes());
      return found !== undefined;
    },
    pristine: () => settle(),
  };
  // Fields and rules may correct the record when they are drawn.
  watch(
    () => (form.isDrawn ? identity() : undefined),
    (record) => {
      if (record) {
        dropFixed();
        settle(restored);
      }
      restored = [];
    },
    { flush: 'post', immediate: true },
  );
}
