import { execFile } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { promisify } from 'node:util';
import { type HttpBindings, serve } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';
import { cors } from 'hono/cors';
import { PROPS } from '@/common/config/props';
import { localCloud } from '../cloud/local-cloud';

const DIST = resolve(process.env.DIST ?? 'dist', 'deployed');

/** Builds the site with these settings, as for a deployment. */
export const buildSite = (settings: Record<string, string>) =>
  promisify(execFile)('npx', ['vite', 'build', '--mode', 'site', '--logLevel', 'warn'], {
    env: { ...process.env, NODE_ENV: 'production', DIST, VITE_SETTINGS: 'production', ...settings },
  });

/** Gives each service a host of its own. The stand-in cloud answers for all of them. */
const settingsAt = (port: number): Record<string, string> =>
  Object.fromEntries(
    Object.entries(PROPS).map(([name, value]) => [
      `VITE_${name}`,
      String(value).replace('cloud.test', `${name.toLowerCase()}.localhost:${port}`),
    ]),
  );

/** The headers that the docs demand, without those that need HTTPS. */
function headersFor(settings: Record<string, string>): [string, string][] {
  const docs = readFileSync('docs/deploying.md', 'utf8');
  const rows = docs.matchAll(/^\| `([\w-]+)` +\| `([^`]+)` +\|/gm);
  const [policy] = /^default-src[^`]+/m.exec(docs)!;
  const filled = policy.replace(/\{(\w+)\}/g, (_, name: string) => new URL(settings[`VITE_${name}`]).origin);
  return [
    ...[...rows].map(([, name, value]): [string, string] => [name, value]),
    ['Content-Security-Policy', filled.replace(/\s+/g, ' ').replaceAll('https:', 'http:')],
  ];
}

/** Builds the site for a real cloud, and serves it as the docs say. Returns its address. */
export async function deploy(): Promise<string> {
  const app = new Hono<{ Bindings: HttpBindings }>();
  const port = await new Promise<number>((done) => {
    serve({ fetch: app.fetch, port: 0, hostname: '127.0.0.1' }, (info) => done(info.port)).unref();
  });
  const settings = settingsAt(port);
  const headers = headersFor(settings);
  await buildSite(settings);
  app.use('/cloud/*', cors());
  app.all('/cloud/*', (call) => localCloud.fetch(call.req.raw, call.env));
  app.get('*', serveStatic({ root: DIST, onFound: (_, call) => headers.forEach((one) => call.header(...one)) }));
  return `http://localhost:${port}`;
}
