/*
 * Tests the router of both front ends in a browser, with a harness page in place of the real
 * screens. `go` changes the screen by name, `visit` by address, and `back` and `reload` as the
 * browser does; each answers with the name, parameters, address and shown views that result. The
 * harness also has a log of loads and opened screens, a guard that can be replaced, and switches
 * that make a load fail. The groups go from finding a state, by address and by name, to keeping
 * screens and data, and end with changes that are refused, overtaken or broken off.
 */
import { describe, expect, test } from 'vitest';
import { openRouter, useRouter } from './router/open';

useRouter();

const SYSTEM = 'dealer.customer.controlsystem';
/**
 * Given as numbers, though they come back as strings, since an address has nothing but text.
 */
const IDS = { dealer_id: 1, customer_id: 2, control_system_id: 3 };

describe('by address', () => {
  test.each(['phone', 'site'] as const)(
    'every address of the %s leads to the first state that has it, with its parameters',
    async (frontEnd) => {
      const { page } = await openRouter(frontEnd);
      // The whole loop runs inside the page. Its result is a list of deviations, so a single run
      // names every address that goes wrong and not just the first.
      const astray = await page.evaluate(async () => {
        const { states, router, popstate } = window.harness;
        const wrong: string[] = [];
        const firstAt: Record<string, string> = {};
        for (const name of Object.keys(states).filter((one) => !states[one].abstract)) {
          // The states from the root down to this one: "a.b.c" gives those of "a", "a.b" and
          // "a.b.c". Their addresses together make up the whole one.
          const lineage = name.split('.').map((_, i, names) => states[names.slice(0, i + 1).join('.')]);
          // Collects the parameters that are written with a colon: "/customer/:customer_id" gives
          // customer_id. A parameter that a parent and a child both name is in the list twice,
          // which does no harm.
          const keys = lineage.flatMap(({ url }) => [...url.matchAll(/:(\w+)/g)].map((match) => match[1]));
          // The value is a digit because some addresses accept nothing else for an id.
          const params = Object.fromEntries(keys.map((key) => [key, '7']));
          // The address for a new customer has "new" in place of the id, and its parameter is
          // empty.
          if (name === 'app.customers.new') params.customer_id = '';
          const href = router.href(name, params);
          // Several states can have the same address. `??=` keeps the first name, and the later
          // ones are then expected to open that state instead of themselves.
          firstAt[href] ??= name;
          // Setting the hash to the value it already has causes no event, and the waiting for
          // `popstate` would not end.
          if (location.hash !== href) {
            const come = popstate();
            location.hash = href;
            await come;
          }
          // Waits in steps of 2 ms, at most 100 of them, and ends as soon as the right state is
          // open. A wrong one is not an error here but is noted below.
          for (let i = 0; i < 100 && router.current.value.name !== firstAt[href]; i++)
            await new Promise((passed) => setTimeout(passed, 2));
          const { current } = router;
          const isRight = keys.every((key) => current.value.params[key] === params[key]);
          if (current.value.name !== firstAt[href] || !isRight)
            wrong.push(`${name} ${href}: ${current.value.name} ${JSON.stringify(current.value.params)}`);
        }
        return wrong;
      });
      expect(astray).toEqual([]);
    },
  );

  test('an empty address opens the sign-in, and an address with a small mistake the not-found page', async () => {
    const app = await openRouter('site');
    expect(app.start).toMatchObject({ name: 'page.login', address: '/page/login' });
    expect(await app.visit('/styleguide/styleguide/colors')).toMatchObject({ name: 'styleguide.colors' });
    // The mistakes are a missing first part, a capital letter, a slash too many at the end, and a
    // % that begins no valid code and so can not be decoded.
    for (const unknown of [
      '/styleguide/colors',
      '/app/dealers/7/Dashboard',
      '/app/dealers/7/dashboard/',
      '/app/dealers/7/search/x/50%',
    ])
      expect(await app.visit(unknown)).toMatchObject({ name: 'page.404', address: '/page/404' });
  });

  test('the address of a customer has a number, that of a new one "new", and that of the list neither', async () => {
    const app = await openRouter('site');
    const customers = '/app/dealers/5/customers';
    expect(await app.visit(`${customers}/new`)).toMatchObject({
      name: 'app.customers.new',
      params: { customer_id: '' },
    });
    expect(await app.visit(`${customers}/123`)).toMatchObject({
      name: 'app.customers.customersummary',
      params: { customer_id: '123' },
    });
    // The way back from name to address: without a customer_id the state still gets "new" in its
    // place, not an empty part.
    expect(await app.go('app.customers.new', { dealer_id: 5 })).toMatchObject({ address: `${customers}/new` });
    // The pattern for the number has to fit the whole part, or 12a would open customer 12.
    expect(await app.visit(`${customers}/12a`)).toMatchObject({ name: 'page.404', address: '/page/404' });
    expect(await app.visit(customers)).toMatchObject({ name: 'app.dealer.customer_list' });
  });

  test('a query key that a state declares becomes a parameter, and special characters survive a reload', async () => {
    const app = await openRouter('site');
    expect(await app.visit('/app/dealers/7/store/edit?stripe_success=true')).toMatchObject({
      name: 'app.dealer.store_edit',
      params: { stripe_success: 'true' },
    });
    // Slash, #, question mark and % all have a meaning of their own in an address. Unless they are
    // encoded, the value would be cut off or split into parts.
    const search = { name: 'app.dealer.search', params: { parameter: 'a/b #1 ?50%' } };
    const given = { dealer_id: 7, criteria: 'Customers', ...search.params };
    expect(await app.go('app.dealer.search', given)).toMatchObject(search);
    expect(await app.reload()).toMatchObject(search);
  });

  test('other query keys of an address are passed to the guard', async () => {
    const programming = '/app/customers/1/control_systems/2/panels/3/programming/com';
    const app = await openRouter('site', `${programming}?headless=true&email=a%40b.c&auth_token=t`);
    // These keys are not declared by the state, so they are in `extra` and not among its
    // parameters. The address has %40, and the value an @.
    expect(app.start).toMatchObject({
      name: 'app.panel_programming.programming_com',
      extra: { headless: 'true', email: 'a@b.c', auth_token: 't' },
    });
  });

  test('an abstract state can not be opened', async () => {
    const app = await openRouter('phone');
    // Leaves the login first, as it would otherwise be open already and prove nothing.
    await app.go('serverStatus');
    expect(await app.visit('/dealer/7')).toMatchObject({ name: 'login', address: '/login' });
  });

  test('a link to the state that is already open does nothing', async () => {
    const app = await openRouter('phone');
    await app.visit('/dealer/7/home');
    const position = await app.position();
    // Reading the log also empties it, so the next reading has just what happened after this line.
    await app.log();
    await app.go('dealer.home', { dealer_id: 7 });
    expect(await app.log()).toEqual([]);
    // The same position means that no entry was added to the history, so one Back is still enough
    // to leave the screen.
    expect(await app.position()).toBe(position);
  });
});

