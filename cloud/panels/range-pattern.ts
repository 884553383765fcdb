import { numberRangeToCSV } from '@/common/lib/slots';

/**
 * Patterns for the numbers from `low` to `high`, each for a run that differs in one digit and all that follow: 500 to
 * 799 is "[5-7]\d\d".
 */
function blocksOf(low: number, high: number): string[] {
  const blocks: string[] = [];
  for (let from = low; from <= high;) {
    let size = 1;
    while (from > 0 && from % (size * 10) === 0 && from + size * 10 - 1 <= high) size *= 10;
    const digit = Math.floor(from / size) % 10;
    const last = Math.min(9, digit + Math.floor((high - from + 1) / size) - 1);
    const before = Math.floor(from / size / 10) || '';
    const digits = last > digit ? `[${digit}-${last}]` : digit;
    blocks.push(`${before}${digits}${'\\d'.repeat(String(size).length - 1)}`);
    from += (last - digit + 1) * size;
  }
  return blocks;
}

/** A pattern for the numbers of a text like "1-6, 11-14", with or without leading zeros. */
export function patternOfRange(range: string): string {
  const blocks: string[] = [];
  const numbers = numberRangeToCSV(range);
  let low = 0;
  numbers.forEach((number, place) => {
    if (numbers[place + 1] === number + 1) return;
    blocks.push(...blocksOf(numbers[low], number));
    low = place + 1;
  });
  return `0*(${blocks.join('|')})`;
}
