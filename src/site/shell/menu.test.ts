/*
 * Signs in different users against the test cloud and checks which menu entries they see, where
 * the logo leads and which dealer the links carry. The transport and the router are set once,
 * while the services are reset before each test, so a test starts without a user and has to call
 * signIn first. The expected lists are read through visible and labelOf, which makes the tests
 * cover the checks, the guard and the dropping of empty groups together.
 */
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { resetServices } from '@/common/lib/service';
import { useRouter } from '@/common/router/current';
import { createStateRouter } from '@/common/router/router';
import { LoginService } from '@/common/sign-in/login-service';
import { updateRights } from '@/common/session/current-user';
import { UserService } from '@/common/session/user-service';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { openSystem } from '@/common/systems/testing';
import { siteStates } from '@/site/states';
import { beforeEach, expect, test } from 'vitest';
import { createMemoryHistory } from 'vue-router';
import { testCloud } from '../../../cloud/core/testing';
import { followDealer } from '../resolves';
import { home } from './home';
import { type GroupName, labelOf, MENU, paramsOf, visible } from './menu';

const { fetch, as } = testCloud();
transport.send = fetch;
useRouter(
  createStateRouter({ states: siteStates, home: 'page.login', notFound: 'page.404', history: createMemoryHistory() }),
);
beforeEach(resetServices);

/** Signs in as the site does, and works for a dealer. */
async function signIn(email: string, dealer_id?: number): Promise<void> {
  // The function that as returns sends requests as that user. Only its token is taken here, so
  // that the services' own requests run as the same user.
  transport.auth_token = (await as(email)).user.authentication_token;
  const me = await LoginService.getMyInformation();
  if (me.accessible_type === 'Dealer') await LoginService.signInDealerUser(me);
  else UserService.setUser(me);
  const dealer = new DealerService({ dealer_id: dealer_id ?? me.accessible_id });
  // A supervisor for whom the test names no dealer takes the second branch, so no dealer is
  // selected for that user.
  if (dealer_id && UserService.isSupervisorAccessible()) await UserService.setSelectedDealer(dealer);
  else await UserService.setDealerInfo(dealer);
}
const labels = (entries: Parameters<typeof visible>[0]) => visible(entries).map((entry) => labelOf(entry));
/**
 * Searches only the visible entries, so a hidden group gives an empty list, just as a group
 * without entries does.
 */
function group(name: GroupName): string[] {
  const found = visible(MENU).find((entry) => 'name' in entry && entry.name === name);
  return found && 'entries' in found ? labels(found.entries) : [];
}

/**
 * Also the base for the parent dealer's menu below. There replace changes only the first match,
 * which is the entry "Customers".
 */
const ADMIN =
  'Search, Customers, Dealer Dashboard, Tools, Personnel, News Items, Tech Locator, Dealer Resources, Customer Referrals, Billing, Settings';

// The logo column holds the dealer_id from home(), or undefined if the logo leads nowhere. The
// parent dealer appears twice: on its own it has no Search, Customers or Tools, because hasWork
// fails. Working for 741 it gets them, but its logo still leads to its own dealer 241.
test.each([
  { email: 'admin@example.com', menu: ADMIN, logo: 741 },
  { email: 'tech@example.com', menu: 'Search, Customers, Tools, News Items, Dealer Resources, Settings', logo: 741 },
  { email: 'manager@example.com', menu: 'Tools', logo: 741 },
  { email: 'books@example.com', menu: 'Billing', logo: undefined },
  {
    email: 'parent@example.net',
    menu: 'Dealers List, Dealer Dashboard, Personnel, News Items, Dealer Resources, Customer Referrals, Billing, Settings',
    logo: 241,
  },
  {
    email: 'parent@example.net',
    dealer: 741,
    menu: ADMIN.replace('Customers', 'Dealers List, Customers'),
    logo: 241,
  },
  {
    email: 'kvr.admin@example.org',
    menu: 'KVR Search Home, Dealer Dashboard, News Items, Dealer Resources, Competitor Upgrade Program, Customer Referrals, Velsor Stats, Accounting Reports',
    logo: undefined,
  },
])('$email, working for $dealer, gets the right menu', async ({ email, dealer, menu, logo }) => {
  await signIn(email, dealer);
  expect(labels(MENU).join(', ')).toBe(menu);
  expect(home()?.dealer_id).toBe(logo);
});

