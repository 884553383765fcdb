import { isBlank } from '@/common/lib/model';
import { zpad, zpadIPV6 } from '@/common/filters/numbers';
import { showDollars } from '@/common/lib/money';
import { isNumber, ungrouped } from '@/common/lib/numbers';
import { type MaybeRefOrGetter, toValue } from 'vue';
import { type Format, only, type Value } from './format';

// Formats for fields: `<text-field :format="twZeroPad(3)">`. Their arguments may be refs or functions, whose values may
// change.

export const twCapitalize: Format = { typing: (text) => text.toUpperCase(), autocapitalize: 'characters' };

/** For `type="number"`: the record holds the number as text. */
export const twNumberToString: Format = {
  parse: (number) => String(number ?? ''),
  show(stored) {
    const number = stored === 0 ? Number.NaN : Number.parseFloat(String(stored));
    return Number.isNaN(number) ? '' : number;
  },
};

/** Shows the whole number at the start of a stored text: "08" as 8. No caller yet. */
export const twStringToNumber: Format = {
  show(stored) {
    const number = Number.parseInt(String(stored), 10);
    return Number.isNaN(number) ? '' : number;
  },
};

/**
 * Fills a number with leading zeros: in the record at once, in the field when it is left. Does nothing without a
 * length.
 */
export function twZeroPad(length: MaybeRefOrGetter<number | string | null | undefined>): Format {
  const fill = (text: Value) => zpad(String(text ?? ''), Number(toValue(length) ?? 0));
  return { parse: fill, leave: fill, inputmode: 'numeric' };
}

/** Like `twZeroPad`, but an emptied field stays empty. */
export function padded(length: number): Format {
  const fill = (text: string) => text && zpad(text, length);
  return { parse: (text) => fill(String(text ?? '')), leave: fill, inputmode: 'numeric' };
}

/** Removes blanks at both ends. */
export const TRIMMED: Format = { parse: (text) => String(text ?? '').trim() };

/** For long numbers that are printed in groups, and may be typed like that. */
export const UNGROUPED: Format = { parse: (text) => ungrouped(String(text ?? '')), leave: ungrouped };

const expand = (text: Value) => zpadIPV6(String(text ?? '').trim());
export const twZeroPadIpv6: Format = { parse: expand, leave: expand };

/** The number in a text like "$1,234.50", or null. One dot or dash at the end is still being typed. */
function plainNumber(text: string): string | null {
  const plain = text.replace(/[^\d.-]/g, '').replace(/\D$/, '');
  return isNumber(plain) ? plain : null;
}
const money = (value: Value) => (!isBlank(value) && Number.isFinite(Number(value)) ? showDollars(Number(value)) : '');

type Bound = MaybeRefOrGetter<number | string | null | undefined>;

/** Amounts as plain-number text. A bound that is not given sets no limit; one that is empty counts as 0. */
export function twCurrencyFormat({ min, max }: { min?: Bound; max?: Bound } = {}): Format {
  const limits = () => [toValue(min) ?? -Infinity, toValue(max) ?? Infinity].map(Number);

  function range(): string {
    const [lowest, highest] = limits();
    if (lowest === -Infinity) return `Valid amounts go up to ${money(highest)}`;
    if (highest === Infinity) return `Valid amounts start at ${money(lowest)}`;
    return `Valid amounts are ${money(lowest)} to ${money(highest)}`;
  }

  return {
    parse: (text) => plainNumber(String(text)),
    show: money,
    leave: (text) => money(plainNumber(text)) || text,
    wrong(text) {
      const amount = plainNumber(text);
      if (amount === null) return only('invalid', text.trim() !== '' && 'Not an amount, such as 12.50');
      const [lowest, highest] = limits();
      return only('currencyerrors', (Number(amount) < lowest || Number(amount) > highest) && range());
    },
    inputmode: 'decimal',
  };
}

/** Numbers of outputs, which may begin with a letter: "F1" is F01, 7 is 007. */
export function twOutputPad(length: MaybeRefOrGetter<number | string | null | undefined>): Format {
  function fill(value: Value): string {
    const text = String(value ?? '').toUpperCase();
    const wanted = Number(toValue(length) ?? 0);
    if (!wanted) return String(value ?? '');
    if (wanted !== 3 || text.length >= 3) return zpad(text, wanted);
    if (!text) return '';
    return /^[A-Z]/.test(text) ? `${text[0]}0${text.slice(1)}` : zpad(text, 3);
  }
  return { parse: fill, leave: fill };
}
