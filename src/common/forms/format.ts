import { same, sameId } from '@/common/lib/model';
import { nextTick, type Ref, ref, watch } from 'vue';
import type { Errors } from './rules';

/** The text in a field, or the value in a record. */
export type Value = string | number | Date | null | undefined;

/**
 * Converts between the text in a field and the value in the record. Each member is one step. Several formats are
 * applied in order.
 */
export interface Format {
  /** Changes the text while it is being typed. The caret keeps its position. */
  typing?: (text: string) => string;
  /** Converts the text into the value for the record. */
  parse?: (value: Value) => Value;
  /** Converts the record's value into text. Not called for a value that the user has just typed. */
  show?: (value: Value) => Value;
  /** Changes the text when the user leaves the field. The record then gets the new text's value. */
  leave?: (text: string) => string;
  /** The errors of the text. If there are any, the value is meaningless and no other rules are checked. */
  wrong?: (text: string) => Errors;
  inputmode?: 'numeric' | 'decimal' | 'text';
  autocapitalize?: 'characters';
}

/** An error with its message, or no error. */
export const only = (key: string, words: string | false): Errors => (words ? { [key]: words } : {});

/** For `type="number"`. Applied before all other formats. */
export const NUMBER: Format = { parse: (text) => (text === '' ? null : Number(text)) };

/**
 * The text of a field for `model`. While the user is typing, the text is not changed: "7" stays "7" although the record
 * has "007". Only values from elsewhere are written into the field.
 */
export function useText<T extends Value>(model: Ref<T>, formats: () => readonly Format[]) {
  const show = (value: Value) =>
    String(formats().reduce((shown, format) => (format.show ? format.show(shown) : shown), value) ?? '');
  const text = ref(show(model.value));
  /** The last value that was not typed here. */
  let given: Value = model.value;
  let written: Value = model.value;
  let isTyped = false;

  watch(model, (now) => {
    // The page may store the typed value in another form, for example as a date. The field keeps the user's text then,
    // too.
    if (now !== written) given = now;
    const isOwn = now === written || (isTyped && show(now) === show(written));
    written = now;
    if (isOwn) return;
    isTyped = false;
    text.value = show(now);
  });

  /** A text that is put back gives the record its former value, which may be written in another way: 99 or "99.00". */
  function valueOf(typed: string): Value {
    const value = formats().reduce((now: Value, { parse }) => (parse ? parse(now) : now), typed);
    const isPutBack = typed !== '' && typed === show(given) && (same(value, given) || sameId(value, given));
    return isPutBack ? given : value;
  }

  function write(typed: string): void {
    const before = model.value;
    isTyped = true;
    text.value = formats().reduce((now, { typing }) => typing?.(now) ?? now, typed);
    const value = valueOf(text.value);
    written = value;
    model.value = value as T;
    // If the page puts the old value back at once, the watcher above sees no change.
    void nextTick(() => {
      if (written === value && model.value === before && show(value) !== show(before)) reset();
    });
  }

  /** To be called when the user leaves the field. Does nothing if nothing was typed. */
  function leave(): void {
    if (!isTyped) return;
    const isAsGiven = written === given && text.value === show(given);
    const tidied = isAsGiven ? text.value : formats().reduce((now, format) => format.leave?.(now) ?? now, text.value);
    if (tidied !== text.value) write(tidied);
    isTyped = false;
  }

  /** Replaces the typed text by the record's value. */
  function reset(): void {
    isTyped = false;
    written = model.value;
    text.value = show(model.value);
  }

  const wrong = (): Errors => Object.assign({}, ...formats().map((format) => format.wrong?.(text.value)));
  return { text, write, leave, reset, wrong };
}
