import { copy } from './model';
import { saysSame } from './record-edits';

interface Choice<R extends object> {
  /** The record as it was read. */
  readonly stored: Partial<R> | undefined;
  /** Whether the choice is the one that is stored. */
  readonly isStored: boolean;
  /** What the choice sets in other fields. */
  readonly sets: Partial<R>;
  /** What the choice before it has set. */
  readonly before?: Partial<R>;
}

/**
 * To be called after a choice that fills or empties other fields of a record. They are worked out from the record as it
 * was read, and not from what the choice before has left:
 *
 * - If the stored choice is back, the fields that it sets have their stored values again.
 * - So has a field that only the choice before had set, unless the user has edited it since.
 */
export function followChoice<R extends object>(record: R, { stored, isStored, sets, before = {} }: Choice<R>): void {
  if (!stored) return void Object.assign(record, sets);
  const isLeft = (name: string) => !(name in sets) && saysSame(record[name as keyof R], before[name as keyof R]);
  const back = [...Object.keys(before).filter(isLeft), ...(isStored ? Object.keys(sets) : [])];
  const values = Object.fromEntries(back.map((name) => [name, copy(stored[name as keyof R])]));
  Object.assign(record, sets, values);
}
