import { type Context, Hono } from 'hono';
import type { Caller } from './caller';
import { refuse } from '../core/errors';
import { isRecord } from '../core/records';
import type { World } from '../core/world';

export interface Env {
  Variables: {
    world: World;
    /** Who calls. Where a service is open to anybody, reading `caller.login` refuses those without a session. */
    caller: Caller;
  };
}
export type Call = Context<Env>;

/**
 * A family of a service's resources. A file anywhere below `cloud/<service>` exports one as its default and is served
 * below `/cloud/<service>`.
 */
export function family(): Hono<Env> {
  const routes = new Hono<Env>();
  made.add(routes);
  return routes;
}

const made = new Set<Hono<Env>>();

/** A family that no file exports would be missed by its callers only: its routes tell which file it is. */
export function mustServeAll(served: readonly Hono<Env>[]): void {
  const missed = [...made].filter((one) => !served.includes(one));
  made.clear(); // A file that changes while this runs makes its family anew.
  for (const { routes } of missed) {
    const paths = routes.map(({ method, path }) => `${method} ${path}`).join(', ');
    throw new Error(`The file that makes these routes does not export them as its default: ${paths}`);
  }
}

/** The record sent. Fields that nobody knows are the handler's to ignore. */
export async function bodyOf<Body extends object = Record<string, unknown>>(call: Call): Promise<Partial<Body>> {
  const text = await call.req.text();
  if (!text) return {};
  let body: unknown;
  try {
    body = JSON.parse(text);
  } catch {
    throw refuse(400, 'This is no JSON.');
  }
  if (typeof body !== 'object' || body === null) throw refuse(400, 'A record was expected.');
  return body as Partial<Body>;
}

/** The texts of a form that the browser itself has sent, without a script. */
export const formOf = async (call: Call): Promise<Partial<Record<string, string>>> =>
  Object.fromEntries(new URLSearchParams(await call.req.text()));

/** A record that came inside of the one sent, under its name. Without it nothing was sent of it. */
export async function sentOf<Body extends object>(call: Call, name: string): Promise<Partial<Body>> {
  const { [name]: sent = {} } = await bodyOf(call);
  if (!isRecord(sent)) throw refuse(422, { [name]: ['is no record'] });
  return sent as Partial<Body>;
}

/** More would be cut off, and look like all there is. */
const LARGEST_PAGE = 1000;

/** The page asked for. A page behind the last one is empty. */
export function pageOf<Row>(call: Call, rows: readonly Row[]): Row[] {
  const [page, size] = [call.req.query('page') || 1, call.req.query('page_size') || 100].map(Number);
  if (!Number.isInteger(page) || page < 1) throw refuse(400, 'There is no such page.');
  if (!Number.isInteger(size) || size < 1 || size > LARGEST_PAGE)
    throw refuse(400, `A page has 1 to ${LARGEST_PAGE} records.`);
  return rows.slice((page - 1) * size, page * size);
}
