// Counts how often the most used screens wait for the cloud, and how many calls they make. Neither number depends on
// the machine: all calls that a screen makes at the same time are answered together, and the next ones only when the
// screen has nothing left to do.
import { setTimeout as wait } from 'node:timers/promises';

/** How many calls a browser sends to one service at the same time over HTTP/1.1. */
const LINES = 6;
/**
 * Calls that no screen waits for, or that are repeated every second: analytics, the check for outages, the state of
 * jobs.
 */
const ASIDE = /analyticsUrl|pulse|jobStatusUrl/i;
const serviceOf = (request) => /\/cloud\/(\w+)/.exec(request.url())?.[1];

/** Runs in the page: waits until the page has dealt with the last answers. */
async function settle() {
  for (let i = 0; i < 3; i++) {
    await new Promise((done) => setTimeout(done, 20));
    await new Promise((done) => requestIdleCallback(done));
  }
}

/**
 * Counts the round trips from `open` until `isUsable`, and all calls of the screen. `withCode` also counts loading
 * code.
 */
async function count(page, open, isUsable, { withCode = false, note = () => {} } = {}) {
  let held = [];
  let [trips, calls, pending] = [0, 0, 0];
  const begin = (request) => !ASIDE.test(request.url()) && pending++;
  const end = (request) => !ASIDE.test(request.url()) && pending--;
  const listeners = { request: begin, requestfinished: end, requestfailed: end };
  const hold = (route) => {
    const service = serviceOf(route.request());
    if (ASIDE.test(route.request().url()) || !(service || withCode)) return route.continue();
    if (service) calls++;
    return held.push(route);
  };

  /** Waits until the page does nothing but wait for the calls that are held back. */
  async function rest() {
    for (let before = -1; before !== held.length || pending !== held.length;) {
      before = held.length;
      await page.evaluate(settle).catch(() => wait(50)); // the page is just being reloaded
    }
  }
  async function answer() {
    const taken = new Map();
    const isNext = (route) => {
      const service = serviceOf(route.request());
      taken.set(service, (taken.get(service) ?? 0) + 1);
      return taken.get(service) <= LINES;
    };
    const round = held.filter(isNext);
    held = held.filter((route) => !round.includes(route));
    note(round.map((route) => route.request()));
    await Promise.all(round.map((route) => route.continue().catch(() => {}))); // the page may have cancelled the call
    await rest();
  }

  for (const [name, listener] of Object.entries(listeners)) page.on(name, listener);
  await page.route('**', hold);
  await open();
  await rest();
  while (!(await isUsable())) {
    if (held.length) trips++;
    else await wait(50);
    await answer();
  }
  note();
  for (let quiet = 0; quiet < 5; quiet = held.length ? 0 : quiet + 1) {
    await answer();
    await wait(100);
  }
  await page.unroute('**', hold);
  for (const [name, listener] of Object.entries(listeners)) page.off(name, listener);
  return { trips, calls };
}

const CUSTOMER = '/dealer/741/customer/2001';
const SYSTEM = '/app/customers/2001/control_systems/5002';
const PROGRAMMING = `${SYSTEM}/panels/5002/programming`;

const go = (hash) => (page) => page.evaluate((to) => (location.hash = to), hash);
const press = (name) => (page) => page.getByRole('button', { name }).click({ noWaitAfter: true });
const reload = (page) => page.reload({ waitUntil: 'commit' });
const sees = (selector) => (page) => page.locator(selector).first().isVisible();
const reads = (text) => (page) => page.getByText(text).first().isVisible();
const ROWS = sees('tbody tr');
const ITEMS = sees('.q-virtual-scroll .q-item');
const CARD = sees('section.card');

/** A screen, how to open it, when it can be used, and how many round trips and calls that may take. */
const way = (what, open, isUsable, trips, calls) => ({ what, open, isUsable, budget: { trips, calls } });
/** The screens in the order in which people open them. */
const WAYS = {
  phone: [
    way('sign-in, with its code', press('Log in'), sees('[aria-label=Menu]'), 2, 9),
    way('a customer', go(`${CUSTOMER}/summary`), reads(/^Systems \(\d/), 1, 10),
    way('a system', go(`${CUSTOMER}/controlsystem/5002/summary`), reads('Zones'), 1, 10),
    way('its zones', (page) => page.getByText('Zones', { exact: true }).click(), ITEMS, 1, 12),
    way('its zones, loaded anew', reload, ITEMS, 3, 21),
  ],
  site: [
    way('sign-in, with its code', press('Sign In'), ROWS, 3, 38),
    way('a customer', go('/app/dealers/741/customers/2001'), reads('Conference Centre'), 1, 4),
    way('a system', go(SYSTEM), reads('Installation'), 1, 15),
    way('all its programming', go(`${PROGRAMMING}/programming_full`), CARD, 1, 55),
    way('all that, loaded anew', reload, CARD, 4, 66),
    way('its users', go(`${PROGRAMMING}/user_codes`), ROWS, 1, 9),
    way('the system, to be edited', go(`${SYSTEM}/edit/`), sees('[name=name]'), 1, 12),
    way('a search', go('/app/dealers/741/search/Customers/an'), ROWS, 1, 4),
    way('the audit log', go('/app/dealers/741/activity_audit'), ROWS, 1, 1),
    way('the dashboard', go('/app/dealers/741/dashboard'), ROWS, 1, 29),
  ],
};
const WHO = { phone: ['tech@example.com', 360, 640], site: ['admin@example.com', 1440, 900] };

/** Waits until the code of the next screens is loaded, which happens while people type their password. */
async function untilFetched(page) {
  for (let [before, now] = [0, 1]; before !== now;) {
    before = now;
    await wait(1500);
    now = await page.evaluate(() => performance.getEntriesByType('resource').length);
  }
}

/** Passes the numbers of each screen and their budget to `compare`, and the calls of each round trip to `note`. */
export async function countTrips(browser, origin, compare, note) {
  for (const [frontEnd, ways] of Object.entries(WAYS)) {
    const [email, width, height] = WHO[frontEnd];
    const page = await browser.newPage({ viewport: { width, height } });
    await page.goto(`${origin}/${frontEnd}/`);
    await page.getByLabel('Email').fill(email);
    await page.getByLabel('Password').first().fill('demo-pass-1');
    await untilFetched(page);
    for (const [i, { what, open, isUsable, budget }] of ways.entries()) {
      const options = { withCode: i === 0, note };
      const took = await count(
        page,
        () => open(page),
        () => isUsable(page),
        options,
      );
      compare(`${frontEnd}, ${what}`, [took], budget);
    }
    await page.close();
  }
}
