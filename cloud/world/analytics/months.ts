/** The number of a month. It continues to count over the years. */
export function monthOf(moment: number | string): number {
  const at = new Date(moment);
  return at.getUTCFullYear() * 12 + at.getUTCMonth();
}

/** The year and the month, from 1 to 12, as records name them. */
export const nameMonth = (month: number) => ({ year: Math.floor(month / 12), month: (month % 12) + 1 });

export const sum = (numbers: readonly number[]): number => numbers.reduce((total, number) => total + number, 0);

/** Rounds to one decimal. */
export const rounded = (number: number): number => Math.round(number * 10) / 10;

/** The average of the latest complete months. The list begins with the current one. */
export const averageOf = (months: readonly number[], count: number): number => sum(months.slice(1, count + 1)) / count;
