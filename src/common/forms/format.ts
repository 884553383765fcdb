import { type Ref, ref, watch } from 'vue';
import type { Errors } from './rules';

/** What steps pass on: a text, or what a record holds. */
export type Value = string | number | Date | null | undefined;

/** How the text in a field and the value in the record belong together. Every member is a step; several formats run in order. */
export interface Format {
  /** What the text itself becomes while it is typed. The caret stays. */
  typing?: (text: string) => string;
  /** On the way from the text to the record. */
  parse?: (value: Value) => Value;
  /** On the way back: only for a value that the user did not type. */
  show?: (value: Value) => Value;
  /** The text once the field is left. From then on the record holds what it shows. */
  leave?: (text: string) => string;
  /** What is wrong with the text. The value then says nothing, and no other rule judges it. */
  wrong?: (text: string) => Errors;
  inputmode?: 'numeric' | 'decimal' | 'text';
  autocapitalize?: 'characters';
}

/** One key with its words, or nothing wrong. */
export const only = (key: string, words: string | false): Errors => (words ? { [key]: words } : {});

/** A number input's own steps, before all others. */
export const NUMBER: Format = { parse: (text) => (text === '' ? '' : Number(text)) };

/**
 * The text of a field that holds `model`. While the user types, the text is the user's: 7 stays 7, though the record
 * says 007. Only a value from elsewhere is written into the field.
 */
export function useText<T extends Value>(model: Ref<T>, formats: () => readonly Format[]) {
  const show = (value: Value) =>
    String(formats().reduce((shown, format) => (format.show ? format.show(shown) : shown), value) ?? '');
  const text = ref(show(model.value));
  let written: Value = model.value;
  let isTyped = false;

  watch(model, (now) => {
    // A page may keep what was typed in a form of its own, a date say: the field goes on showing the user's text.
    const isOwn = now === written || (isTyped && show(now) === show(written));
    written = now;
    if (isOwn) return;
    isTyped = false;
    text.value = show(now);
  });

  function write(typed: string): void {
    isTyped = true;
    text.value = formats().reduce((now, { typing }) => typing?.(now) ?? now, typed);
    written = formats().reduce((value: Value, { parse }) => (parse ? parse(value) : value), text.value);
    model.value = written as T;
  }

  /** A field that the user only passed keeps showing what the record holds. */
  function leave(): void {
    if (!isTyped) return;
    const tidied = formats().reduce((now, format) => format.leave?.(now) ?? now, text.value);
    if (tidied !== text.value) write(tidied);
    isTyped = false;
  }

  /** What the record holds, in place of what was typed. */
  function reset(): void {
    isTyped = false;
    written = model.value;
    text.value = show(model.value);
  }

  const wrong = (): Errors => Object.assign({}, ...formats().map((format) => format.wrong?.(text.value)));
  return { text, write, leave, reset, wrong };
}
