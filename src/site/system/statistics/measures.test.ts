/*
 * Pins down from which value on a reading is shown in red, and when the newest one is marked, for
 * various models and carriers.
 */
import { DAILY_CHARTS, type SeriesKey } from '@/common/statistics/daily';
import { expect, test } from 'vitest';
import { isBeyond, limitsOf, needsAttention } from './measures';

const chartOf = (key: SeriesKey) => DAILY_CHARTS.find((chart) => chart.key === key)!;

// NaN as the last value stands for "no limit": the row then expects that nothing is beyond it.
test.each<[SeriesKey, string, string | null, well: number, past: number]>([
  ['CurrentSignal', 'ZQ580', 'Verizon', -84, -85],
  ['WorstSignal', 'ZQ580', 'AT&T', -84, -85],
  ['BestSignal', 'ZQ580', null, -84, -85],
  ['CurrentSignal', 'ZQ580', 'TMobile', -110, NaN],
  ['RetriesNetwork', 'ZN40', null, 4, 5],
  ['ACVoltage', 'ZQ580', null, 14.1, 14],
  ['BatteryVoltage', 'ZN20L', null, 12.1, 12],
  ['ACVoltage', 'ZNLP', null, 10.1, 10],
  ['BatteryVoltage', 'SkyvaneV', null, 3.8, 3.7],
  ['ACVoltage', 'MicroSkyvane', null, 1, NaN],
])('%s of a %s with %s: fine at %d, red at %d', (key, hardware_model, carrier, well, past) => {
  const limits = limitsOf(chartOf(key), { hardware_model, carrier });
  expect(isBeyond(limits, well)).toBe(false);
  expect(isBeyond(limits, past)).toBe(!Number.isNaN(past));
});

test('the newest signal is marked from the threshold of its carrier on, if that is known', () => {
  const warns = (carrier: string | null, newest: number) =>
    needsAttention(chartOf('CurrentSignal'), { hardware_model: 'ZQ580', carrier }, newest);
  // At -84 the newest signal is already marked, though the table above still counts it as fine.
  expect([warns('Verizon', -84), warns('AT&T', -84), warns('Verizon', -83)]).toEqual([true, true, false]);
  // Without a known threshold the comparison is with NaN, which is false for every signal.
  expect([warns('TMobile', -110), warns(null, -110)]).toEqual([false, false]);
});
