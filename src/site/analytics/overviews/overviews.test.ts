import { wire } from '@/common/api/http';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { afterEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { testCloud } from '../../../../cloud/core/testing';
import { type Periods, useFigures } from './figures';
import { chartOf, rowsOf, shownRows } from './section-chart';
import { DEALER_SECTIONS, MAKER_SECTIONS } from './sections';

const { fetch, as, turn } = testCloud();
afterEach(() => void vi.useRealTimers());

/** The figures of a dealer as they are on that day, or those of all dealers. */
async function open(day: string, dealer?: number) {
  const today = new Date(`${day}T12:00:00`);
  vi.useFakeTimers({ toFake: ['Date'], now: today });
  await turn('reset');
  resetServices();
  wire.send = fetch;
  wire.auth_token = (await as('kvr.admin@example.org')).user.authentication_token;
  UserService.dealer_id = dealer ?? 741;
  alerts.length = 0;
  const sections = dealer ? DEALER_SECTIONS : MAKER_SECTIONS;
  const { found, load } = effectScope().run(() => useFigures(sections, !dealer, today))!;
  const isDone = () => expect.poll(() => Object.values(found).filter(Boolean).length).toBe(4);
  await isDone();
  const section = (title: string) => sections.find((one) => one.title === title)!;
  return { today, found, load, isDone, section };
}

test('the login rate, rounded up, stands in the table alone; what is chosen in the graph is what stands there', async () => {
  const { today, found, section } = await open('2026-03-10', 741);
  const features = section('Hearthview');
  const figures = found.features as Periods;
  const rate = figures.now!.login_rate;

  const table = chartOf(features, figures, 'table', today);
  expect(table.series.map(({ name }) => name)).toEqual(['This Month', 'February', 'Total']);
  expect(table.names[8]).toBe('Login Rate (%)');
  expect(table.series.map(({ values }) => values[8])).toEqual([Math.ceil(rate), expect.any(Number), null]);

  const graph = chartOf(features, figures, 'graph', today);
  expect(graph.names).toHaveLength(12);
  expect(graph.names[8]).toBe('Video Doorbells');
  expect(shownRows(features, figures, 'graph')[8].field).toBe('doorbell');

  const year = chartOf(features, figures, features.rows[8], today);
  expect(year).toMatchObject({ kind: 'area', names: ['Jan', 'Feb', 'Mar'] });
  expect(year.series[0].values.at(-1)).toBe(rate);
});

test('in January the month before is December, and the year has one month', async () => {
  const { today, found, section } = await open('2027-01-10', 741);
  const customers = section('Customers');
  const accounts = found.accounts as Periods;
  expect(chartOf(customers, accounts, 'graph', today).series[1]).toEqual({
    name: 'December',
    values: [accounts.last!.customers],
  });
  expect(accounts.last).toMatchObject({ year: 2026, month: 12 });
  expect(chartOf(customers, accounts, customers.rows[0], today).names).toEqual(['Jan']);
});

test('models have a row once they were installed, in the order in which the cloud counts them', () => {
  const systems = DEALER_SECTIONS.find(({ hasModels }) => hasModels)!;
  const total = { total: 3, zq_580: 2, znl_plus: 0, zn_20: '1' as unknown as number };
  const labels = rowsOf(systems, total).map(({ label }) => label);
  expect(labels).toEqual(['All Systems', 'Systems w/ App', 'Systems w/ Cell', 'ZQ580', 'ZN20']);
});

test('figures that fail are told once, leave the others alone, and can be asked for again', async () => {
  const { found, load, isDone } = await open('2026-03-10', 741);
  wire.send = async (request) =>
    request.url.includes('TotalDoors') ? new Response('', { status: 500 }) : fetch(request);
  void load('features');
  void load('cellular');
  await isDone();
  expect(found).toMatchObject({ features: 'failed', cellular: { months: { length: 3 } } });
  expect(alerts).toEqual([{ type: 'error', text: 'error getting hearthview data' }]);
});

test.each([
  ['only a total', 801, []],
  ['no record', 802, ['account overview', 'customers', 'cellular', 'hearthview', 'systems']],
])('a dealer with %s', async (_, dealer, missing) => {
  const { today, found, section } = await open('2026-03-10', dealer);
  const told = new Set(alerts.map(({ text }) => text));
  expect(told).toEqual(new Set(missing.map((what) => `error getting ${what} data`)));
  const { series } = chartOf(section('Account Overview'), found.accounts as Periods, 'table', today);
  expect(series.flatMap(({ values }) => values)).toEqual(missing.length ? [] : Array(21).fill(0));
});

test('all dealers together have more systems than one, and no count of doors', async () => {
  const { found, section } = await open('2026-12-24');
  expect((found.systems as Periods).total!.total).toBe(1044);
  expect(section('Access Control').rows.map(({ label }) => label)).toEqual(['Advanced Reports', 'Doors of Access']);
  expect((found.features as Periods).total!.total_doors).toBeUndefined();
});
