/** Also true for texts that are a number: " 12 ", but not "" or "12a". */
export function isNumber(n: unknown): boolean {
  if (typeof n === 'string') return Number.isFinite(Number(n)) && !Number.isNaN(parseFloat(n));
  return Number.isFinite(n);
}

export function pad(n: string | number, width: number, z = '0'): string {
  const text = String(n);
  return text.length < width ? z.repeat(width - text.length) + text : text;
}

/** Removes the blanks and hyphens with which long numbers are printed in groups. */
export const ungrouped = (text: string): string => text.replace(/[\s-]/g, '');

const whole = new Intl.NumberFormat('en');
/** 1014 as "1,014" */
export const withCommas = (count: number): string => whole.format(count);

/** "1 system", "1,014 systems" */
export const counted = (count: number, what: string): string => `${withCommas(count)} ${what}${count === 1 ? '' : 's'}`;

export const between = (num: number, min?: number | null, max?: number | null): boolean =>
  (min ?? -Infinity) <= num && num <= (max ?? Infinity);

export function getRandomIntInclusive(min: number, max: number): number {
  const [lowest, highest] = [Math.ceil(min), Math.floor(max)];
  return lowest + Math.floor(Math.random() * (highest - lowest + 1));
}

/** No caller yet. */
export const hexToDecimal = (hex: string): number => parseInt(hex, 16);
