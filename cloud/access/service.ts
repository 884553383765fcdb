import { type Context, Hono } from 'hono';
import type { Caller } from './caller';
import { refuse } from '../core/errors';
import { isRecord } from '../core/records';
import type { World } from '../core/world';

export interface Env {
  Variables: {
    world: World;
    /** The caller. In services that need no session, reading `caller.login` refuses callers without one. */
    caller: Caller;
  };
}
export type Call = Context<Env>;

/**
 * Makes the routes of some resources of a service. Any file below `cloud/<service>` can export such a group as its
 * default, and is then served below `/cloud/<service>`.
 */
export function routeGroup(): Hono<Env> {
  const routes = new Hono<Env>();
  made.add(routes);
  return routes;
}

const made = new Set<Hono<Env>>();

/**
 * Throws if a group was made but not exported by its file. The message lists its routes, so that the file can be
 * found.
 */
export function mustServeAll(served: readonly Hono<Env>[]): void {
  const missed = [...made].filter((one) => !served.includes(one));
  made.clear(); // a file that is edited while this runs makes a new group
  for (const { routes } of missed) {
    const paths = routes.map(({ method, path }) => `${method} ${path}`).join(', ');
    throw new Error(`The file that makes these routes does not export them as its default: ${paths}`);
  }
}

/** The record that was sent. It may contain unknown fields, which the handler has to ignore. */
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

/** The fields of a plain HTML form. */
export const formOf = async (call: Call): Promise<Partial<Record<string, string>>> =>
  Object.fromEntries(new URLSearchParams(await call.req.text()));

/** The record sent under a name within the body, or an empty record. */
export async function sentOf<Body extends object>(call: Call, name: string): Promise<Partial<Body>> {
  const { [name]: sent = {} } = await bodyOf(call);
  if (!isRecord(sent)) throw refuse(422, { [name]: ['is no record'] });
  return sent as Partial<Body>;
}

/** A larger page is refused and not shortened, as it would look like the complete list. */
const LARGEST_PAGE = 1000;

/** The page that was asked for. After the last page it is empty. */
export function pageOf<Row>(call: Call, rows: readonly Row[]): Row[] {
  const [page, size] = [call.req.query('page') || 1, call.req.query('page_size') || 100].map(Number);
  if (!Number.isInteger(page) || page < 1) throw refuse(400, 'There is no such page.');
  if (!Number.isInteger(size) || size < 1 || size > LARGEST_PAGE)
    throw refuse(400, `A page has 1 to ${LARGEST_PAGE} records.`);
  return rows.slice((page - 1) * size, page * size);
}
