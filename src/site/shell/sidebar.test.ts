/*
 * Mounts the sidebar with a working router and the test cloud, clicks entries and checks where the
 * user ends up, which entries are disabled and which group is open. Each test starts with
 * openMenu, which signs in, opens a system, mounts the menu and goes to the dealer's dashboard, in
 * that order. The helpers it returns share that one router and menu.
 */
import { transport } from '@/common/api/http';
import { resetServices } from '@/common/lib/service';
import { useRouter } from '@/common/router/current';
import { createStateRouter } from '@/common/router/router';
import { ROUTER } from '@/common/router/use-states';
import { LoginService } from '@/common/sign-in/login-service';
import { UserService } from '@/common/session/user-service';
import { openSystem } from '@/common/systems/testing';
import { siteStates } from '@/site/states';
import { flushPromises, mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test, vi } from 'vitest';
import { createMemoryHistory } from 'vue-router';
import { testCloud } from '../../../cloud/core/testing';
import { useLayout } from './layout';
import Sidebar from './sidebar.vue';

const { fetch, as } = testCloud();
transport.send = fetch;

/** Opens the menu as a dealer's admin who works on a large panel, on a wide screen. */
async function openMenu() {
  // Removes the session and the running work that an earlier test may have left in the shared
  // services.
  resetServices();
  // Quasar's gt.sm begins at 1024 pixels, so useIsWide is true at 1280. The width has to be set
  // before mount installs Quasar, which reads it.
  vi.stubGlobal('innerWidth', 1280);
  transport.auth_token = (await as('admin@example.com')).user.authentication_token;
  await LoginService.signInDealerUser(await LoginService.getMyInformation());
  await openSystem(5001, 2001, 'showControlSystem');
  const opened = vi.fn<() => void>();
  // The pages are empty, as these tests are only about where the menu leads.
  const bare = Object.fromEntries(
    Object.entries(siteStates).map(([name, { url, ...row }]) => [
      name,
      {
        url,
        abstract: 'abstract' in row,
        params: 'params' in row ? row.params : undefined,
        view: { render: () => null },
      },
    ]),
  );
  const router = createStateRouter({
    states: bare as unknown as typeof siteStates,
    home: 'app.dealer.dashboard',
    notFound: 'page.404',
    opened,
    history: createMemoryHistory(),
  });
  useRouter(router);
  const menu = mount(Sidebar, {
    attachTo: document.body,
    global: { plugins: [[Quasar, {}], router], provide: { [ROUTER as symbol]: router } },
  });
  await router.go('app.dealer.dashboard', { dealer_id: 741 });
  // Forgets the calls made by the first navigation, so that tests count only what their own clicks
  // open.
  opened.mockClear();

  // Finds entries by title, since the text is empty while only icons are shown. The search is
  // repeated at each call, so attributes are those of the latest rendering.
  const entry = (label: string) => menu.findAll('.q-item').find((one) => one.attributes('title') === label)!;
  async function click(label: string): Promise<string> {
    await entry(label).trigger('click');
    // Navigation is asynchronous, so the current state may be read only after it has settled.
    await flushPromises();
    return router.current.value.name;
  }
  return { entry, click, opened };
}

test('an entry that has to wait for the panel stays in the menu, and works again when the panel is free', async () => {
  const { entry, click } = await openMenu();
  UserService.running.add('a test');
  expect(await click('User Codes')).toBe('app.dealer.dashboard');
  expect(entry('User Codes').attributes('aria-disabled')).toBe('true');
  // This entry has no waits, so it works even though the panel is busy.
  expect(await click('System Tests')).toBe('app.panel_programming.system_tests');
  UserService.running.clear();
  expect(await click('User Codes')).toBe('app.panel_programming.user_codes');
  expect(entry('User Codes').attributes('aria-current')).toBe('page');
});

test('"Customers" loads its screen again from elsewhere, and does nothing if it is open', async () => {
  const { click, opened } = await openMenu();
  await click('Customers');
  expect(opened).not.toHaveBeenCalled();
  await click('News Items');
  expect(await click('Customers')).toBe('app.dealer.dashboard');
  // One call is for "News Items" and one for the return to "Customers". The first click added
  // none, as its screen was already open.
  expect(opened).toHaveBeenCalledTimes(2);
});

test('one group is open at a time; after the menu has shown only icons, it is that of the system', async () => {
  const { entry, click } = await openMenu();
  const open = () =>
    ['Main Lodge', 'Tools', 'Settings'].filter((one) => entry(one).attributes('aria-expanded') === 'true');
  // "Main Lodge" is the open system's name, which serves as the label of its group. It is open
  // without a click.
  expect(open()).toEqual(['Main Lodge']);
  await click('Tools');
  expect(open()).toEqual(['Tools']);
  await click('Tools');
  expect(open()).toEqual([]);

  await click('Icons only');
  expect(useLayout().value.isCollapsed).toBe(true);
  expect(entry('Tools').text()).toBe('');
  await click('Show the whole menu');
  // No group was open before the menu was collapsed, so the system's group is chosen afresh and
  // not restored.
  expect(open()).toEqual(['Main Lodge']);
});
