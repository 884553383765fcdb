/*
 * Checks the quick reports against a simulated cloud with demo data. Most tests load a report as
 * the admin of dealer 741 and turn its rows into texts with `read`, so that loader, paths and
 * columns are tested together. The last test signs in another user with fewer rights, and
 * therefore replaces the token that the tests before it share.
 */
import { transport } from '@/common/api/http';
import type { CustomRole } from '@/common/api/roles';
import { DealerService } from '@/common/customers/dealer-service';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import type { StateConfig } from '@/common/router/states';
import { UserService } from '@/common/session/user-service';
import { LoginService } from '@/common/sign-in/login-service';
import { textOf } from '@/common/widgets/table/columns';
import { beforeAll, describe, expect, test } from 'vitest';
import type { VNode } from 'vue';
import { testCloud } from '../../../../cloud/core/testing';
import { QUICK_REPORTS } from '../hub/quick-reports';
import { reportsStates } from '../states';
import addedToday from './added-today';
import appUsers from './app-users';
import cameras from './cameras';
import customers from './customers';
import installsByType from './installs-by-type';
import lowCellSignal from './low-cell-signal';
import notLte from './not-lte';
import type { QuickReport } from './quick-report';
import withoutAppUse from './without-app-use';
import withoutApps from './without-apps';

const { fetch, as } = testCloud();
// From here on, the services' requests are answered by the test cloud.
transport.send = fetch;

beforeAll(async () => {
  transport.auth_token = (await as('admin@example.com')).user.authentication_token;
  // Some reports take the dealer's name or customers from `UserService` instead of the id given to
  // `load`, so this must be the same dealer as in `read`.
  await UserService.setDealerInfo(new DealerService({ dealer_id: 741 }));
});

/** The texts of each row, by the labels of the columns. */
async function read<Row extends object>({ load, columns }: QuickReport<Row>): Promise<Record<string, string>[]> {
  // Calls the loader and the columns directly, without the page, so hidden columns are read as
  // well.
  const rows = await load(741);
  return rows.map((row) => Object.fromEntries(columns.map((column) => [column.label, textOf(column, row)])));
}

/** No record in the demo world has these. */
const UNUSED = ['Address 2', 'Phone 2'];

test.each([
  ['app users', () => read(appUsers())],
  ['cameras', () => read(cameras({ report_type: 'all' }))],
  ['customers', () => read(customers())],
  ['installs', () => read(installsByType)],
  ['systems added today', () => read(addedToday)],
  ['systems with a weak signal', () => read(lowCellSignal)],
  ['systems without app use', () => read(withoutAppUse)],
  ['systems without apps', () => read(withoutApps)],
])('each column in the list of %s has data', async (_, load) => {
  const rows = await load();
  // A column is silent if each row shows nothing or a dash; a single real value is enough to pass.
  // This finds mistyped paths. An empty list fails too, because there is no first row to take the
  // labels from.
  const silent = Object.keys(rows[0]).filter((label) => rows.every((row) => ['', '-'].includes(row[label])));
  expect(silent.filter((label) => !UNUSED.includes(label))).toEqual([]);
});

test('the address decides which cameras are listed', async () => {
  const names = async (report_type: string) =>
    (await read(cameras({ report_type }))).map((camera) => camera['Camera Name']);
  expect(await names('offline')).toEqual(['Loading Dock']);
  expect(await names('online')).not.toContain('Loading Dock');
  // Every object inherits `toString`, so this shows that only the report's own kinds are accepted.
  expect(await names('toString')).toEqual([]);
});

test('the systems whose modem loses its network are listed once each, with their latest signal', async () => {
  const rows = await notLte.load(741);
  // The number belongs to the demo data: a system listed twice, or one left out, changes it.
  expect(rows).toHaveLength(11);
  const [signal] = notLte.columns.filter(({ key }) => key === 'signal');
  expect(signal.value(rows.find(({ control_system }) => control_system.name === 'Cabin 3')!)).toBeGreaterThan(0);

  // Asks for many systems at once and expects one row for each id, so that neither a lost nor a
  // repeated row goes unnoticed.
  const ids = (await DashboardDataService.getPanelsForDealer(741)).map(({ id }) => id);
  expect(await DashboardDataService.getPanelsWithSignal(741, ids)).toHaveLength(ids.length);
});

describe('a customer without a system', () => {
  const names = async () => (await read(customers())).map((row) => row['Customer Name']);

  test('is on the list of customers', async () => {
    // Compared as sets, because a customer with several systems has a row, and thus the name,
    // several times.
    const known = await DashboardDataService.getCustomersForDealer(741);
    expect(new Set(await names())).toEqual(new Set(known.map(({ name }) => name)));
  });

  test('does not hide the others if reading such customers fails', async () => {
    // Only paths that end in `/customers` fail. The rows with systems come from another request
    // and must still be listed.
    transport.send = async (request) =>
      new URL(request.url).pathname.endsWith('/customers') ? new Response('{}', { status: 503 }) : fetch(request);
    expect(await names()).toContain('John Smith');
    // The transport is shared, so the tests that follow need the working one back.
    transport.send = fetch;
  });
});

const HIDDEN = ['customers_view', 'systems_view', 'app_users_view'] as const;

// The second value is the number of lists that stay open. Each list needs the right to see
// customers, so none remains without it. Without the systems, four do: systems without apps, those
// with the arm only app, app users and customers.
test.each([
  [HIDDEN[0], 0],
  [HIDDEN[1], 4],
  [HIDDEN[2], 9],
])('users whose role lacks %s get no link to a report that they may not open', async (hidden, open) => {
  const ada = await as('admin@example.com');
  const path = 'dealerApiUrl/api/v1/dealers/741/roles/1103';
  const { data: role }: { data: CustomRole } = await ada('GET', path);
  // `customers_list_view` has to be off, because it suffices for both `seesCustomers` and
  // `seesSystems`, and would hide the effect of a missing `customers_view` or `systems_view`.
  const rights = { ...role.user_auth_permissions, reporting_analytics_view: true, customers_list_view: false };
  // Sets all three rights, so that exactly one is missing whatever the role had before.
  for (const key of HIDDEN) rights[key] = key !== hidden;
  await ada('PUT', path, { ...role, user_auth_permissions: rights });
  // The role is saved before this user signs in, so that the information read at the sign-in has
  // the changed rights.
  transport.auth_token = (await as('office@example.com')).user.authentication_token;
  await LoginService.signInDealerUser(await LoginService.getMyInformation());

  const links = QUICK_REPORTS.flat().flatMap((section) => section.links.map(({ to }) => to));
  // A set, as several links may lead to one report. Audits are left out, because their pages have
  // no `report` to read.
  const lists = new Set(links.filter((to) => !to.endsWith('_audit')));
  const rows = [...lists].map((to): StateConfig => reportsStates[to as keyof typeof reportsStates]);
  const allowed = rows.filter(({ allow }) => allow!(UserService));
  for (const { view } of allowed) {
    // Calls the view's loader and its `render` by hand. The node is never mounted; it just gives
    // access to the report in its props.
    const { render } = (await (view as () => Promise<unknown>)()) as { render: () => VNode };
    const { report } = render().props!;
    // Reads each allowed report with the reduced rights, so the test also fails if a state lets
    // users in whose data can't be loaded.
    await read(typeof report === 'function' ? report({ report_type: 'all' }) : report);
  }
  expect(allowed).toHaveLength(open);
});
