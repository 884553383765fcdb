/*
 * These tests cover who is signed in, what they may open, and where an address leads. The route is
 * in the part of the address after "#", so `move` changes pages within a running app, while
 * `reload` and `openPage` start it afresh; many tests need both. `linkTo` makes addresses that
 * carry a session, `colleague` changes data behind the back of the page, and `flip` and `hold` set
 * up conditions such as errors, revoked sessions and late answers. Their order relative to opening
 * the page is often the point of a test.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { flip, hold, meetOutage, openPage, openSite, takeTroubles, useBrowser } from './browser';

useBrowser();

const PROGRAMMING = '/app/customers/2002/control_systems/5013/panels/5013/programming';
const ELSEWHERE = '198.51.100.7';

async function signIn(email: string, hash = ''): Promise<Page> {
  const page = await openPage('site', hash);
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password').first().fill('demo-pass-1');
  await page.getByRole('button', { name: 'Sign In' }).click();
  return page;
}
/**
 * Compares everything after "#", the query included, so a leftover `?headless=true` or token makes
 * it fail. It polls because redirects take a moment.
 */
const at = (page: Page, hash: string) => expect.poll(() => new URL(page.url()).hash).toBe(`#${hash}`);
const heading = (page: Page, name: string) => page.getByRole('heading', { name }).waitFor();
/**
 * Only the part after "#" changes, so the browser does not load the document again and the app
 * keeps its memory. Where a fresh start matters, tests call `reload` or pass through about:blank.
 */
