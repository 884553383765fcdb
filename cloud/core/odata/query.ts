import { follow, holds } from './evaluate';
import { type Expression, kindOf, namesIn, parseFilter } from './filter';
import { QueryError } from './query-error';
import { order } from './values';

/** The query options of a list. Lists within its records (`expand`) have the same options. */
export interface Query {
  filter?: Expression;
  /** The fields to return. By default all. */
  select?: ReadonlySet<string>;
  expand: ReadonlyMap<string, Query>;
  orderBy: readonly { names: readonly string[]; isDescending: boolean }[];
  skip: number;
  top: number;
  count: boolean;
}

/** Splits a text at the marks that are outside of brackets and quotes. */
function split(text: string, mark: string): string[] {
  const parts = [''];
  let depth = 0;
  let isQuoted = false;
  for (const letter of text) {
    if (letter === "'") isQuoted = !isQuoted;
    else if (!isQuoted && letter === '(') depth++;
    else if (!isQuoted && letter === ')') depth--;
    if (letter === mark && !depth && !isQuoted) parts.push('');
    else parts[parts.length - 1] += letter;
  }
  return parts.map((part) => part.trim()).filter(Boolean);
}

function match(text: string, form: RegExp): RegExpExecArray {
  const found = form.exec(text);
  if (!found) throw new QueryError(`This can't be read: ${text}`);
  return found;
}

const numberIn = (text: string) => Number(match(text, /^\d+$/)[0]);

function readSelect(text: string): ReadonlySet<string> | undefined {
  const names = split(text, ',');
  return !names.length || names.includes('*') ? undefined : new Set(names);
}

/** `above` are the kinds of records around this one. They can't be expanded again, as the answer would be endless. */
function readExpand(text: string, now: number, above: readonly string[]): ReadonlyMap<string, Query> {
  return new Map(
    split(text, ',').map((part) => {
      const [, relation, inner = ''] = match(part, /^(\w+)(?:\((.*)\))?$/s);
      const options = split(inner, ';').map((option): [string, string] => {
        const [, name, value] = match(option, /^(\$\w+)=(.*)$/s);
        return [name, value];
      });
      const kind = kindOf(relation);
      if (above.includes(kind)) throw new QueryError(`"${relation}" is expanded within itself.`);
      return [relation, readQuery(options, now, [...above, kind])];
    }),
  );
}

function readOrder(text: string): Query['orderBy'] {
  return split(text, ',').map((key) => {
    const [, path, direction] = match(key, /^([\w/]+)(?:\s+(asc|desc))?$/);
    return { names: path.split('/'), isDescending: direction === 'desc' };
  });
}

/** Reads the options of a list. Ignores parameters that don't begin with "$". */
export function readQuery(options: Iterable<[string, string]>, now: number, above: readonly string[] = []): Query {
  const query: Query = { expand: new Map(), orderBy: [], skip: 0, top: Infinity, count: false };
  for (const [option, text] of options) {
    if (option === '$filter') query.filter = text.trim() ? parseFilter(text, now) : undefined;
    else if (option === '$select') query.select = readSelect(text);
    else if (option === '$expand') query.expand = readExpand(text, now, above);
    else if (option === '$orderby') query.orderBy = readOrder(text);
    else if (option === '$skip') query.skip = numberIn(text);
    else if (option === '$top') query.top = numberIn(text);
    else if (option === '$count') query.count = text === 'true';
    else if (option.startsWith('$')) throw new QueryError(`"${option}" is not known here.`);
  }
  return query;
}

/** The names of all fields and relations that a query filters by, sorts by or expands, also in related records. */
export const namesAsked = ({ filter, orderBy, expand }: Query): readonly string[] => [
  ...(filter ? namesIn(filter) : []),
  ...orderBy.flatMap(({ names }) => names),
  ...[...expand].flatMap(([relation, query]) => [relation, ...namesAsked(query)]),
];

/** Filters and sorts records. */
export function find(records: Iterable<object>, { filter, orderBy }: Query): object[] {
  const found = filter ? [...records].filter((record) => holds(filter, record)) : [...records];
  if (!orderBy.length) return found;
  return found.sort((a, b) => {
    for (const { names, isDescending } of orderBy) {
      const difference = order(follow(a, names), follow(b, names));
      if (difference) return isDescending ? -difference : difference;
    }
    return 0;
  });
}

/** A record with the selected fields, and with the relations that are expanded. */
export function show(record: object, { select, expand }: Query): object {
  const fields = Object.entries(record).filter(
    ([name, value]) => typeof value !== 'function' && (!select || select.has(name)),
  );
  for (const [name, query] of expand) {
    if (!Object.hasOwn(record, name)) throw new QueryError(`There is no "${name}" to expand.`);
    fields.push([name, showRelated(follow(record, [name]), query)]);
  }
  return Object.fromEntries(fields);
}

function showRelated(related: unknown, query: Query): unknown {
  if (typeof related !== 'object' || related === null) return null;
  if (!Array.isArray(related)) return show(related, query);
  return find(related, query)
    .slice(query.skip, query.skip + query.top)
    .map((item) => show(item, query));
}
