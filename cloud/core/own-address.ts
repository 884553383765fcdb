import type { Context } from 'hono';
import { refuse } from './errors';

/** An address to send the browser back to: only the cloud's own sites are led to. */
export function ownAddress(call: Context, address: string): string {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  if (url?.host !== new URL(call.req.url).host || !/^https?:$/.test(url.protocol))
    throw refuse(422, 'This is no address of the site.');
  return url.href;
}
