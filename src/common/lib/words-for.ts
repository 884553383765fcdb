/** The words for a code. It must match exactly: neither "Cell" for "cell", nor the number 1 for the text "1". */
export function wordsFor<T>(words: Readonly<Record<string, string>>, code: unknown, otherwise: T): string | T {
  return typeof code === 'string' && Object.hasOwn(words, code) ? words[code] : otherwise;
}
