import { askOnce } from '@/common/lib/ask-once';
import { forSearch, searchWords } from '@/common/lib/search-text';

/** An entry of a list to choose from. */
export interface Entry<T> {
  value: T;
  label: string;
  /** A second line, to distinguish entries with the same label. It is searched, too. */
  caption?: string;
  disable?: boolean;
}

/** Returns a search for entries that contain all words, in any order. */
export function entrySearch<T>(entries: readonly Entry<T>[]): (search: string) => readonly Entry<T>[] {
  const texts = entries.map(({ label, caption = '' }) => forSearch(`${label} ${caption}`));
  return (search) => {
    const words = searchWords(search);
    return words.length ? entries.filter((_, i) => words.every((word) => texts[i].includes(word))) : entries;
  };
}

/**
 * The found entry that is most likely meant: one that is typed in full, else one that begins so, else the first. Of two
 * that say the same, the chosen one.
 */
export function bestMatch<T>(
  found: readonly Entry<T>[],
  typed: string,
  isChosen: (entry: Entry<T>) => boolean,
): Entry<T> | undefined {
  const text = forSearch(typed);
  const enabled = found.filter(({ disable }) => !disable);
  const full = enabled.filter((entry) => says(entry, text));
  return full.find(isChosen) ?? full[0] ?? enabled.find((one) => forSearch(one.label).startsWith(text)) ?? enabled[0];
}
const says = ({ label, caption = '' }: Entry<unknown>, text: string) =>
  forSearch(label) === text || forSearch(caption) === text;

/** The found entry that no other one can be mistaken for: the only one, or the only one that is typed in full. */
export function surelyMeant<T>(
  found: readonly Entry<T>[],
  typed: string,
  isChosen: (entry: Entry<T>) => boolean,
): Entry<T> | undefined {
  const text = forSearch(typed);
  const enabled = found.filter(({ disable }) => !disable);
  const full = enabled.filter((entry) => says(entry, text));
  const [one, ...others] = full.length ? full : enabled;
  return others.length ? full.find(isChosen) : one;
}

/** Like `entrySearch`, for a list that is only read at the first search. */
export function laterSearch<T>(read: () => Promise<readonly Entry<T>[]>) {
  const load = askOnce(async () => entrySearch(await read()));
  return async (search: string) => (await load())(search);
}
