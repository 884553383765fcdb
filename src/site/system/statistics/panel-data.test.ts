/*
 * Runs usePanelData against a faked transport in which the daily report arrives at once, while the
 * hourly readings wait until a test releases them. That gap is what matters here: it is the time
 * in which a user may already choose another series or period. Each test opens its own page,
 * changes it or lets the hours come, and then compares the chart, the period or the chosen day.
 */
import { transport } from '@/common/api/http';
import type { LoadedPanel } from '@/common/systems/control-system-model';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { usePanelData } from './panel-data';

const PANEL = { id: 1, hardware_model: 'ZQ580', hardware_family: 'ZQ580', software_version: '212' } as LoadedPanel;
const NOW = '2026-06-13T09:42:00Z';
const REPORT = { reported_at: NOW, current_cell_signal: 73, network_retries: 2, ac_voltage: 170 };
/**
 * Newest first, on two calendar days. The last one lies exactly 24 hours before the newest and is
 * therefore missing from the expected tips.
 */
const HOURS = [
  { reported_at: NOW, hour: 9, current_cell_signal: 73, cell_tower_id: '17' },
  { reported_at: '2026-06-12T23:42:00Z', hour: 23, current_cell_signal: 80, cell_tower_id: '17' },
  { reported_at: '2026-06-12T09:42:00Z', hour: 9, current_cell_signal: 90, cell_tower_id: '17' },
];

beforeEach(() => {
  // Converted to this zone, 09:42Z would read 2:42 AM. The expected 9:42 AM holds only if the
  // digits are kept as they were reported.
  vi.stubEnv('TZ', 'America/Los_Angeles');
  vi.useFakeTimers({ now: Date.parse(NOW) + 60_000 });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

/** Opens the page with its daily data. `hoursCome` then lets the hourly data arrive. */
async function open() {
  let hoursCome = () => {};
  const hours = new Promise<void>((resolve) => (hoursCome = resolve));
  transport.send = async (request) => {
    const isDaily = new Request(request).url.endsWith('panel_statistics');
    if (isDaily) return Response.json([{ panel_statistic: REPORT }]);
    await hours;
    return Response.json({ value: HOURS });
  };
  const data = effectScope().run(() => usePanelData(PANEL, () => 'Verizon'))!;
  await vi.waitFor(() => expect(data.chart?.names).toEqual(['6/13/26 9:42 AM']));
  return {
    data,
    async hoursCome() {
      hoursCome();
      await vi.waitFor(() => expect(data.page.hourlyPanelData).toHaveLength(2));
    },
  };
}

test('the newest 24 hours replace the daily values once they are there', async () => {
  const { data, hoursCome } = await open();
  await hoursCome();
  expect(data.showHourlyData).toBe(true);
  expect(data.chart?.tips).toEqual([
    'Tower: 17\nTime: 6/12/26 11:42 PM\nSignal: -80 dBm',
    'Tower: 17\nTime: 6/13/26 9:42 AM\nSignal: -73 dBm',
  ]);
  data.active = 'widget5';
  expect([data.chartTitle, data.page.dataDaysBack]).toEqual(['Retries-Network', 30]);
});

test('a series or period that the user has chosen meanwhile stays', async () => {
  const other = await open();
  other.data.active = 'widget5';
  await other.hoursCome();
  expect(other.data.chart?.series[0].values).toEqual([2]);

  const week = await open();
  // Seven days is not the initial 30, so load takes it as the user's choice and does not switch to
  // the hours.
  week.data.page.dataDaysBack = 7;
  await week.hoursCome();
  expect(week.data.showHourlyData).toBe(false);
});

test('a click on a day opens its hours, even if there are none', async () => {
  const { data, hoursCome } = await open();
  expect(data.jumpToHourlyView).toBeUndefined();
  await hoursCome();
  // Now the hours are already shown, so there is no day to click.
  expect(data.jumpToHourlyView).toBeUndefined();
  data.page.dataDaysBack = 7;
  data.jumpToHourlyView?.(0);
  expect([data.whichDay, data.chart?.series[0].values]).toEqual(['2026/06/13', [-80, -73]]);
  data.whichDay = '2026/06/11';
  expect([data.whichDay, data.chart?.series[0].values]).toEqual(['2026/06/11', []]);
});
