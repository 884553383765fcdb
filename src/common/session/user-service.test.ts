/*
 * Tests the session's rights, dealer context and sign-out without any cloud. Users, roles and
 * dealers are small objects, cast to their types, that hold just what the session reads. The
 * dealers answer `get` from memory, so a test can make one fail or delay it to check which dealer
 * ends up as the current one. Tests of hours fake the clock, which is set back after each test.
 */
import { resetServices } from '@/common/lib/service';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { CustomRole } from './custom-role';
import { type DealerInContext, type DealerRecord, type SignedInUser, UserService } from './user-service';

beforeEach(() => {
  sessionStorage.clear();
  resetServices();
});
afterEach(() => void vi.useRealTimers());

const person = (role: string, accessible_type = 'Dealer') =>
  ({ id: 1, email: 'a@example.com', accessible_type, accessible_id: 741, role }) as SignedInUser;

/**
 * Lacks Saturday, which `role` adds by default. The tests of hours run on a Saturday, so this
 * object alone makes a role that does not hold on that day.
 */
const everyDay = { sunday: true, monday: true, tuesday: true, wednesday: true, thursday: true, friday: true };
/**
 * '08:00:00' becomes 2000-01-01T08:00:00.000Z, while an empty hour stays an empty string, as `&&`
 * then returns its left side.
 */
const role = (permissions: object, hours = ['08:00:00', '17:00:00'], days: object = { ...everyDay, saturday: true }) =>
  ({
    ...days,
    user_auth_permissions: permissions,
    start_time: hours[0] && `2000-01-01T${hours[0]}.000Z`,
    end_time: hours[1] && `2000-01-01T${hours[1]}.000Z`,
  }) as CustomRole;

const dealer = (record: Partial<DealerRecord> & { id: number }, reachable: object[] = []) => {
  // Has no id or name until `get` is called, which fills the record into this same object and
  // returns it. `readDealer` relies on that, as it hands back the object it was given.
  const made: object = {
    initKeys: { dealer_id: record.id },
    get: vi.fn<DealerInContext['get']>(async () => ({
      dealer: Object.assign(made, { name: 'A' }, record) as DealerRecord,
    })),
    getCustomerCount: async () => 0,
    getReferralsCount: async () => 0,
    getDealerIntegrations: async () => [],
    getDealersForUser: async () => reachable.map((one) => ({ dealer: one })),
  };
  return made as unknown as DealerInContext;
};

type Check =
  | 'canViewCustomers'
  | 'canEditUsers'
  | 'canCreateUsers'
  | 'canUpdateHikDoorbellFirmware'
  | 'canViewUserSettingsPage'
  | 'canViewCustomersList'
  | 'enforceIpWhitelist';
test.each<[string, SignedInUser | undefined, Partial<Record<Check, boolean>>]>([
  ['nobody', undefined, { canViewCustomers: false, canViewCustomersList: false, canViewUserSettingsPage: true }],
  ['an operator', person('operator'), { canViewCustomers: true, canEditUsers: false, canCreateUsers: true }],
  ['the maker’s admin', person('admin', 'Supervisor'), { canViewCustomers: true, canUpdateHikDoorbellFirmware: false }],
  ['an accountant', person('accountant'), { canViewCustomers: false, canViewUserSettingsPage: false }],
])('%s may do what the role allows', (_, user, expected) => {
  if (user) UserService.setUser(user);
  // A row names just the checks it is about, and the others are not called.
  const checks = Object.keys(expected) as Check[];
  expect(Object.fromEntries(checks.map((check) => [check, UserService[check]()]))).toEqual(expected);
});

// The end is exclusive: 16:59:59 is inside, 17:00:00 is not. A span across midnight does not hold
// at 23:00, and `all_day` skips the comparison of hours. Passing `undefined` as hours takes the
// default of 8 to 17, whereas empty strings mean no hours.
test.each([
  ['inside its hours', role({ customers_view: true }), '16:59:59', true],
  ['at their last moment', role({ customers_view: true }), '17:00:00', false],
  ['without the key', role({}), '12:00:00', false],
  ['on another day', role({ customers_view: true }, undefined, everyDay), '12:00:00', false],
  ['across midnight', role({ customers_view: true }, ['22:00:00', '06:00:00']), '23:00:00', false],
  ['without hours', role({ customers_view: true }, ['', '']), '12:00:00', false],
  [
    'for whole days at midnight',
    { ...role({ customers_view: true }, ['00:00:00', '23:59:59']), all_day: true },
    '00:00:00',
    true,
  ],
])('a custom role %s', (_, customRole, time, expected) => {
  // The check reads the clock anew when called, so the interval that `start` sets up is not needed
  // here.
  vi.useFakeTimers({ now: new Date(`2026-05-09T${time}`) }); // a Saturday
  UserService.setUser({ ...person('technician'), customRole });
  expect(UserService.canViewCustomers()).toBe(expected);
});