const move = (page: Page, hash: string) => page.goto(page.url().replace(/#.*/, `#${hash}`));
const NOT_FOUND = "The page you were looking for doesn't exist.";

/** A call that somebody else makes meanwhile. */
const colleague = (page: Page, method: string, path: string, body = {}) =>
  page.evaluate(
    async (call) => {
      // The function runs in the browser and can not see variables of the test, so everything it
      // needs comes in as `call`. It signs in for a token of its own and calls `fetch` directly,
      // so the app in the tab does not learn of the change from its own code.
      const user = { email: 'both@example.com', password: 'demo-pass-1' };
      const answer = await fetch('/cloud/apiUrl/v2/authenticate', { method: 'POST', body: JSON.stringify({ user }) });
      const token = (await answer.json())[0].user.authentication_token;
      await fetch(`/cloud/${call.path}?auth_token=${token}`, { method: call.method, body: JSON.stringify(call.body) });
    },
    { method, path, body },
  );

/** An address that contains a session, as the phone makes it. */
async function linkTo(hash: string, email: string): Promise<string> {
  const page = await openPage('site');
  const token = await page.evaluate(
    async (user) => {
      const answer = await fetch('/cloud/apiUrl/v2/authenticate', { method: 'POST', body: JSON.stringify({ user }) });
      return (await answer.json())[0].user.authentication_token;
    },
    { email, password: 'demo-pass-1' },
  );
  return `${hash}?headless=true&email=${encodeURIComponent(email)}&auth_token=${token}`;
}

test('the phone passes its session on, and no trace of it stays in the address', async () => {
  await flip('claim', { id: 5013, email: 'van+3@example.com' });
  const link = await linkTo(`${PROGRAMMING}/programming_full`, 'van+3@example.com');
  // The error is set after the link was made, so that it hits the page that uses the link. "Try
  // Again" must then succeed with the session from the link, although the address is to lose it.
  await flip('calls', { path: '/v2/about_me', status: 503 });
  const page = await openPage('site', link);
  await page.getByRole('button', { name: 'Try Again' }).click();
  takeTroubles();
  await at(page, `${PROGRAMMING}/programming_full?headless=true`);
  await heading(page, 'Full Programming');
  await page.reload();
  await heading(page, 'Full Programming');
  // If the address with the token had kept an entry in the history, Back would return to it
  // instead of the blank page from which the tab started.
  await page.goBack();
  expect(page.url()).toBe('about:blank');

  await page.goForward();
  await heading(page, 'Full Programming');
  await move(page, '/app/dealers/741/dashboard');
  await heading(page, NOT_FOUND);
  await page.getByRole('button', { name: 'Log in' }).waitFor(); // technicians with a custom role can open nothing else
});

test("a colleague's link leads on after the sign-in, but not the page of whoever signed out", async () => {
  const system = '/app/customers/2002/control_systems/5013';
  const page = await signIn('admin@example.com', system);
  await at(page, system);
  await page.getByRole('button', { name: 'admin@example.com' }).click();
  await page.getByText('Sign Out').click();
  await at(page, '/page/login');
  // Back asks for a page of the user who has just signed out. The next user, somebody else, must
  // land on the dashboard and not on that system.
  await page.goBack();
  await page.getByLabel('Email').fill('operator@example.com');
  await page.getByLabel('Password').first().fill('demo-pass-1');
  await page.getByRole('button', { name: 'Sign In' }).click();
  await at(page, '/app/dealers/741/dashboard');
});

// With `false` the session in the link is dead before the page opens; with `true` it ends while
// the page is open and the reload finds out. Both ways the sign-in must lead to the same panel
// page with `?headless=true` still in place.
test.each([true, false])('a page of the phone is the same after a sign-in (was open: %s)', async (wasOpen) => {
  const email = 'tech@example.com';
  const link = await linkTo(`${PROGRAMMING}/com`, email);
  const endSession = () => flip('session', { email, action: 'revoke' });
  if (!wasOpen) await endSession();
  const page = await openPage('site', link);
  if (wasOpen) {
    await heading(page, 'Fast Programming');
    await endSession();
    await page.reload();
  }
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password').first().fill('demo-pass-1');
  await page.keyboard.press('Enter');
  await at(page, `${PROGRAMMING}/com?headless=true`);
});

// Each row holds a user, the address handed over, and the address where they end. As `at` compares
// the whole hash, these ends also show that neither `headless` nor the token is left in the query.
test.each([
  ['tech@example.com', '/app/dealers/741/dashboard', '/page/404'],
  ['una@home.example.com', `${PROGRAMMING}/com`, '/page/404'],
  ['verify@example.com', `${PROGRAMMING}/com`, '/page/vvhold'],
  ['kvr.tech@example.org', `${PROGRAMMING}/com`, '/app/dealers/1/search/Dealers/'],
  ['parent@example.net', '/app/dealers/241/customers', '/app/dealers/241/dealers'],
])('%s, handed over to %s, ends at %s', async (email, hash, end) => {
  await at(await openPage('site', await linkTo(hash, email)), end);
});

test('the rights of a role on a panel are checked after the panel was read', async () => {
  const noon = '2026-03-04T12:00:00';
  await flip('clock', { now: noon });
  const page = await openPage('site');
  // The page gets the same noon as the `clock` setting, before the link is opened, so that the two
  // do not disagree about the time.
  await page.clock.setFixedTime(noon);
  await move(page, await linkTo(`${PROGRAMMING}/programming-print`, 'print@example.com'));
  await heading(page, 'Programming Sheet');
  // The same panel is asked for a second page: this role may open the printed sheet but not the
  // full programming.
  await move(page, `${PROGRAMMING}/programming_full`);
  await heading(page, NOT_FOUND);
  takeTroubles();
});

test.each([
  ['a link', '/app/dealers/741/dashboard', ''],
  ['a link like those of the phone', `${PROGRAMMING}/com`, '?headless=true'],
])('%s that would sign in somebody else asks first', async (_, place, extra) => {
  const page = await openSite('admin@example.com', '/app/dealers/741/personnel');
  const given = await linkTo(place, 'operator@example.com');
  // `linkTo` puts `headless=true` into every link. For the ordinary case it is cut out, so
  // "?headless=true&email=…" becomes "?email=…".
  const link = extra ? given : given.replace('headless=true&', '');
  // Built once, before the loop, because the tab is on about:blank when the link is opened and its
  // address then has no "#" to replace.
  const address = page.url().replace(/#.*/, `#${link}`);
  // "Stay" has to come first: after "Sign In" the tab already belongs to the operator. Using the
  // same link twice also shows that declining does not use up its session.
  for (const [answer, email] of [
    ['Stay', 'admin@example.com'],
    ['Sign In', 'operator@example.com'],
  ]) {
    // Going straight to an address that differs only after "#" would not load the app anew; the
    // blank page in between makes it a full start.
    await page.goto('about:blank');
    await page.goto(address);
    await page.getByRole('dialog').getByRole('button', { name: answer }).click();
    await page.getByRole('button', { name: `Your account, ${email}` }).waitFor();
    await at(page, `${place}${extra}`);
  }
});

test('a link whose session has ended does not end the session of the tab', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dashboard');
  // The token "gone" can not sign anybody in, so the login page appears. The next address has no
  // token, and must open with the session that the tab had before.
  await move(page, '/app/dealers/741/personnel?email=tech@example.com&auth_token=gone');
  await at(page, '/page/login');
  await move(page, '/app/dealers/741/personnel');
  await heading(page, 'Personnel List');
});

test.each(['', '?headless=true', '?vv=1'])(
  'who may use only allowed IP addresses sees nothing from any other (%s)',
  async (extra) => {
    const page = await signIn('office@example.com');
    await at(page, '/app/dealers/741/dashboard');
    // The first sign-in happens before the address changes, so this part tests a session that is
    // already running. The second sign-in, at the end, comes from the foreign address from the
    // start.
    await flip('visitor', { ip: ELSEWHERE });
    const asked: string[] = [];
    // Listening begins before the move and lasts through the reload, so a request for customer
    // data sent before the refusal is caught as well.
    page.on('request', (request) => asked.push(request.url()));
    await move(page, `/app/customers/2002/control_systems/5013${extra}`);
    await page.reload();
    await heading(page, 'Access Denied');
    // Only the path of each request is examined. The app's own route also contains
    // "control_systems", but it stands after "#" and is not part of the path.
    expect(asked.filter((url) => /control_systems|customers\//.test(new URL(url).pathname))).toEqual([]);

    const again = await signIn('office@example.com', `/app/dealers/741/dashboard${extra}`);
    await heading(again, 'Access Denied');
  },
);

test('users who come from the phone may program a panel from any IP address, but open nothing else', async () => {
  const email = 'both@example.com';
  await flip('visitor', { ip: ELSEWHERE });
  const page = await openPage('site', await linkTo(`${PROGRAMMING}/com`, email));
  await heading(page, 'Fast Programming');
  // Ending the session forces a sign-in with a password. The tab must remember that it came from
  // the phone, through that sign-in and another reload, or the panel page would be refused from
  // this IP address.
  await flip('session', { email, action: 'revoke' });
  await page.reload();
  await page.getByLabel('Password').first().fill('demo-pass-1');
  await page.keyboard.press('Enter');
  await heading(page, 'Fast Programming');
  await page.reload();
  await heading(page, 'Fast Programming');
  await move(page, '/app/dealers/741/dashboard');
  await heading(page, 'Access Denied');
});

test("a parent dealer's user stays with the child dealer that they opened, and can return", async () => {
  const page = await signIn('parent@example.net');
  await at(page, '/app/dealers/241/dealers');
  await move(page, '/app/dealers/741/dashboard');
  const back = page.getByRole('banner').getByText('Return To Meridian Group');
  // The first address names the dealer, the second does not. After the reload of the news page the
  // child dealer can therefore not be taken from the address, and must have been remembered.
  for (const hash of ['/app/dealers/741/dashboard', '/app/news-items']) {
    await move(page, hash);
    await page.reload();
    await back.waitFor();
    await page.getByRole('link', { name: 'Customers 291' }).waitFor();
  }
});

test("who stops opening another dealer's system continues with the dealer on the screen", async () => {
  const page = await openSite('kvr.admin@example.org', '/app/dealers/741/personnel');
  await heading(page, 'Personnel List');
  const system = await hold(page, '/control_systems/7501');
  await move(page, '/app/customers/2501/control_systems/7501');
  // The request must be under way before Back is pressed, and is answered only afterwards. The
  // late answer belongs to a page that was left, and must not replace dealer 741, as the link to
  // the dashboard then shows.
  await system.begun;
  await page.goBack();
  await system.release();
  await page.getByRole('link', { name: 'Dealer Dashboard' }).click();
  await at(page, '/app/dealers/741/dealer-dashboard');

  // Customer 2501 is not one of dealer 741, so naming them together in an address must not work.
  await move(page, '/app/dealers/741/customers/2501');
  await heading(page, NOT_FOUND);
});

test('a link opened in a new tab needs no second sign-in', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dashboard');
  const customer = page.getByRole('link', { name: 'Ann Brandt' }).first();
  // A click with Control and one with the middle button both open a tab. `as const` makes the list
  // of modifiers read-only, which the type of `click` does not take, hence the cast below.
  for (const way of [{ modifiers: ['Control'] }, { button: 'middle' }] as const) {
    // The wait for the new tab starts together with the click, so that a tab that opens quickly is
    // not missed.
    const [tab] = await Promise.all([page.context().waitForEvent('page'), customer.click(way as object)]);
    await heading(tab, 'Ann Brandt');
  }
  await at(page, '/app/dealers/741/dashboard');
});

test('wrong and forbidden addresses lead to the not-found page', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dashboard');
  for (const hash of [
    '/app/dealers/381/dashboard', // belongs to another dealer
    '/app/customers/2501/control_systems/7501',
    `${PROGRAMMING.replace('panels/5013', 'panels/5001')}/com`, // the panel belongs to another system
    '/app/dealers/new/dashboard',
    '/app/dealers/741/customers/12a',
    '/app/accounting-reports', // is for the maker's staff
    '/nowhere',
  ]) {
    // Every round starts from a page that works. Otherwise the not-found heading of the previous
    // address could still be on the screen and satisfy the next check.
    await move(page, '/app/dealers/741/personnel');
    await heading(page, 'Personnel List');
    await move(page, hash);
    await heading(page, NOT_FOUND);
  }
  await page.getByRole('button', { name: 'Home' }).click();
  await at(page, '/app/dealers/741/dashboard');
  takeTroubles();
});

test('an old link to a system that was moved to another customer still opens it', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/personnel');
  await heading(page, 'Personnel List');
  await move(page, '/app/customers/2002/control_systems/5001');
  await heading(page, 'Main Lodge');
  await at(page, '/app/customers/2001/control_systems/5001');
  // Back leads to the personnel page and not to the old address, so the corrected address must
  // have replaced it in the history rather than been added.
  await page.goBack();
  await heading(page, 'Personnel List');
});

test('pages that open together load their system once', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dashboard');
  const loads: string[] = [];
  page.on('request', (request) => {
    const { pathname } = new URL(request.url());
    // The pattern ends with "$", so calls for things below the system, such as its panels, are not
    // counted; reading it with or without "/edit" is.
    if (/control_systems\/5013(\/edit)?$/.test(pathname)) loads.push(pathname);
  });
  await move(page, `${PROGRAMMING}/profiles`);
  // The empty list is shown once the page has its data. Counting earlier could miss a second load.
  await page.getByText('Showing 0 to 0 of 0 Profiles').waitFor();
  expect(loads).toHaveLength(1);
});

