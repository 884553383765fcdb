import { forSearch } from '@/common/lib/search-text';
import { wait } from '@/common/lib/wait';
import type { QSelect } from 'quasar';
import { nextTick, type Ref } from 'vue';

/** After this time in ms, a letter begins a new word. */
const PAUSE = 1500;

/**
 * The place of the entry that begins with the letters. One letter, typed again and again, goes through all entries that
 * begin with it.
 */
export function placeOf(letters: string, labels: readonly string[], current: number): number {
  const isRepeated = new Set(letters).size === 1;
  const text = isRepeated ? letters[0] : letters;
  const begins = (label: string) => forSearch(label).startsWith(text);
  const next = isRepeated ? labels.findIndex((label, place) => place > current && begins(label)) : -1;
  return next >= 0 ? next : labels.findIndex(begins);
}

/**
 * Finds an entry of a list by its first letters, like any list of the browser. Quasar alone also takes one that has them
 * somewhere: "mass" would choose the Marshall Islands.
 */
export function useFirstLetters(select: Readonly<Ref<QSelect | null>>) {
  let letters = '';
  let typedAt = 0;
  /** For a word that is chosen, or left. What is typed then is another one. */
  const forget = () => {
    letters = '';
  };
  async function find(press: KeyboardEvent): Promise<void> {
    const { key, altKey, ctrlKey, metaKey, timeStamp } = press;
    if (press.defaultPrevented) return; // Quasar tells of each key twice
    if (key?.length !== 1 || altKey || ctrlKey || metaKey) return;
    if (timeStamp - typedAt > PAUSE) letters = '';
    if (key === ' ' && !letters) return; // opens the list
    const list = select.value!;
    if (list.useInput || list.readonly || list.disable) return;
    press.preventDefault();
    letters += forSearch(key);
    typedAt = timeStamp;
    const labels = (list.options ?? []).map((entry: unknown) => String((entry as { label?: unknown })?.label ?? entry));
    const place = placeOf(letters, labels, list.getOptionIndex());
    list.showPopup();
    await nextTick();
    if (place < 0) return;
    list.setOptionIndex(place - 1);
    list.moveOptionSelection(1, true);
    await wait(0); // a list that has just opened is drawn now
    list.scrollTo(place);
  }
  return { find, forget };
}
