import { type Context, Hono } from 'hono';
import type { Caller } from './caller';
import { refuse } from '../core/errors';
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
export const family = () => new Hono<Env>();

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

/** The page asked for. A page behind the last one is empty. */
export function pageOf<Row>(call: Call, rows: readonly Row[]): Row[] {
  const page = Number(call.req.query('page')) || 1;
  const size = Number(call.req.query('page_size')) || 100;
  return rows.slice((page - 1) * size, page * size);
}
