/** Replaces curly apostrophes, which phones type automatically. */
export const plainApostrophes = (text: string): string => text.replace(/[‘’ʼ]/g, "'");

/** Letters that `normalize` does not split into a plain letter and an accent. */
const PLAIN: Readonly<Record<string, string>> = { ø: 'o', ł: 'l', đ: 'd', ß: 'ss', æ: 'ae', œ: 'oe' };

const IS_PLAIN = /^[ -~]*$/;

const withoutAccents = (text: string) =>
  plainApostrophes(text)
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[øłđßæœ]/g, (letter) => PLAIN[letter]);

/** Converts a text for comparing it in a search: "penas" finds "Peña’s", and "moller" finds "Møller". */
export const forSearch = (text: string): string => {
  const plain = IS_PLAIN.test(text) ? text.toLowerCase() : withoutAccents(text); // most texts in long lists are plain
  return plain.replaceAll("'", '');
};

/** The words of a search. Each may be found anywhere in a text. */
export const searchWords = (search: string): string[] => forSearch(search).split(/\s+/).filter(Boolean);

/** Splits a text into pieces, so that those found by a search can be highlighted. */
export function foundPieces(text: string, search: string): { text: string; isFound: boolean }[] {
  const letters = Array.from(text.normalize('NFC'));
  // `forSearch` may turn one letter into two, or into none.
  const compared = letters.flatMap((letter, i) =>
    forSearch(letter)
      .split('')
      .map((unit) => ({ unit, i })),
  );
  const all = compared.map(({ unit }) => unit).join('');
  const found = new Set<number>();
  for (const word of searchWords(search))
    for (let at = all.indexOf(word); at >= 0; at = all.indexOf(word, at + 1))
      for (const { i } of compared.slice(at, at + word.length)) found.add(i);

  const pieces: { text: string; isFound: boolean }[] = [];
  for (const [i, letter] of letters.entries()) {
    const last = pieces.at(-1);
    const isWithin = found.has(i - 1) && found.has(i + 1); // an apostrophe is not compared
    const isFound = found.has(i) || (isWithin && forSearch(letter) === '');
    if (last?.isFound === isFound) last.text += letter;
    else pieces.push({ text: letter, isFound });
  }
  return pieces;
}
