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

/** The found entry that is most likely meant: the one that is typed in full, else one that begins so, else the first. */
export function bestMatch<T>(found: readonly Entry<T>[], typed: string): Entry<T> | undefined {
  const text = forSearch(typed);
  const fitting = (fits: (label: string) => boolean) =>
    found.find(({ label, disable }) => !disable && fits(forSearch(label)));
  return fitting((label) => label === text) ?? fitting((label) => label.startsWith(text)) ?? fitting(() => true);
}

/** Like `entrySearch`, for a list that is only read at the first search. */
export function laterSearch<T>(read: () => Promise<readonly Entry<T>[]>) {
  const load = askOnce(async () => entrySearch(await read()));
  return async (search: string) => (await load())(search);
}