describe('by name', () => {
  test('if two states share an address, the named one opens, also with Back and after a reload', async () => {
    const app = await openRouter('phone');
    // Looks at the screen that is shown, because the address is the same for both states and can
    // not tell them apart.
    const named = { shown: `${SYSTEM}.fast-programming` };
    expect(await app.go(`${SYSTEM}.fast-programming`, IDS)).toMatchObject(named);
    // The dealer_id is not given and is taken over from the state before, hence the 1 in the
    // address.
    expect(await app.go('dealer.home')).toMatchObject({ address: '/dealer/1/home' });
    expect(await app.back()).toMatchObject(named);
    expect(await app.reload()).toMatchObject(named);
    await app.go('dealer.home');
    // The same address again, but this time typed after leaving the screen. No name comes with it,
    // so the first of the two states opens.
    expect(await app.visit('/dealer/1/customer/2/controlsystem/3/fast-programming')).toMatchObject({
      shown: `${SYSTEM}.programming_com`,
    });
  });

  test('one state can lead to another one with the same address', async () => {
    const app = await openRouter('phone');
    await app.go(`${SYSTEM}.tech-tools.sensorTest`, { ...IDS, panel_id: 4 });
    // Only the state changes, not the address, so the router must not take this for a link to what
    // is already open. The panel_id is kept, while the two test types come from the new state.
    expect(await app.go(`${SYSTEM}.tech-tools.wirelessTest`)).toMatchObject({
      shown: `${SYSTEM}.tech-tools.wirelessTest`,
      params: { test_type: 'wireless_test', walk_test_type: 'W', panel_id: '4' },
    });
    // Both entries have one address, so the right parameters can be restored only from what was
    // stored with the entry.
    expect(await app.back()).toMatchObject({ params: { test_type: 'sensor_test' } });
  });

  test('addresses of parent and child are joined as they are: with repeated, missing or empty parts', async () => {
    const site = await openRouter('site');
    const system = { customer_id: 7, control_system_id: 9 };
    const address = '/app/customers/7/control_systems/9';
    expect(await site.go('app.control_system.edit-camera-mappings', system)).toMatchObject({
      address: `${address}/customers/7/control_systems/9/camera-mappings`,
    });
    // The empty SIM number leaves its slash at the end. Without that slash the address belongs to
    // another state, as the next step shows, so it must not be trimmed.
    expect(await site.go('app.control_system_edit', system)).toMatchObject({ address: `${address}/edit/` });
    expect(await site.visit(`${address}/edit`)).toMatchObject({ name: 'app.control_system_edit2' });
    expect(await site.visit(`${address}/edit/`)).toMatchObject({
      name: 'app.control_system_edit',
      params: { simNumber: '' },
    });
    expect(await site.go('app.dealer.search', { dealer_id: 5, criteria: 'Dealers', parameter: '' })).toMatchObject({
      address: '/app/dealers/5/search/Dealers/',
    });
    const phone = await openRouter('phone');
    const camera = { ...IDS, panel_id: 4, device_id: 9 };
    // The address of the child begins without a slash and is joined directly: "video" and "camera"
    // become "videocamera". The ids of customer and system appear twice, and both places are
    // filled.
    expect(await phone.go(`${SYSTEM}.programming.video.edit-camera`, camera)).toMatchObject({
      address: '/dealer/1/customer/2/controlsystem/3/programming/4/videocamera/2/control_systems/3/camera/9/edit',
    });
  });

  test('an id that is left out keeps its value, also on the way to another branch; a SIM number does not', async () => {
    const phone = await openRouter('phone');
    const system = '/dealer/1/customer/2/controlsystem/3';
    await phone.go(`${SYSTEM}.programming.sensors`, { ...IDS, panel_id: 4 });
    expect(await phone.go(`${SYSTEM}.programming.usercodes`)).toMatchObject({
      address: `${system}/programming/4/usercodes`,
    });
    // The panel_id belongs to the branch of programming here, but tech-tools needs one too and
    // gets the same 4.
    expect(await phone.go(`${SYSTEM}.tech-tools`)).toMatchObject({ address: `${system}/tech-tools/4` });

    const site = await openRouter('site');
    await site.go('app.control_system_edit', { customer_id: 7, control_system_id: 9, simNumber: '8901' });
    // The SIM number 8901 was given for system 9. If it were kept like an id, the form of a new
    // system for customer 8 would begin with it.
    expect(await site.go('app.control_system_edit', { customer_id: 8, control_system_id: 'new' })).toMatchObject({
      address: '/app/customers/8/control_systems/new/edit/',
    });
  });

  test('a parameter outside the address is given or has its default, and comes back only with Back', async () => {
    const app = await openRouter('site');
    const device = { customer_id: 7, control_system_id: 9, device_id: 3 };
    // Waits for the change and picks the one parameter, which is undefined if the state that
    // opened does not know it.
    const sendsZone = async (place: Promise<{ params: object }>) =>
      ((await place).params as { force_send_tz?: boolean }).force_send_tz;
    const opened = await app.go('app.edit-camera', { ...device, force_send_tz: true });
    // Nothing in the address tells of the parameter, so a later Back can get the value only from
    // the history entry.
    expect(opened.address).toBe('/app/customers/7/control_systems/9/camera/3/edit');
    expect(opened.params.force_send_tz).toBe(true);
    // Not given this time, so the default counts. The true of the screen before must not be
    // carried over, though the ids are.
    expect(await sendsZone(app.go('app.edit-nvr', device))).toBe(false);
    expect(await sendsZone(app.back())).toBe(true);
    // This state does not declare the parameter, so it is absent and not false.
    expect(await sendsZone(app.go('app.view-camera', device))).toBeUndefined();
    // A new visit to the same state starts from the default, although true had just been restored
    // for it by Back.
    expect(await sendsZone(app.go('app.edit-camera', device))).toBe(false);
  });
});

