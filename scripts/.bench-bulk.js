// The budgets of both front ends, measured in Chromium with the processor slowed four times.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { build, chromium as find, dist, install, root, say } from '/work/main/scripts/setup.js';

const { chromium } = await import('playwright-core');

/** What the first screen may take: scripts, and the time from its address to its button. */
const FIRST_SCREEN = { phone: { kB: 115, ms: 1000 }, site: { kB: 140, ms: 1000 } };
/** A long list, from the tap to its rows: with an answer at once, and with a network that takes its time. */
const ZONES = [
  { delay: 0, ms: 600 },
  { delay: 150, ms: 1200 },
];
/** A key in a form, until what it typed is seen. */
const KEY = { ms: 50 };
/** A dealer's whole audit log, from the cloud's last answer to its rows. */
const AUDIT = { rows: 9000, ms: 500 };
/** All programming of the largest panel: from the last answer that its first card needs, and an entry of a list. */
const PROGRAMMING = { card: 300, entry: 150 };
/** The users of the largest building, from the cloud's last answer to a list that can be used. */
const USERS = { rows: 9989, ms: 500 };
/** A dealer's systems with old firmware: from the cloud's last answer, and a tick with all of them on one page. */
const UPDATES = { rows: 890, ms: 300, tick: 50 };
/** A page without any of this, on a machine that does nothing else. A busy one gets more time for everything. */
const BARE = 100;
const ROUNDS = 5;
const FAST = { offline: false, downloadThroughput: -1, uploadThroughput: -1 };

const server = fork(join(dist, 'cloud/serve.js'), { cwd: root, env: { ...process.env, PORT: '4327' } });
const [{ port }] = await once(server, 'message');
const browser = await chromium.launch({ executablePath: find(), args: ['--no-sandbox'] });

async function openSlowly(size) {
  const page = await browser.newPage({ viewport: size });
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  return page;
}

/** Runs in the page: asked from outside, the answer would come late. */
function noteWhenUsable() {
  const look = () => {
    const button = document.querySelector('button[type=submit], body > button');
    if (button?.checkVisibility()) window.usableAt = performance.now();
    else requestAnimationFrame(look);
  };
  requestAnimationFrame(look);
}

/** A thousand rows and a button, made by hand. */
const BARE_PAGE = `<!doctype html><body><script>
  for (let i = 0; i < 1000; i++) document.body.append(Object.assign(document.createElement('p'), { textContent: i }));
  document.body.append(Object.assign(document.createElement('button'), { textContent: 'Go' }));
</script>`;

/** How much slower this machine is now than a calm one; never less than 1. */
async function findSlowness() {
  const rounds = [];
  for (let i = 0; i < ROUNDS; i++) {
    const page = await openSlowly();
    await page.route('**/bare', (route) => route.fulfill({ contentType: 'text/html', body: BARE_PAGE }));
    await page.addInitScript(noteWhenUsable);
    await page.goto(`http://localhost:${port}/bare`);
    rounds.push(await (await page.waitForFunction(() => window.usableAt)).jsonValue());
    await page.close();
  }
  const ms = middle(rounds, (one) => one);
  say(`a bare page              ${ms.toFixed(0).padStart(5)} ms, ${BARE} on a calm machine`);
  return Math.max(1, ms / BARE);
}

async function openFirstScreen(frontEnd) {
  const page = await openSlowly();
  const scripts = new Map();
  page.on('response', (response) => {
    const read = () => response.body().catch(() => ''); // what comes later may be cut off
    if (response.request().resourceType() === 'script') scripts.set(response.url(), read());
  });
  await page.addInitScript(noteWhenUsable);
  await page.goto(`http://localhost:${port}/${frontEnd}/`);
  await page.waitForFunction(() => window.usableAt);
  const { ms, asked } = await page.evaluate(() => {
    const before = performance.getEntriesByType('resource').filter(({ startTime }) => startTime < window.usableAt);
    return { ms: window.usableAt, asked: before.map(({ name }) => name) };
  });
  const needed = asked.flatMap((url) => scripts.get(url) ?? []);
  const sizes = (await Promise.all(needed)).map((script) => gzipSync(script).length);
  await page.close();
  return { ms, kB: sizes.reduce((sum, size) => sum + size, 0) / 1000 };
}

/** Runs in the page: how long after the next tap the zones are there. */
function noteWhenThere() {
  window.there = new Promise((done) => {
    const begin = ({ timeStamp }) => {
      const look = () => {
        const isThere = document.querySelector('.q-virtual-scroll .q-item');
        requestAnimationFrame(isThere ? () => done(performance.now() - timeStamp) : look);
      };
      look();
    };
    addEventListener('click', begin, { capture: true, once: true });
  });
}

