import { MINUTE } from '@/common/lib/time-spans';
import type { ReportQuery } from './report-query';

interface CachedList {
  readonly found: object[];
  readonly until: number;
}

/**
 * How many milliseconds a list is kept, as a page may be read again, and how many lists can be read at the same time.
 */
const LIFETIME = MINUTE;
const MOST_LISTS = 8;

/**
 * The lists whose next pages will be read. They don't change after the first page, so no row is missed or comes twice,
 * and a long list is created and sorted only once.
 */
const listCache = () => new Map<string, CachedList>();

/** The options that change neither the rows of a list nor their order. */
const OF_ONE_PAGE = ['$skip', '$top', '$count', 'auth_token'];

function nameOf({ caller, url }: ReportQuery): string {
  const options = [...url.searchParams].filter(([name]) => !OF_ONE_PAGE.includes(name));
  return JSON.stringify([caller.login.id, url.pathname, options]);
}

/** The list to which a next page belongs. */
export function cachedList(request: ReportQuery): object[] | undefined {
  if (!request.url.searchParams.has('$skip')) return undefined;
  const cached = request.world.of(listCache).get(nameOf(request));
  return cached && cached.until > request.world.clock.now() ? cached.found : undefined;
}

export function cacheList(request: ReportQuery, found: object[]): void {
  const cache = request.world.of(listCache);
  const name = nameOf(request);
  cache.delete(name);
  cache.set(name, { found, until: request.world.clock.now() + LIFETIME });
  if (cache.size > MOST_LISTS) cache.delete(cache.keys().next().value!);
}
