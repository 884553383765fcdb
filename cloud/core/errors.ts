import { HTTPException } from 'hono/http-exception';
import type { ContentfulStatusCode } from 'hono/utils/http-status';

/** An error in the cloud's format, to be thrown: a text, or a list of texts for each wrong field. */
export function refuse(status: ContentfulStatusCode, why: string | Record<string, string[]>): HTTPException {
  const body = typeof why === 'string' ? { error: why } : { errors: why };
  return new HTTPException(status, { res: Response.json(body, { status }) });
}

/** For records that don't exist, and for those of other dealers: the answer must not tell the difference. */
export const notFound = () => refuse(404, 'This was not found. It may have been deleted.');