test('another page of the same system opens at once, and then shows what has changed meanwhile', async () => {
  const page = await openSite('admin@example.com', '/app/customers/2002/control_systems/5013');
  await heading(page, 'System Information');
  const name = 'LAKE HOUSE';
  await colleague(page, 'PUT', 'apiUrl/v2/customers/2002/control_systems/5013', { control_system: { name } });
  // The answer with the new name is held back, so the heading below can only come from what the
  // tab already knows. The name is absent until `release`, and must then appear without another
  // move.
  const { release } = await hold(page, '/v2/control_systems/5013');
  await move(page, '/app/customers/2002/control_systems/5013/panelstatistics');
  await page.getByRole('heading', { name: 'System Analytics', exact: true }).waitFor();
  expect(await page.getByText(name).count()).toBe(0);
  await release();
  await page.getByText(name).first().waitFor();

  // The tab still knows the system under customer 2002 when it is moved to 2011. Opening the old
  // address must notice that and correct both the customer shown and the address.
  const moved = { controlSystemId: 5013, oldCustomerId: 2002, newCustomerId: 2011, dealerId: 741 };
  await colleague(page, 'POST', 'dealerApiUrl/api/v1/ControlSystem/Move', moved);
  await move(page, '/app/customers/2002/control_systems/5013');
  await page.getByRole('link', { name: 'Dana Webster' }).first().waitFor();
  await at(page, '/app/customers/2011/control_systems/5013');
});