/** Runs in the page: notes how long each key, or each click, takes until the screen shows it. */
function noteInput(kind) {
  window.noted = [];
  const note = (list) => window.noted.push(...list.getEntries().filter(({ name }) => name === kind));
  new PerformanceObserver(note).observe({ type: 'event', durationThreshold: 16 });
}
const takeNoted = (page) => page.evaluate(() => window.noted.map(({ duration }) => ({ ms: duration })));

async function typeSlowly(page, field, text) {
  await page.evaluate(noteInput, 'keydown');
  await field.pressSequentially(text, { delay: 150 });
  return takeNoted(page);
}

/** The panel with the most zones, on the phone. */
async function workOnZones() {
  const page = await openSlowly({ width: 360, height: 640 });
  await page.goto(`http://localhost:${port}/phone/`);
  await page.getByLabel('Email*').fill('tech@example.com');
  await page.getByLabel('Password*').fill('demo-pass-1');
  await page.getByRole('button', { name: 'Log in' }).click();
  await page.getByRole('button', { name: 'Menu' }).waitFor();
  const network = await page.context().newCDPSession(page);
  const openings = [];
  for (const { delay } of ZONES) {
    await network.send('Network.emulateNetworkConditions', { ...FAST, latency: delay });
    const rounds = [];
    for (let i = 0; i < ROUNDS; i++) {
      await page.goto(`http://localhost:${port}/phone/#/dealer/741/customer/2001/controlsystem/5002/summary`);
      const zones = page.getByText('Zones', { exact: true });
      await zones.waitFor();
      await page.evaluate(noteWhenThere);
      await zones.click();
      rounds.push({ ms: await page.evaluate(() => window.there) });
    }
    openings.push(rounds);
  }
  await page.locator('.q-virtual-scroll .q-item').first().click();
  const name = page.getByLabel('Name');
  await name.fill('');
  const keys = await typeSlowly(page, name, 'LOADING DOCK');
  await page.close();
  return { openings, keys };
}

/** Runs in the page: how long after the last answer of `call` more than so many rows are there. */
function noteWhenListed({ rows, call }) {
  return new Promise((done) => {
    const look = () => {
      const [, total] =
        /^Showing 1 to 10 of ([\d,]+)/.exec(document.querySelector('footer [role=status]')?.textContent) ?? [];
      if (!(Number(total?.replace(',', '')) > rows)) return requestAnimationFrame(look);
      const answers = performance.getEntriesByType('resource').filter(({ name }) => name.includes(call));
      return done(performance.now() - Math.max(...answers.map(({ responseEnd }) => responseEnd)));
    };
    look();
  });
}

async function openSite() {
  const page = await openSlowly({ width: 1440, height: 900 });
  await page.goto(`http://localhost:${port}/site/`);
  await page.getByLabel('Email').fill('admin@example.com');
  await page.getByLabel('Password').first().fill('demo-pass-1');
  await page.getByRole('button', { name: 'Sign In' }).click();
  await page.getByRole('banner').waitFor();
  return page;
}

/** The longest list of the site. */
async function workOnAudits() {
  const page = await openSite();
  await page.goto(`http://localhost:${port}/site/#/app/dealers/741/activity_audit`);
  const openings = [];
  for (let i = 0; i < ROUNDS; i++) {
    await page.reload();
    await page.getByRole('button', { name: 'Last 30 Days' }).click();
    await page.getByText('All Time').click();
    openings.push({ ms: await page.evaluate(noteWhenListed, { rows: AUDIT.rows, call: 'GetAuditLogs' }) });
  }
  await page.getByRole('searchbox').click();
  const keys = await typeSlowly(page, page.getByRole('searchbox'), 'tess zone 3');
  await page.close();
  return { openings, keys };
}

/** Runs in the page: how long after the first page of each list the first card is there. */
function noteFirstCard() {
  const begun = new Map();
  const look = () => {
    if (!document.querySelector('section.card')) return requestAnimationFrame(look);
    const shownAt = performance.now();
    for (const { name, responseEnd } of performance.getEntriesByType('resource')) {
      const [path] = name.split('?');
      if (/panels\/\d+\/\w+$/.test(path) && !begun.has(path)) begun.set(path, responseEnd);
    }
    window.firstCard = shownAt - Math.max(...begun.values());
    return undefined;
  };
  requestAnimationFrame(look);
}

