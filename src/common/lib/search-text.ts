/** Phones type a curly apostrophe by themselves. */
export const plainApostrophes = (text: string): string => text.replace(/[‘’ʼ]/g, "'");

/** Letters that have no accent to take off. They are sorted like this, too. */
const PLAIN: Readonly<Record<string, string>> = { ø: 'o', ł: 'l', đ: 'd', ß: 'ss', æ: 'ae', œ: 'oe' };

/** As texts are compared in a search: "Peña’s" is found by "pena's", "Møller" by "moller". */
export const forSearch = (text: string): string =>
  plainApostrophes(text)
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[øłđßæœ]/g, (letter) => PLAIN[letter]);

/** The words that are looked for: each may stand anywhere. */
export const searchWords = (search: string): string[] => forSearch(search).split(/\s+/).filter(Boolean);

/** A text in pieces, to show which of them a search has found. */
export function foundPieces(text: string, search: string): { text: string; isFound: boolean }[] {
  const letters = Array.from(text.normalize('NFC'));
  // A letter may be compared as two or as none.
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
    if (last?.isFound === found.has(i)) last.text += letter;
    else pieces.push({ text: letter, isFound: found.has(i) });
  }
  return pieces;
}
