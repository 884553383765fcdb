import { HTTPException } from 'hono/http-exception';
import type { ContentfulStatusCode } from 'hono/utils/http-status';

/** Ends a call with the cloud's own form of an error: a text, or texts for each field that is wrong. */
export function refuse(status: ContentfulStatusCode, why: string | Record<string, string[]>): HTTPException {
  const body = typeof why === 'string' ? { error: why } : { errors: why };
  return new HTTPException(status, { res: Response.json(body, { status }) });
}

/** What is another dealer's, and what never was, is not there. */
export const notFound = () => refuse(404, 'This was not found. It may have been deleted.');
