import { forSearch, searchWords } from '@/common/lib/search-text';

/** One of many to choose from. */
export interface Entry<T> {
  value: T;
  label: string;
  /** A second line, to tell those of one name apart. It is searched, too. */
  caption?: string;
  disable?: boolean;
}

/** Finds the entries that hold every word, wherever it stands. */
export function entrySearch<T>(entries: readonly Entry<T>[]): (search: string) => readonly Entry<T>[] {
  const texts = entries.map(({ label, caption = '' }) => forSearch(`${label} ${caption}`));
  return (search) => {
    const words = searchWords(search);
    return words.length ? entries.filter((_, i) => words.every((word) => texts[i].includes(word))) : entries;
  };
}

/** The same in a list that is read when somebody first looks for something, and again if that failed. */
export function laterSearch<T>(read: () => Promise<readonly Entry<T>[]>) {
  let find: Promise<ReturnType<typeof entrySearch<T>>> | undefined;
  async function load() {
    try {
      return entrySearch(await read());
    } catch (failure) {
      find = undefined;
      throw failure;
    }
  }
  return async (search: string) => (await (find ??= load()))(search);
}
