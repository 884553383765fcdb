/*
 * Serves the built front end and the local cloud from one origin, with most bans on caching
 * removed. A browser with a profile on disk signs in, opens a panel, plays live video and an alarm
 * clip, and signs out. The keys seen in its requests are gathered on the way, and once it is
 * closed the profile's files are searched for them.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type HttpBindings, serve } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';
import { chromium } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { localCloud } from '../cloud/local-cloud';
import { launching, openPage, signInSite, useBrowser } from './browser';

/** Services that let the browser store everything, except for the cameras' pictures and clips. */
async function startCarelessly(): Promise<string> {
  const app = new Hono<{ Bindings: HttpBindings }>();
  app.all('/cloud/*', async (call) => {
    const answer = await localCloud.fetch(call.req.raw, call.env);
    // Without this header the browser may keep an answer, so the test can't pass merely because
    // the cloud forbade storing it.
    if (!call.req.path.startsWith('/cloud/cameras/')) answer.headers.delete('Cache-Control');
    return answer;
  });
  app.get('*', serveStatic({ root: process.env.DIST ?? 'dist' }));
  const port = await new Promise<number>((done) => {
    // Port 0 lets the system pick a free port, which is known only once the server listens.
    // unref() keeps the server from holding the process open.
    serve({ fetch: app.fetch, port: 0, hostname: '127.0.0.1' }, (info) => done(info.port)).unref();
  });
  return `http://localhost:${port}`;
}
useBrowser(startCarelessly);

/** The key of a camera, a clip or a stream. It is enough to see them. */
const VIDEO_KEY = /\/(?:cameras|clips|film)\/([\w-]{36})/;

/** The names of the files in which one of the texts stands. */
async function filesWith(folder: string, texts: ReadonlySet<string>): Promise<string[]> {
  const files = (await readdir(folder, { recursive: true, withFileTypes: true })).filter((file) => file.isFile());
  // Text may be stored in either encoding: K5013 is looked for as five bytes and as ten.
  const forms = [...texts].flatMap((text) => [Buffer.from(text), Buffer.from(text, 'utf16le')]);
  const found = await Promise.all(
    files.map(async ({ parentPath, name }) => {
      const content = await readFile(join(parentPath, name));
      return forms.some((form) => content.includes(form)) ? name : [];
    }),
  );
  return found.flat();
}

test('after signing out, the browser has stored neither the session nor the key of a panel or a camera', async () => {
  const address = (await openPage('site')).url().replace(/#.*/, '');
  const folder = await mkdtemp(join(tmpdir(), 'profile-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  const browser = await chromium.launchPersistentContext(folder, launching);
  const page = await browser.newPage();
  const secrets = new Set(['K5013']);
  // Listening starts before the first page is opened, so that no key in an early request is
  // missed.
  page.on('request', (call) => {
    const url = new URL(call.url());
    for (const key of [url.searchParams.get('auth_token'), VIDEO_KEY.exec(url.pathname)?.[1]])
      if (key) secrets.add(key);
  });

  await page.goto(address);
  await signInSite(page, 'admin@example.com');
  await page.getByRole('heading', { name: 'Customers' }).waitFor();
  await page.goto(`${address}#/app/customers/2002/control_systems/5013`);
  await page.getByRole('heading', { name: 'System Information' }).waitFor();
  await page.goto(`${address}#/page/video/5022`);
  await page.getByRole('button', { name: 'View Live Stream' }).first().click();
  // While there is no video, Number(undefined) is NaN and the comparison is false, so this goes on
  // waiting until something has really played.
  await page.waitForFunction(() => Number(document.querySelector('video')?.currentTime) > 0.1);
  await page.getByRole('button', { name: 'View Alarm' }).click();
  await page.getByText('Alarm', { exact: true }).first().click();
  // Without this step the live stream, already past 0.1 seconds, could satisfy the next wait
  // before the clip is there.
  await page.waitForFunction(() => document.querySelector('video[src*="/clips/"]'));
  await page.waitForFunction(() => Number(document.querySelector('video')?.currentTime) > 0.1);
  await page.goto(`${address}#/app/dealers/741/dashboard`);
  await page.getByRole('button', { name: /^Your account/ }).click();
  await page.getByText('Sign Out').click();
  await page.getByLabel('Password').first().waitFor();
  // Closing first lets the browser finish writing its files before they are read.
  await browser.close();
  // K5013 is there from the start, so at least two more keys must have been gathered. Otherwise
  // finding nothing would prove little.
  expect(secrets.size).toBeGreaterThan(2);
  expect(await filesWith(folder, secrets)).toEqual([]);
});
