/** A month as a number that counts on from one year to the next. */
export function monthOf(moment: number | string): number {
  const at = new Date(moment);
  return at.getUTCFullYear() * 12 + at.getUTCMonth();
}

/** As records name it, from 1 to 12. */
export const nameMonth = (month: number) => ({ year: Math.floor(month / 12), month: (month % 12) + 1 });

export const sum = (numbers: readonly number[]): number => numbers.reduce((total, number) => total + number, 0);

/** To a tenth. */
export const rounded = (number: number): number => Math.round(number * 10) / 10;

/** Over the latest whole months of a list that begins with the running one. */
export const averageOf = (months: readonly number[], count: number): number => sum(months.slice(1, count + 1)) / count;
