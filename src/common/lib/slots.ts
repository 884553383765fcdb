import { isNumber } from './numbers';

// `nextManUp`, `nextManUpMask` and `isNumberWithinRange` sort the given lists in place. Pass copies of reactive lists,
// or a watcher of the list would run endlessly.

const ascending = (a: unknown, b: unknown) => Number(a) - Number(b);

/**
 * Returns a function that gives the next free number up to `until` at each call, then null. The numbers before
 * `startAt` are added to `array`, as if they were in use.
 */
export function nextManUp(array: number[], until: number, startAt = 1) {
  for (let number = 1; number < startAt; number++) if (!array.includes(number)) array.push(number);
  array.sort(ascending);

  return {
    array,
    until,
    lastIndex: 0,
    lastItem: 0,
    loopFinished: false,
    done: false,

    reset(): void {
      this.lastIndex = 0;
      this.lastItem = 0;
      this.loopFinished = false;
      this.done = false;
    },

    getNext(): number | null {
      while (this.lastItem < this.until) {
        this.lastItem++;
        this.loopFinished = this.lastIndex === this.array.length;
        if (this.array[this.lastIndex] !== this.lastItem) return this.lastItem;
        this.lastIndex++;
      }
      this.loopFinished = true;
      this.done = true;
      return null;
    },
  };
}

/**
 * The lowest value of the mask that is not in use, as text. The number 0 and the text "0" count as different values.
 */
export function nextManUpMask<T extends string | number>(array: T[], mask: T[]): string | null {
  array.sort(ascending);
  const free = mask.sort(ascending).find((value) => !array.includes(value));
  return free === undefined ? null : String(free);
}

/** Whether every number of the list lies less than `distance` away. */
export function isNumberWithinRange(
  theNumber: number | string,
  theArray: (number | string)[],
  distance: number,
): boolean {
  const number = parseInt(String(theNumber), 10);
  const sorted = theArray.sort(ascending);
  return [sorted.at(0), sorted.at(-1)].every(
    (outermost) => outermost === undefined || Math.abs(Number(outermost) - number) < distance,
  );
}

/** More than any panel needs. Without a limit, "1-999999999" in a form would freeze the page. */
const MOST_NUMBERS = 10_000;

/** Converts "1,3-5,8" into an ascending list of numbers. Skips invalid parts, and numbers beyond the limit. */
export function numberRangeToCSV(stringNumbers: string): number[] {
  const numbers: number[] = [];
  for (const entry of stringNumbers.split(',')) {
    if (isNumber(entry)) {
      numbers.push(Number(entry));
      continue;
    }
    const [one, other] = entry.split('-');
    if (!isNumber(one) || !isNumber(other)) continue;
    const [low, high] = [Number(one), Number(other)].sort(ascending);
    if (numbers.length + high - low >= MOST_NUMBERS) continue;
    for (let number = Math.ceil(low); number <= high; number++) numbers.push(number);
  }
  return numbers.sort(ascending);
}
