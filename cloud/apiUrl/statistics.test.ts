/*
 * Tests the panel statistics through the requests that a client would send: the daily list, a
 * report on demand and the hourly values. A fresh cloud and a signed-in administrator are set up
 * before each test, so reports ordered in one test don't change the counts in another. The helpers
 * hide the paths and unwrap the answers, and the tests rely on the sample panels of the test
 * cloud, which are told apart by their ids.
 */
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../core/testing';

let cloud: ReturnType<typeof testCloud>;
let ada: Awaited<ReturnType<typeof cloud.as>>;
beforeEach(async () => {
  cloud = testCloud();
  // The helper "ask" looks at its job once and doesn't wait, so this has to be set before a test
  // orders a report.
  await cloud.turn('speed', { factor: 0 });
  ada = await cloud.as('admin@example.com');
});

/**
 * Makes reported_at acceptable to Date.parse, which wants a string, although the other fields are
 * numbers or null.
 */
type Report = Record<string, number | null> & { reported_at: never };
const reports = async (id: number): Promise<Report[]> => {
  const { data } = await ada('GET', `apiUrl/v2/panels/${id}/panel_statistics`);
  return data.map(({ panel_statistic }: { panel_statistic: Report }) => panel_statistic);
};
/**
 * Takes three steps: order the report, read the job, then fetch the report whose id the job left
 * in its details. If the job failed, the job itself is returned, so that a test can look at its
 * error.
 */
async function ask(id: number) {
  const order = { panel_id: id, daily_report: { to: 'R' } };
  const { data } = await ada('POST', `apiUrl/v2/panels/${id}/send_telvor_message`, order);
  const { job } = (await ada('GET', `jobStatusUrl/v2/jobs/${data.job.uuid}`)).data;
  if (job.status !== 'success') return job;
  const answer = await ada('GET', `apiUrl/v2/refreshed_panel_statistics/${job.details.object_id}?json=1`);
  return answer.data.refreshed_panel_statistic;
}
const hours = (id: number, query: string) =>
  ada('GET', `reportsApiUrl/api/v1/panels(${id})/hv.GetPanelStatistics()?${new URLSearchParams(query)}`);

test('a panel has a report for each day, even for a day without values', async () => {
  const all = await reports(5001);
  expect(all).toHaveLength(60);
  expect(all[4]).toMatchObject({ ac_voltage: null, current_cell_signal: null });
  // Days without values count as 70, which lies within the expected 62 to 91. A null would become
  // 0 in Math.min and spoil the check.
  const signals = all.flatMap(({ strongest_cell_signal: best, weakest_cell_signal: worst }) => [
    best ?? 70,
    worst ?? 70,
  ]);
  expect([Math.min(...signals) >= 62, Math.max(...signals) <= 91]).toEqual([true, true]);
  expect(all.filter(({ cell_retries }) => cell_retries === 7)).toHaveLength(1);
});

test.each([
  ['warns', 5007, [{ current_cell_signal: 84, network_retries: 5, dc_voltage: 120 }]],
  ['is at its limits', 5009, [{ ac_voltage: 100, dc_voltage: 37 }]],
  ['has no SIM', 5013, [{ current_cell_signal: null, cell_retries: null, ac_voltage: 138 }]],
  ['has nothing to tell', 5011, [{ ac_voltage: null, network_retries: null }]],
  ['was never asked', 5008, []],
  ['is too old', 5004, []],
  ['is offline', 5005, []],
])('the newest report of a panel that %s', async (_, id, values) => {
  // The slice holds one report or none, so the same comparison also serves the panels for which an
  // empty list is expected.
  expect((await reports(id)).slice(0, 1)).toMatchObject(values);
});

test('a report on demand has new values, and is in the list from then on', async () => {
  const [before] = await reports(5007);
  const first = await ask(5007);
  expect(first.current_cell_signal).not.toBe(before.current_cell_signal);
  expect([first.dc_voltage, (await ask(5007)).dc_voltage]).toEqual([expect.any(Number), null]);
  const now = await reports(5007);
  // These are the 60 daily reports and the two that were just ordered.
  expect(now).toHaveLength(62);
  expect(Date.parse(now[0].reported_at)).toBeGreaterThan(Date.parse(before.reported_at));
});

test('a panel that takes no job sends no report', async () => {
  expect(await ask(5017)).toMatchObject({ status: 'error', details: { message: 'Panel is busy at the keypad' } });
  expect(await reports(5017)).toHaveLength(60);
});

test('the hours of a month come page by page, the newest first', async () => {
  // Three days have 72 hours, more than the 50 that fit on a page, so a link to the next page is
  // expected.
  const begin = new Date(Date.now() - 3 * 86_400_000).toISOString();
  const filter = `$filter=cell_tower_id ne null and reported_at gt ${begin}&$orderby=reported_at desc`;
  const { data } = await hours(5001, filter);
  expect(data.value).toHaveLength(50);
  expect(data['@odata.nextLink']).toContain('$skip=50');
  const [{ reported_at, hour }] = data.value;
  expect(Date.now() - Date.parse(reported_at)).toBeLessThan(3_600_000);
  expect(hour).toBe(new Date(reported_at).getUTCHours());
  expect(data.value).toContainEqual(expect.objectContaining({ cell_tower_id: '<b>17</b>' }));
  const without = await Promise.all([5010, 5013].map(async (id) => (await hours(id, filter)).data.value));
  expect(without).toEqual([[], []]);
});

test('statistics can be seen only with the right to do so, and only of the dealer’s own panels', async () => {
  const pia = await cloud.as('print@example.com');
  const hal = await cloud.as('admin@example.net');
  // The report must exist before it is requested below: an unknown one gives 404 before any right
  // is checked, and the 403 would not appear.
  await ask(5001);
  const paths = [
    'apiUrl/v2/panels/5001/panel_statistics',
    'apiUrl/v2/refreshed_panel_statistics/112001',
    'reportsApiUrl/api/v1/panels(5001)/hv.GetPanelStatistics()',
  ];
  for (const path of paths)
    expect([(await pia('GET', path)).status, (await hal('GET', path)).status]).toEqual([403, 404]);
});
