import { find, type Query, readQuery, show } from './query';

export interface Asked {
  /** The whole address of the call, with its options and the caller's token. */
  url: string;
  /** The current time, for "now(-7)" in a filter. */
  now?: number;
  pageSize?: number;
}

export interface ListAnswer {
  '@odata.context': string;
  '@odata.count'?: number;
  '@odata.nextLink'?: string;
  value: object[];
}

const contextOf = (url: string) => new URL('$metadata', url).href;

/**
 * Answers a call for a list with the page that the address asks for, by default the first. A record's fields are plain
 * values. Its relations are functions, called only if needed: `{ ...customer, control_systems: () =>
 * systemsOf(customer) }`.
 */
export function answerList(records: Iterable<object>, asked: Asked): ListAnswer {
  const query = readQuery(new URL(asked.url).searchParams, asked.now ?? Date.now());
  return answerPage(find(records, query), query, asked);
}

/** One page of what a query has found. */
export function answerPage(found: readonly object[], query: Query, { url, pageSize = 50 }: Asked): ListAnswer {
  const wanted = found.slice(query.skip, query.skip + Math.min(query.top, pageSize));
  const left = Math.min(found.length - query.skip, query.top) - pageSize;
  return {
    '@odata.context': contextOf(url),
    ...(query.count && { '@odata.count': found.length }),
    ...(left > 0 && { '@odata.nextLink': nextLink(url, query.skip + pageSize, query.top - pageSize) }),
    value: wanted.map((record) => show(record, query)),
  };
}

/** Clients add their token to every address that does not contain "$skip". So it must not be encoded as "%24skip". */
function nextLink(url: string, skip: number, top: number): string {
  const next = new URL(url);
  next.searchParams.delete('$skip');
  if (top < Infinity) next.searchParams.set('$top', String(top));
  next.search = `$skip=${skip}&${next.searchParams}`;
  return next.href;
}

/** Answers a call for a single record. */
export const answerRecord = (record: object, query: Query, { url }: Asked): object => ({
  '@odata.context': contextOf(url),
  ...show(record, query),
});