test('the allow list binds an admin also outside the hours of the role', () => {
  // With empty hours the role is never in schedule, so a right that went by `customRoleAllows`
  // would be refused to the admin as well.
  const customRole = role({ enforce_ip_whitelist: true }, ['', '']);
  UserService.setUser({ ...person('admin'), customRole });
  expect(UserService.enforceIpWhitelist()).toBe(true);
  UserService.setUser({ ...person('operator'), customRole });
  expect(UserService.enforceIpWhitelist()).toBe(false);
});

test('a dealer is loaded once, and stays when another one can not be loaded', async () => {
  const first = dealer({ id: 42 });
  await UserService.setDealerInfo(first);
  const again = dealer({ id: 42 });
  // The id as a string still counts as the same dealer, so the current record is returned without
  // a read.
  await UserService.setDealerInfo(Object.assign(again, { initKeys: { dealer_id: '42' } }));
  expect(again.get).not.toHaveBeenCalled();

  const broken = dealer({ id: 43 });
  // The read fails before `enterDealer` is reached, so dealer 42 is not touched.
  vi.mocked(broken.get).mockRejectedValue(new Error('down'));
  await expect(UserService.setDealerInfo(broken)).rejects.toThrow('down');
  expect(UserService.dealer_id).toBe(42);
});

test('the dealer in context has one record, by whichever way it is read again', async () => {
  await UserService.setDealerInfo(dealer({ id: 42 }));
  const { dealerInfo } = UserService;
  // Without a `dealer_id` among its keys, the session learns only from the answer that this is
  // dealer 42. It then copies the new values into the existing record, so references to it stay
  // valid.
  const ofCustomer = Object.assign(dealer({ id: 42, name: 'B' }), { initKeys: { customer_id: 7 } });
  expect(await UserService.readDealer(ofCustomer)).toBe(dealerInfo);
  expect(UserService.dealerInfo?.name).toBe('B');
});

test('a slow dealer does not take the place of the one opened after it', async () => {
  const slow = dealer({ id: 1 });
  let answer!: (value: never) => void;
  // Keeps the answer back until `answer` is called, after the second dealer has been entered.
  vi.mocked(slow.get).mockReturnValue(new Promise((done) => (answer = done)));
  const loading = UserService.setDealerInfo(slow);
  await UserService.setDealerInfo(dealer({ id: 2 }));
  // The late answer still resolves the first call, but a newer dealer was asked for meanwhile, so
  // it is not entered.
  answer({ dealer: { id: 1, name: 'Slow' } } as never);
  await loading;
  expect(UserService.dealer_id).toBe(2);
});

test('a parent dealer’s user on a child dealer', async () => {
  // The user belongs to 741. Dealer 5 is its child and 6 belongs to 9, so one dealer remains in
  // the list, and 741 becomes the parent because it has a child.
  const reachable = [
    { id: 741, allow_billing: true },
    { id: 5, parent_id: 741 },
    { id: 6, parent_id: 9 },
  ];
  await UserService.prepForDealerUser(dealer({ id: 741 }, reachable), person('admin'));
  expect([UserService.isParentDealerLogin(), UserService.parentDealerOnChild()]).toEqual([true, false]);
  expect(UserService.parentDealerInfo.dealers).toHaveLength(1);
  await UserService.setDealerInfo(dealer({ id: 5 }));
  expect([UserService.parentDealerOnChild(), UserService.canViewDealerInvoices()]).toEqual([true, true]);
});

test('a session lasts over a reload, and nothing of it over a sign-out', () => {
  UserService.login('a@example.com', 'T0P');
  expect(sessionStorage.getItem('auth_token') ?? '').not.toContain('T0P');
  resetServices();
  // The token lives in the transport, not in the service, so it is removed by hand to imitate a
  // reload. `isAuthenticated` must then find it in the tab's store.
  UserService.auth_token = undefined;
  expect(UserService.isAuthenticated()).toBe(true);
  UserService.logout();
  expect([UserService.isAuthenticated(), UserService.auth_token]).toEqual([false, undefined]);
});

test('work that began before a sign-out does not count in the next session', async () => {
  let end = () => {};
  const old = UserService.whileBusy(new Promise<void>((done) => (end = done)));
  // Signing out replaces the set of running work. The old work later removes itself from the old
  // set and can't affect the new one.
  UserService.logout();
  expect(UserService.isBusy).toBe(false);
  end();
  await old;
  // Never ends. It counts at once, as `whileBusy` adds the work before its first `await`.
  void UserService.whileBusy(new Promise(() => {}));
  expect(UserService.isBusy).toBe(true);
});
