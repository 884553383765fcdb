import { isBlank } from '@/common/lib/model';
import { computed, reactive, shallowRef } from 'vue';
import type { Control } from './form';

interface Entry<T> {
  readonly label: string;
  readonly value: T;
}

/**
 * For a field that offers choices. The record can contain a value that is not among them any more, like a person who
 * was deleted. It can still be chosen until the record is saved with another one.
 */
export function useStoredChoice<T>(control: Control, chosen: () => Entry<T>, isListed: (value: T) => boolean) {
  const unlisted = (entry: Entry<T> | undefined) =>
    entry && !isBlank(entry.value) && !isListed(entry.value) ? [entry] : [];
  const before = shallowRef<Entry<T>>();
  return reactive({
    /** The chosen value, if it is not in the list. */
    chosen: computed(() => unlisted(chosen())),
    /** The value that the user has replaced, if it is not in the list. */
    replaced: computed(() =>
      control.dirty ? unlisted(before.value).filter(({ value }) => value !== chosen().value) : [],
    ),
    /** To be called when the user chooses, before the new value is taken over. */
    noteReplaced(): void {
      // What a choice elsewhere takes from the list later must not come back by this.
      if (!control.dirty) [before.value] = unlisted(chosen());
    },
  });
}