/** The panel with the most programming, on one page. */
async function workOnProgramming() {
  const page = await openSite();
  await page.addInitScript(noteFirstCard);
  await page.goto(
    `http://localhost:${port}/site/#/app/customers/2001/control_systems/5002/panels/5002/programming/programming_full`,
  );
  const cards = [];
  for (let i = 0; i < ROUNDS; i++) {
    await page.reload();
    cards.push({ ms: await (await page.waitForFunction(() => window.firstCard)).jsonValue() });
  }
  const zones = page.locator('#zone_informations_panel');
  await zones.getByText('#001').waitFor();
  await page.evaluate(noteInput, 'click');
  for (let i = 0; i < ROUNDS; i++) {
    await zones.locator('.title').nth(i).click();
    await page.waitForTimeout(500);
  }
  const entries = await takeNoted(page);
  const name = zones.getByLabel('Name', { exact: true });
  await name.fill('');
  const keys = await typeSlowly(page, name, 'LOADING DOCK');
  await page.close();
  return { cards, entries, keys };
}

/** Finds one of thousands of users, and opens it. */
async function workOnUsers() {
  const page = await openSite();
  await page.goto(
    `http://localhost:${port}/site/#/app/customers/2007/control_systems/6146/panels/6146/programming/user_codes`,
  );
  const openings = [];
  for (let i = 0; i < ROUNDS; i++) {
    await page.reload();
    openings.push({ ms: await page.evaluate(noteWhenListed, { rows: USERS.rows, call: '/user_codes?' }) });
  }
  const search = page.getByRole('searchbox').first();
  await search.click();
  const inSearch = await typeSlowly(page, search, 'tenant 4711');
  await page.getByRole('row', { name: 'TENANT 4711' }).getByText('Edit').click();
  const name = page.getByLabel('User Name');
  await name.fill('');
  const inEditor = await typeSlowly(page, name, 'NIGHT WATCH');
  await page.close();
  return { openings, inSearch, inEditor };
}

/** Chooses among all panels that can be updated. */
async function workOnUpdates() {
  const page = await openSite();
  await page.goto(`http://localhost:${port}/site/#/app/dealers/741/bulk_remote_update`);
  const openings = [];
  for (let i = 0; i < ROUNDS; i++) {
    await page.reload();
    openings.push({ ms: await page.evaluate(noteWhenListed, { rows: UPDATES.rows, call: 'GetCustomerList' }) });
  }
  await page.getByRole('combobox', { name: 'Rows' }).click();
  await page.getByRole('option', { name: 'All' }).click();
  const boxes = page.locator('tbody [role=checkbox]');
  await boxes.nth(UPDATES.rows).waitFor();
  await page.evaluate(noteInput, 'click');
  for (let i = 0; i < ROUNDS; i++) {
    await boxes.nth(i).click();
    await page.waitForTimeout(500);
  }
  const ticks = await takeNoted(page);
  await page.close();
  return { openings, ticks };
}

const middle = (rounds, of) => rounds.map(of).sort((a, b) => a - b)[Math.floor(rounds.length / 2)];

/** By the middle one of the rounds. */
function compare(what, rounds, budget) {
  for (const unit of Object.keys(budget)) {
    const value = middle(rounds, (round) => round[unit]);
    const allowed = budget[unit] * (unit === 'ms' ? slowness : 1);
    const isOver = value > allowed;
    if (isOver) process.exitCode = 1;
    const [is, may] = [value, allowed].map((one) => one.toFixed(0));
    say(`${what.padEnd(24)} ${is.padStart(5)} ${unit} of ${may}${isOver ? '  TOO MUCH' : ''}`);
  }
}

const slowness = await findSlowness();
for (const [frontEnd, budget] of Object.entries(FIRST_SCREEN)) {
  const rounds = [];
  for (let i = 0; i < ROUNDS; i++) rounds.push(await openFirstScreen(frontEnd));
  compare(`${frontEnd}, first screen`, rounds, budget);
}
const { openings, keys } = await workOnZones();
for (const [i, { delay, ms }] of ZONES.entries()) compare(`500 zones, ${delay} ms away`, openings[i], { ms });
compare('phone, a key in a form', keys, KEY);
const audits = await workOnAudits();
compare('site, a long audit log', audits.openings, { ms: AUDIT.ms });
compare('site, a key in its search', audits.keys, KEY);
const programming = await workOnProgramming();
compare('full, its first card', programming.cards, { ms: PROGRAMMING.card });
compare('full, an entry opens', programming.entries, { ms: PROGRAMMING.entry });
compare('full, a key in a zone', programming.keys, KEY);
const users = await workOnUsers();
compare('9,990 users', users.openings, { ms: USERS.ms });
compare('users, a key in search', users.inSearch, KEY);
compare('users, a key in a user', users.inEditor, KEY);
const updates = await workOnUpdates();
compare('900 panels to update', updates.openings, { ms: UPDATES.ms });
compare('updates, a tick', updates.ticks, { ms: UPDATES.tick });
await browser.close();
server.kill();