test('a session survives errors of the cloud, and ends only when the cloud ends it', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/personnel');
  // Both calls are needed while the app starts. A 503 for either must offer another try and keep
  // the session; only the revoked session further down leads to the login page.
  for (const path of ['/v2/about_me', '/v2/dealers/741']) {
    await flip('calls', { path, status: 503 });
    await page.reload();
    await page.getByRole('button', { name: 'Try Again' }).click();
    await heading(page, 'Personnel List');
  }
  takeTroubles();
  await flip('session', { email: 'admin@example.com', action: 'revoke' });
  await page.reload();
  await at(page, '/page/login');
});

test('an outage leads to its message, and home when it is over', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/dashboard');
  await meetOutage(page, 'Tradewell', ['/app/dealers/741/personnel', '/app/dealers/741/dashboard']);
  await flip('outage', { on: false });
  await page.reload();
  await at(page, '/app/dealers/741/dashboard');
});

test('after a change of password the user can continue without a new sign-in', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/password_change');
  const submit = page.getByRole('button', { name: 'Submit' });
  await page.getByLabel('Current Password').fill('demo-pass-9');
  await page.getByLabel('Password', { exact: true }).fill('demo-pass-2');
  await page.getByLabel('Password Confirmation').fill('demo-pass-2');
  await submit.click();
  await page.getByText('Current password is incorrect').waitFor();
  // Only the current password is typed again, so the two fields for the new one must have kept
  // their contents after the refusal.
  await page.getByLabel('Current Password').fill('demo-pass-1');
  await submit.click();
  await at(page, '/app/dealers/741/dashboard');
  // The reload starts the app with what the tab has stored, which must still be a valid session
  // after the change.
  await page.reload();
  await heading(page, 'Customers');
});

test('who has left the form for a new password stays on the page that they opened', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/password_change');
  await page.getByLabel('Current Password').fill('demo-pass-1');
  await page.getByLabel('Password', { exact: true }).fill('demo-pass-2');
  await page.getByLabel('Password Confirmation').fill('demo-pass-2');
  // Held before the form is submitted, so that the user can leave while the change is still on its
  // way.
  const change = await hold(page, '/v2/authenticate');
  await page.getByRole('button', { name: 'Submit' }).click();
  await change.begun;
  await move(page, '/app/news-items');
  await page.getByRole('button', { name: 'Leave' }).click();
  await heading(page, 'Current News Items');
  await change.release();
  // The message shows that the late answer was handled. Only then does the address prove that it
  // did not pull the user away from the news.
  await page.getByText('Password Changed').waitFor();
  await at(page, '/app/news-items');
});
