/** The words for a code. Codes count exactly: "Cell" is not "cell", and the number 1 is not the text "1". */
export function wordsFor<T>(words: Readonly<Record<string, string>>, code: unknown, otherwise: T): string | T {
  return typeof code === 'string' && Object.hasOwn(words, code) ? words[code] : otherwise;
}
