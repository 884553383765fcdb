import { isMissing } from '@/common/lib/model';
import { isNumber } from '@/common/lib/numbers';

type Text = string | number | null | undefined;

const asText = (input: Text) => String(input ?? '');

const WORD = /[\p{L}\p{N}][^\s-]*/gu;
const SMALL_WORD = /^(a|an|and|as|at|but|by|en|for|if|in|nor|of|on|or|per|the|to|vs?\.?|via)$/;
const HAS_DOT_INSIDE = /^.+\../;
const startWithCapital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

export function titlecase(input: Text): string {
  const text = asText(input).toLowerCase();
  const first = text.search(WORD);

  const staysSmall = (word: string, at: number) => {
    const [before, after] = [text.charAt(at - 1), text.charAt(at + word.length)];
    return (
      SMALL_WORD.test(word) &&
      at !== first &&
      after !== '' &&
      text.charAt(at - 2) !== ':' &&
      /[\s-]/.test(before) &&
      (after !== '-' || before === '-')
    );
  };
  return text.replace(WORD, (word: string, at: number) =>
    staysSmall(word, at) || HAS_DOT_INSIDE.test(word) ? word : startWithCapital(word),
  );
}

/** Title case. Keeps capitals like those in "ZQ" and "O'Neil", unless the whole text is in capitals. */
export function headline(input: Text): string {
  const text = asText(input);
  const words = titlecase(text).split(' ');
  if (text === text.toUpperCase()) return words.join(' ');
  const written = text.split(' ');
  return words.map((word, place) => (/\p{Lu}/u.test(written[place]) ? written[place] : word)).join(' ');
}

/** Writes the first word, or with `all` every word, with a capital. The rest stays as it is. */
export const capitalize = (input: Text, all?: boolean): string =>
  asText(input).replace(all ? WORD : /[\p{L}\p{N}]/u, startWithCapital);

export const hyphenscoretospaces = (input: Text): string | undefined =>
  asText(input).replace(/[-_]/g, ' ') || undefined;

/** Cuts a long text, between two words unless `breakOnChar` is given. */
export function characters<T>(input: T, chars?: number | string, breakOnChar?: boolean): T | string {
  if (!isNumber(chars)) return input;
  const most = Number(chars);
  if (most <= 0) return '';
  if (typeof input !== 'string' || input.length <= most) return input;
  const cut = input.slice(0, most);
  const lastBlank = cut.lastIndexOf(' ');
  if (breakOnChar) return `${cut.trimEnd()}…`;
  return `${lastBlank < 0 ? cut : cut.slice(0, lastBlank)}…`;
}

/** Formats a text as a telephone number, if it has the length of one. */
export function telephone<T>(input: T): T | string | undefined {
  if (isMissing(input)) return undefined;
  if (typeof input !== 'string' || input.length < 5 || input.length > 11) return input;
  const [line, exchange] = [input.slice(-4), input.slice(-7, -4)];
  if (input.length < 8) return `${exchange}-${line}`;
  if (input.length < 11) return `(${input.slice(0, -7)}) ${exchange}-${line}`;
  return `${input.charAt(0)} (${input.slice(1, 4)}) ${exchange}-${line}`;
}

export const splitPascalCase = <T>(input: T): T | string =>
  typeof input === 'string' ? startWithCapital(input.replace(/[A-Z]/g, ' $&')) : input;

export const addSpaceAfterComma = (input: Text): string | undefined => asText(input).replaceAll(',', ', ') || undefined;

/** No caller yet. */
export const replaceSingleQuotes = (input: Text): string =>
  asText(input).replace(/'|&apos;|&#39;|&#x27;/g, (quote) => (quote === "'" ? '"' : "'"));
