/*
 * Checks the calculations behind the dealer's health figures: standing, chart, trend, sales year
 * and modems to replace. The functions that depend on today take it as an argument, so the cases
 * pass a fixed local time and no clock is faked.
 */
import type { DealerInformation, DealerLevel, SalesOverview } from '@/common/api/analytics';
import { expect, test } from 'vitest';
import { salesChart, salesYear, standingOf, trendOf } from './sales';
import { modemsToUpgradeADay } from './sunset';

/**
 * A level's code is its position counted from 1, so "2" means 5000 to 9999.
 */
const LEVELS: DealerLevel[] = [
  { LowerLimit: 0, UpperLimit: 4999 },
  { LowerLimit: 5000, UpperLimit: 9999 },
  { LowerLimit: 10_000, UpperLimit: 19_999 },
];
// 9999.5 is already over, though it doesn't reach the 10,000 of the next level. "O" is no number,
// finds no range and so counts as met.
test.each([
  ['2', 4999, 'under'],
  ['2', 5000, 'met'],
  ['2', 9999, 'met'],
  ['2', 9999.5, 'over'],
  ['3', 30_000, 'met'], // no sales exceed the highest level
  ['O', 1, 'met'],
])('level %s with sales of %d a month: %s', (DealerLevel, Sales3MonthAverage, standing) => {
  const sales = { Sales3MonthAverage } as SalesOverview;
  expect(standingOf(sales, { DealerLevel } as DealerInformation, LEVELS)).toBe(standing);
});

test("the chart shows each month's sales beside those of the year before, with their trend", () => {
  const months = [
    { Year: 2025, Month: 12, Sales: 1000, PreviousYear: 2024, PreviousSales: 0 },
    { Year: 2026, Month: 1, Sales: 1_234_567.5, PreviousYear: 2025, PreviousSales: 999 },
  ];
  const { names, tips } = salesChart(months);
  expect(names).toEqual(['Dec', 'Jan']);
  expect(tips![1]).toBe('Sales for Jan, 2025\n$999.00\nSales for Jan, 2026\n$1,234,567.50');
  // The mean is 4 and the slope 8 / 5 = 1.6, so the line starts at 4 - 1.5 * 1.6 = 1.6.
  expect(trendOf([1, 5, 3, 7])).toEqual([1.6, 3.2, 4.8, 6.4].map((value) => expect.closeTo(value)));
  expect(trendOf([])).toEqual([]);
});

test.each([
  ['New Year’s Eve, after midnight in the cloud', '2026-12-31T21:00', 2027, 2027],
  ['January, in a list that ends with December', '2027-01-10T12:00', 2026, 2027],
  ['a list that failed', '2026-12-31T21:00', undefined, 2026],
])('the sales year: %s', (_, now, last, year) => {
  // Without a year, `months` is undefined and only the date counts, which gives 2026.
  const months = last && [{ Year: last, Month: 1, Sales: 0, PreviousYear: last - 1, PreviousSales: 0 }];
  expect(salesYear(months || undefined, new Date(now))).toBe(year);
});

// From Monday the 26th five weekdays are left, and 7 / 5 is rounded up to 2. Late on the 30th that
// day still counts, so 3 / 1 = 3. At the first moment of the 31st the result is 0.
test.each([
  ['2022-12-26T09:00', 7, 2], // Monday to Friday
  ['2022-12-24T09:00', 5, 1], // a Saturday
  ['2022-12-30T23:59', 3, 3],
  ['2022-12-26T09:00', 0, 0],
  ['2022-12-31T00:00', 7, 0],
])('on %s, %d old modems mean %d replacements each weekday', (now, modems, aDay) => {
  expect(modemsToUpgradeADay(modems, new Date(now))).toBe(aDay);
});
