/** An invalid query. The service answers 400 with this message. */
export class QueryError extends Error {
  override readonly name = 'QueryError';
}
