import type { Context } from 'hono';
import { refuse } from './errors';

/**
 * Checks an address to which the browser is sent back. Only addresses of the site are allowed, on this host or its
 * parent domain.
 */
export function ownAddress(call: Context, address: string): string {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  const isOwn = url && `.${new URL(call.req.url).host}`.endsWith(`.${url.host}`);
  if (!isOwn || !/^https?:$/.test(url.protocol)) throw refuse(422, 'This is no address of the site.');
  return url.href;
}