describe('screens and what they load', () => {
  test('a frame shows its named views, then a child in their place, and is not built again', async () => {
    const app = await openRouter('site');
    // With no child open, the frame shows five views at once, and `shown` lists their names with
    // spaces between them.
    const all = 'control_system video_devices tech_notes system_images programming_archive';
    expect(await app.go('app.control_system', { customer_id: 7, control_system_id: 9 })).toMatchObject({
      shown: all,
    });
    // The number stands for one built screen. As long as it stays the same, the screen was kept,
    // and with it whatever a user has entered there.
    const frame = await app.number('app.control_system');
    await app.log();
    const child = 'app.control_system.automation';
    expect(await app.go(child)).toMatchObject({ shown: child });
    expect(await app.number('app.control_system')).toBe(frame);
    // One line in the log means that nothing was loaded again and the frame was not opened anew
    // for its child.
    expect(await app.log()).toEqual([`opened ${child}`]);
    expect(await app.back()).toMatchObject({ shown: all });
  });

  test('on the phone a deeper screen replaces the one above it, and the frame stays', async () => {
    const app = await openRouter('phone');
    await app.go('dealer.home', { dealer_id: 1 });
    const frame = await app.number('dealer');
    // The two targets lie at different depths and in different branches, and have nothing but the
    // dealer in common.
    for (const [name, params] of [
      [`${SYSTEM}.programming.sensors`, { ...IDS, panel_id: 4 }],
      ['dealer.settings.pinSetup', { setupPIN: 'true' }],
    ] as const)
      expect(await app.go(name, params)).toMatchObject({ shown: name });
    expect(await app.number('dealer')).toBe(frame);
  });

  test('all data is loaded at the same time and kept; a changed id reloads its record and those below', async () => {
    const app = await openRouter('phone');
    await app.log();
    await app.go(`${SYSTEM}.programming.sensors`, { ...IDS, panel_id: 4 });
    // The three loads all begin before the first one has ended. The system even arrives before
    // customer and dealer, so no record waits for the one above it.
    expect(await app.log()).toEqual([
      'loads dealer 1',
      'loads customer 2',
      'loads system 3',
      'has system',
      'has customer',
      'has dealer',
      `opened ${SYSTEM}.programming.sensors`,
    ]);
    await app.go(`${SYSTEM}.programming.usercodes`);
    expect(await app.log()).toEqual([`opened ${SYSTEM}.programming.usercodes`]);
    await app.go(`${SYSTEM}.programming.usercodes`, { customer_id: 8 });
    // The system has the same id 3 but lies below the customer, so it is loaded again. The dealer
    // above is untouched.
    expect(await app.log('loads')).toEqual(['loads customer 8', 'loads system 3']);
  });

  test('who turns back on the way to another customer keeps the previous one, without loading it again', async () => {
    const app = await openRouter('phone');
    await app.go(`${SYSTEM}.controlSystemLanding`, IDS);
    await app.log();
    await app.page.evaluate(async () => {
      const { router } = window.harness;
      const first = router.go('dealer.customer.customersummary', { customer_id: 8 });
      // The short wait lets the load of customer 8 begin, so that the second change meets one that
      // is under way.
      await new Promise((passed) => setTimeout(passed, 5));
      // Both promises are awaited, as the log should be read only after the abandoned change has
      // ended too.
      await Promise.all([router.go('dealer.customer.customeredit', { customer_id: 2 }), first]);
    });
    // Customer 2 is missing from the list: its data was not given up when the load of customer 8
    // began, only when it would have been complete.
    expect(await app.log('loads')).toEqual(['loads customer 8']);
  });

  test('a form is replaced by the page that it leads to, so Back skips it', async () => {
    const app = await openRouter('phone');
    // Leaves the form for the page of the system with this id, the way a form does after it is
    // saved.
    const close = (control_system_id: number) =>
      app.page.evaluate(([name, ids]) => window.harness.router.closeTo(name as never, ids as never), [
        `${SYSTEM}.controlSystemLanding`,
        { ...IDS, control_system_id },
      ] as const);
    await app.go('dealer.customer.customersystems', IDS);
    await app.go(`${SYSTEM}.controlSystemEdit`, { ...IDS, control_system_id: 'new' });
    // The form was opened from the list, so no page of the system lies before it. The new page
    // takes over the entry of the form.
    await close(9);
    const landing = await app.position();
    await app.go(`${SYSTEM}.controlSystemEdit`, { ...IDS, control_system_id: 9 });
    // This time the page lies directly before the form, so closing returns to it. Adding an entry
    // would make the position differ and have Back show the page twice.
    await close(9);
    expect(await app.position()).toBe(landing);
    expect(await app.back()).toMatchObject({ name: 'dealer.customer.customersystems' });
  });

  test('after its first save a form continues under its new id, and nothing is loaded again', async () => {
    const app = await openRouter('phone');
    const edit = `${SYSTEM}.controlSystemEdit`;
    await app.go(edit, { ...IDS, control_system_id: 'new' });
    const form = await app.number(edit);
    await app.log();
    // Changes the id in the parameters and the address from "new" to 9 while the form stays as it
    // is. A normal change would reload the system and rebuild the form, and input made during the
    // save would be lost.
    await app.page.evaluate(() => window.harness.router.rename({ control_system_id: '9' }));
    expect(await app.number(edit)).toBe(form);
    await app.go(`${SYSTEM}.controlSystemLanding`);
    // The record counts as loaded under the new id, so even the page that opens next needs no
    // load.
    expect(await app.log('loads')).toEqual([]);
    // The entry of the form itself was renamed, so Back does not lead to a form for yet another
    // new system.
    expect(await app.back()).toMatchObject({ name: edit, params: { control_system_id: '9' } });
  });

  test('a reload asks the guard, loads everything and rebuilds the screen; going to it does nothing', async () => {
    const app = await openRouter('phone');
    const summary = 'dealer.customer.customersummary';
    await app.go(summary, IDS);
    await app.page.evaluate(() => {
      // `push` returns a length, and a guard is judged by what it returns. `void` turns it into
      // undefined, which lets the change pass.
      window.harness.guard = () => void window.harness.log.push('asked');
    });
    const [screen, position] = [await app.number(summary), await app.position()];
    await app.log();
    await app.go(summary);
    // The log is empty even of "asked": a link to the open state ends before the guard.
    expect(await app.log()).toEqual([]);
    expect(await app.number(summary)).toBe(screen);

    await app.page.evaluate(() => window.harness.router.reload());
    // `reload` starts the change, and `rest` waits until the router has come to rest, so the log
    // is complete.
    await app.page.evaluate(() => window.harness.rest());
    // The lines of arrival are left out because their order depends on which load is faster.
    expect((await app.log()).filter((line) => !line.startsWith('has'))).toEqual([
      'asked',
      'loads dealer 1',
      'loads customer 2',
      `opened ${summary}`,
    ]);
    expect(await app.number(summary)).not.toBe(screen);

    // With this option a normal change also loads data anew, here the dealer, though its id is the
    // same.
    await app.go('dealer.home', {}, { reload: true });
    expect(await app.log('loads')).toEqual(['loads dealer 1']);
    await app.go('dealer.about');
    expect(await app.log('loads')).toEqual([]);
    // The two entries are those of dealer.home and dealer.about. The reload before them added
    // none.
    expect(await app.position()).toBe(position + 2);
  });

  test('the code of a screen is loaded when it is first needed', async () => {
    const app = await openRouter('phone');
    expect(await app.go('dealer.about', { dealer_id: 1 })).toMatchObject({ shown: 'dealer.about' });
  });
});

