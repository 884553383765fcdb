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
 * that say the same, the chosen one. It is sure if no other one can be meant.
 */
export function bestMatch<T>(
  found: readonly Entry<T>[],
  typed: string,
  isChosen: (entry: Entry<T>) => boolean,
): { best?: Entry<T>; isSure: boolean } {
  const text = forSearch(typed);
  const enabled = found.filter(({ disable }) => !disable);
  const full = enabled.filter(({ label, caption = '' }) => [label, caption].some((one) => forSearch(one) === text));
  const chosen = full.find(isChosen);
  const best = chosen ?? full[0] ?? enabled.find(({ label }) => forSearch(label).startsWith(text)) ?? enabled[0];
  return { best, isSure: chosen !== undefined || (full.length || enabled.length) === 1 };
}

/** Like `entrySearch`, for a list that is only read at the first search. */
export function laterSearch<T>(read: () => Promise<readonly Entry<T>[]>) {
  const load = askOnce(async () => entrySearch(await read()));
  return async (search: string) => (await load())(search);
}
