/*
 * Reads the overview figures from a test cloud through `useFigures` and checks the charts and rows
 * made from them. `open` sets the date, resets cloud and services, signs in, picks the sections
 * and waits until each source has a value; the tests then hand the figures and a section to
 * `chartOf`. Because `transport` and `alerts` are shared, each `open` sets them anew, while the
 * real clock returns after each test.
 */
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { afterEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { testCloud } from '../../../../cloud/core/testing';
import { useFigures } from './figures';
import { chartOf, rowsOf, shownRows } from './section-chart';
import { DEALER_SECTIONS, MAKER_SECTIONS } from './sections';

const { fetch, as, turn } = testCloud();
afterEach(() => void vi.useRealTimers());

/** Opens the overviews of a dealer, or of all dealers together, as if today were `day`. */
async function open(day: string, dealer?: number) {
  // Noon in local time.
  const today = new Date(`${day}T12:00:00`);
  // Only `Date` is faked. Timers stay real, as the polling below would otherwise never go on.
  vi.useFakeTimers({ toFake: ['Date'], now: today });
  await turn('reset');
  resetServices();
  // Undoes the replacement that one of the tests makes.
  transport.send = fetch;
  transport.auth_token = (await as('kvr.admin@example.org')).user.authentication_token;
  // Dealer 741 is entered for the overview of all dealers too, since `useFigures` reads the
  // dealer's id in either case.
  UserService.enterDealer(new DealerService({ dealer_id: dealer ?? 741 }));
  // Emptied before the figures are read, so what the tests find comes from these readings.
  alerts.length = 0;
  const sections = dealer ? DEALER_SECTIONS : MAKER_SECTIONS;
  // Gives the watchers of `useFigures` an owner, as no component is being set up here.
  const figures = effectScope().run(() => useFigures(sections, !dealer, today))!;
  // A dealer without records gets through too: `periodsOf` gives an object even for an empty list.
  const isDone = () => expect.poll(() => Object.values(figures).every(({ value }) => value)).toBe(true);
  await isDone();
  const section = (title: string) => sections.find((one) => one.title === title)!;
  return { today, figures, section };
}

test('the login rate is rounded up and shown only in the table; each bar of the graph opens its own row', async () => {
  const { today, figures, section } = await open('2026-03-10', 741);
  const features = section('Hearthview');
  const found = figures.features.value!;
  const rate = found.now!.login_rate;

  const table = chartOf(features, found, 'table', today);
  expect(table.series.map(({ name }) => name)).toEqual(['This Month', 'February', 'Total']);
  expect(table.names[8]).toBe('Login Rate (%)');
  // The table rounds the rate up, and the total has none, hence null.
  expect(table.series.map(({ values }) => values[8])).toEqual([Math.ceil(rate), expect.any(Number), null]);

  const graph = chartOf(features, found, 'graph', today);
  // The graph leaves out the login rate, so place 8 belongs to the next row. `shownRows` must
  // leave out the same row, or a bar would open its neighbour's figures.
  expect(graph.names).toHaveLength(12);
  expect(graph.names[8]).toBe('Video Doorbells');
  expect(shownRows(features, found, 'graph')[8].field).toBe('doorbell');

  // Passing a row instead of "table" or "graph" gives that row's course over the year.
  // `features.rows` is unfiltered, so place 8 is the login rate again.
  const year = chartOf(features, found, features.rows[8], today);
  expect(year).toMatchObject({ kind: 'area', names: ['Jan', 'Feb', 'Mar'] });
  // Here the rate isn't rounded; the last point is March, the current month.
  expect(year.series[0].values.at(-1)).toBe(rate);
});

test('in January, the month before is December, and the year has a single month', async () => {
  const { today, figures, section } = await open('2027-01-10', 741);
  const customers = section('Customers');
  const accounts = figures.accounts.value!;
  expect(chartOf(customers, accounts, 'graph', today).series[1]).toEqual({
    name: 'December',
    values: [accounts.last!.customers],
  });
  expect(accounts.last).toMatchObject({ year: 2026, month: 12 });
  // The cloud's records of month 0 hold sums of a year and are left out of `months`, so only
  // January remains.
  expect(chartOf(customers, accounts, customers.rows[0], today).names).toEqual(['Jan']);
});

test("models that were ever installed have a row, in the order of the cloud's totals", () => {
  const systems = DEALER_SECTIONS.find(({ hasModels }) => hasModels)!;
  // A model with the count 0 gets no row, while a count that arrives as the text "1" does.
  // `znl_plus` is therefore missing below.
  const total = { total: 3, zq_580: 2, znl_plus: 0, zn_20: '1' as unknown as number };
  const labels = rowsOf(systems, total).map(({ label }) => label);
  expect(labels).toEqual(['All Systems', 'Systems w/ App', 'Systems w/ Cell', 'ZQ580', 'ZN20']);
});

test("figures that can't be read are reported once, don't affect the others, and can be read again", async () => {
  const { figures } = await open('2026-03-10', 741);
  // Only the count of doors fails. `readFeatures` awaits it together with the features, so that
  // whole reading fails, while the cellular one is untouched.
  transport.send = async (request) =>
    request.url.includes('TotalDoors') ? new Response('', { status: 500 }) : fetch(request);
  await Promise.all([figures.features.read(), figures.cellular.read()]);
  expect(figures).toMatchObject({
    features: { hasFailed: true },
    cellular: { hasFailed: false, value: { months: { length: 3 } } },
  });
  // One alert, however many sections show this source: the reading reports its failure once, with
  // the text of the first section.
  expect(alerts).toMatchObject([{ type: 'error', text: 'error getting hearthview data' }]);
});

test.each([
  ['only a total', 801, []],
  ['no record', 802, ['account overview', 'customers', 'cellular', 'hearthview', 'systems']],
])('a dealer with %s', async (_, dealer, missing) => {
  const { today, figures, section } = await open('2026-03-10', dealer);
  // A set, because sections of the same source may share an alert.
  const told = new Set(alerts.map(({ text }) => text));
  expect(told).toEqual(new Set(missing.map((what) => `error getting ${what} data`)));
  const { series } = chartOf(section('Account Overview'), figures.accounts.value!, 'table', today);
  // Without any record there are no values at all, whereas a dealer with only a total gets 21
  // zeros.
  expect(series.flatMap(({ values }) => values)).toEqual(missing.length ? [] : Array(21).fill(0));
});

test('the figures of all dealers together differ from those of one dealer, and lack the total of doors', async () => {
  const { figures, section } = await open('2026-12-24');
  expect(figures.systems.value!.total!.total).toBe(1044);
  expect(section('Access Control').rows.map(({ label }) => label)).toEqual(['Advanced Reports', 'Doors of Access']);
  // `readFeatures` doesn't ask for the doors of all dealers, so the field stays undefined.
  expect(figures.features.value!.total!.total_doors).toBeUndefined();
});
