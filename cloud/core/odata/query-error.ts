/** A question that nobody can answer as it is written: the service answers 400 with this message. */
export class QueryError extends Error {
  override readonly name = 'QueryError';
}