describe('changes of screen that are redirected, replaced or fail', () => {
  test('the guard redirects or refuses changes by name, by address and by Back, and nothing is loaded', async () => {
    const app = await openRouter('phone');
    const login = { name: 'login', shown: 'login', address: '/login' };
    await app.go('dealer.home', { dealer_id: 7 });
    await app.go('dealer.about');
    await app.log();
    await app.page.evaluate(() => {
      window.harness.guard = (change) => {
        // The login has to pass, or the redirection would be redirected itself, without end.
        if (change.next === 'login') return undefined;
        // Notes what was asked. The log below then shows that the guard gets the complete target,
        // including the dealer_id that the link did not name.
        window.harness.log.push(`${change.current} > ${change.next} ${JSON.stringify(change.nextParams)}`);
        return { to: 'login', params: change.nextParams };
      };
    });
    expect(await app.go('dealer.settings')).toMatchObject(login);
    expect(await app.log('dealer')).toEqual(['dealer.about > dealer.settings {"dealer_id":"7"}']);
    expect(await app.visit('/dealer/9/home')).toMatchObject(login);
    // Back is asked about like any other change. As it has moved in the history by then, the
    // router has to bring the address back to the login.
    expect(await app.back()).toMatchObject(login);
    await app.page.evaluate(() => {
      // False refuses without naming another place, so the open screen stays, which is the login
      // here.
      window.harness.guard = () => false;
    });
    expect(await app.go('dealer.home', { dealer_id: 7 })).toMatchObject(login);
    expect(await app.log('loads')).toEqual([]);
  });

  test('a later change replaces one that is still loading or waiting for the guard', async () => {
    const app = await openRouter('phone');
    // Starts a change to the home page, lets it run for 5 ms, overtakes it with a second one, and
    // answers with the state in which the router comes to rest.
    const overtake = (second: string) =>
      app.page.evaluate(async (name) => {
        const { router, rest } = window.harness;
        const first = router.go('dealer.home', { dealer_id: 7 });
        await new Promise((passed) => setTimeout(passed, 5));
        await Promise.all([router.go(name), first]);
        return rest();
      }, second);
    await app.log();
    expect(await overtake('serverStatus')).toMatchObject({ name: 'serverStatus', address: '/ServerStatus' });
    // The home page is never opened, not even for a moment before the second screen.
    expect(await app.log('opened')).toEqual(['opened serverStatus']);
    await app.page.evaluate(() => {
      // This guard answers after 20 ms, so at 5 ms the first change is still waiting for it. Its
      // answer allows the change, which comes too late all the same.
      window.harness.guard = () => new Promise((passed) => setTimeout(passed, 20));
    });
    await app.log();
    expect(await overtake('login')).toMatchObject({ name: 'login' });
    // There is no line about a load either: an overtaken change must not go on to its loads once
    // the guard lets it pass.
    expect(await app.log()).toEqual(['opened login']);
  });

  test('a failed load is reported, and screen and address stay, also with Back', async () => {
    const app = await openRouter('phone');
    const login = { name: 'login', shown: 'login', address: '/login' };
    await app.go('dealer.customer.customersummary', IDS);
    await app.go('login');
    await app.page.evaluate(() => {
      // Set after the summary was open once, so the history has an entry whose data can no longer
      // be loaded.
      window.harness.failing = 'customer';
    });
    expect(await app.go('dealer.customer.customerusers', IDS)).toMatchObject(login);
    expect(await app.log('failed')).toEqual(['failed: no customer']);
    // The login lies outside the dealer's branch, so the customer has to be loaded again for the
    // summary and fails. Back had already changed the address, which must return to the login.
    expect(await app.back()).toMatchObject(login);
  });

  test('an address whose load led to the not-found page is skipped by Back', async () => {
    const app = await openRouter('site');
    await app.go('app.newsitems');
    await app.go('app.accounting-reports');
    await app.page.evaluate(() => {
      window.harness.missing = 'system';
    });
    const notFound = { name: 'page.404', address: '/page/404' };
    expect(await app.visit('/app/customers/7/control_systems/9')).toMatchObject(notFound);
    // Neither the not-found page nor the address that led to it may be an entry of its own, or
    // Back would run into the same failure again.
    expect(await app.back()).toMatchObject({ name: 'app.accounting-reports' });
    expect(await app.go('app.control_system', { customer_id: 7, control_system_id: 9 })).toMatchObject(notFound);
    expect(await app.back()).toMatchObject({ name: 'app.accounting-reports' });
    // Reached with one more Back, so the failed change by name has left no entry behind either.
    expect(await app.back()).toMatchObject({ name: 'app.newsitems' });
  });

  // The two targets differ: the login is still on the screen while Back is loading. A link to it
  // must end the Back, and not be ignored as a link to the open state.
  test.each(['serverStatus', 'login'])(
    'a link to %s replaces a Back that is still loading, whose failure then does not matter',
    async (name) => {
      const app = await openRouter('phone');
      await app.go('dealer.customer.customersummary', IDS);
      await app.go('login');
      await app.log();
      const now = await app.page.evaluate(async (to) => {
        const { router, popstate, rest } = window.harness;
        window.harness.failing = 'customer';
        const come = popstate();
        history.back();
        // After this event the address is already that of the summary, while its load is just
        // beginning. The link that follows meets exactly this state.
        await come;
        await router.go(to);
        return rest();
      }, name);
      expect(now).toMatchObject({ name, shown: name });
      expect(await app.log('failed')).toEqual([]);
    },
  );

  /** What users do while they are asked whether to leave the screen. The first step opens the question. */
  const STEPS = {
    // `void` drops the promise of the change. Otherwise `evaluate` would wait for it, and the
    // change itself waits for an answer that comes after the last step.
    link: () => void window.harness.router.go('dealer.settings'),
    typed: () => void (location.hash = '/dealer/8/home'),
    other: () => void (location.hash = '/dealer/9/home'),
    back: () => history.back(),
    forward: () => history.forward(),
  };
  // An address that is typed takes the place of those after the present one.
  test.each([
    ['link, typed', 2],
    ['link, back, back', 2],
    ['typed, other', 2],
    ['typed, back', 2],
    ['back, typed', 2],
    ['back, forward', 2],
    ['back, link', 2],
    ['back, back, typed', 1],
    ['back, back, typed, back', 1],
    ['forward, back, back', 2],
    ['forward, forward, typed', 2],
  ])('who stays after %s has the address of the open screen again, and the one before it', async (steps, before) => {
    const app = await openRouter('phone');
    // Makes five entries and goes back twice, so dealer 3 is open with 1 and 2 before it and 4 and
    // 5 after it. There is room to move both ways.
    for (const id of [1, 2, 3, 4, 5]) await app.visit(`/dealer/${id}/home`);
    await app.back();
    await app.back();
    await app.page.evaluate(() => {
      const { harness } = window;
      // One promise serves every question, and `stay` answers it with false. Until then each step
      // stays undecided, as if the dialog were open.
      const answer = new Promise<false>((done) => Object.assign(window, { stay: () => done(false) }));
      harness.guard = () => answer;
    });
    for (const step of steps.split(', ') as (keyof typeof STEPS)[]) {
      await app.page.evaluate(STEPS[step]);
      // Moves in the history take effect a little later. Without the pause, the next step could
      // begin before the present one has arrived.
      await app.page.waitForTimeout(30);
    }
    const there = await app.page.evaluate(async () => {
      (window as unknown as { stay(): void }).stay();
      // Bringing the history back to the open screen takes moves of its own, which need some time
      // after the answer.
      await new Promise((passed) => setTimeout(passed, 100));
      // Lets changes pass again, or the Back at the end would be refused too.
      window.harness.guard = () => undefined;
      return location.hash;
    });
    expect(there).toBe('#/dealer/3/home');
    // Usually this is 2. After "back, back, typed" the history stands at 1 when the typed address
    // replaces all that follows, so 2 is lost and Back from dealer 3 leads to 1. After "back,
    // typed" it stands at 2, which survives.
    expect(await app.back()).toMatchObject({ address: `/dealer/${before}/home`, params: { dealer_id: `${before}` } });
  });
});