test('while a new dealer is being created, the name of the previous one is not shown', async () => {
  await signIn('kvr.admin@example.org', 741);
  followDealer();
  const blank = new DealerService({ dealer_id: 'new' });
  await blank.get();
  UserService.enterDealer(blank);
  followDealer();
  expect(UserService.selectedDealer).toBeUndefined();
  // The link must carry the user's own dealer 1, and not 741, for which the user worked before.
  expect(paramsOf({ label: 'KVR Search Home', to: 'app.dealer.search' })).toMatchObject({ dealer_id: '1' });
});

test('the menu and the rights follow what colleagues change during the day', async () => {
  await signIn('admin@example.com');
  followDealer();
  // Waits for the starting count, as it may arrive after followDealer has returned. Without it,
  // the 292 below would not prove a change.
  await expect.poll(() => UserService.dealerInfo!.numberOfCustomers).toBe(291);
  const tess = await as('tech@example.com');
  await tess('POST', 'apiUrl/v2/dealers/741/customers', { customer: { name: 'Harbor Grill', email: 'a@example.com' } });
  const uma = await as('both@example.com');
  await uma('PUT', 'apiUrl/v2/dealers/741', { dealer: { allow_log_in_as_customer: false } });

  // Both changes were made by other users' requests, so this call has to bring the new count and
  // the withdrawn feature into the session.
  await updateRights();
  expect(UserService.dealerInfo!.numberOfCustomers).toBe(292);
  expect(UserService.hasFeature('allow_log_in_as_customer')).toBe(false);
});

test('users who may only view orders find them under "Tools"', async () => {
  await signIn('manager@example.com');
  // "Orders Dashboard" is the only tool that is not wrapped in the tool check, so it can remain
  // where worksAtDealer fails.
  expect(group('tools')).toEqual(['Orders Dashboard']);
});

test('the menu of a system depends on its kind and an open backup, but not on running work', async () => {
  await signIn('admin@example.com');
  await openSystem(5001, 2001, 'showControlSystem');
  const all = group('programming');
  // "Schedules" appears once although two entries have that label, as each has its own check.
  expect(all).toEqual(
    'Automation, Full Programming, Print Programming, Profiles, Remote Update, Schedules, System Analytics, System Information, System Reports, System Tests, User Codes'.split(
      ', ',
    ),
  );
  // Running work matters to entries with waits, which visible does not look at. The list must
  // therefore stay the same.
  UserService.running.add('a test');
  expect(group('programming')).toEqual(all);

  const [newest] = await PanelProgArchiveService.getBackupsForPanel(5001);
  await PanelProgArchiveService.cache.backup.load(newest.Id);
  // "System Tests" asks for a panel but not for a live one, and "System Information" asks for
  // neither. The other entries use onLivePanel and disappear.
  expect(group('programming')).toEqual(['System Information', 'System Tests']);
  // While a backup is loaded, onLivePanel hides its entries, so it is closed before the next
  // systems are compared.
  PanelProgArchiveService.cache.backup.clear(false);

  await openSystem(5012, 2001, 'showControlSystem'); // a system with nothing but cameras
  expect(group('programming')).toEqual(['System Information']);
  await openSystem(6150, 2007, 'showControlSystem'); // a system without a panel
  expect(group('programming')).toEqual(['System Information']);
  await openSystem(5021, 2006, 'showControlSystem'); // a panel whose programming nobody can read
  expect(group('programming')).toEqual(['Remote Update', 'System Analytics', 'System Information', 'System Reports']);
});

test('a technician with a custom role who comes from the phone app gets only the entries that the guard allows', async () => {
  const milo = await as('van+3@example.com');
  await milo('PUT', 'dealerApiUrl/api/v1/dealers/741/roles/customers/2001/panels/5007/claim', {});
  await signIn('van+3@example.com');
  await openSystem(5007, 2001, 'showControlSystem');
  expect(labels(MENU)).toEqual([UserService.controlSystem?.name, 'Dealer Resources']);
  expect(group('programming')).toEqual(['Full Programming']);
  expect(home()).toBeUndefined();
});
