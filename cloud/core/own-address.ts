import type { Context } from 'hono';
import { refuse } from './errors';

/** An address to send the browser back to: only the site is led to, on this host or on the one above it. */
export function ownAddress(call: Context, address: string): string {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  const isOwn = url && `.${new URL(call.req.url).host}`.endsWith(`.${url.host}`);
  if (!isOwn || !/^https?:$/.test(url.protocol)) throw refuse(422, 'This is no address of the site.');
  return url.href;
}
