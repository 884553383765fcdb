import { isMissing } from '@/common/lib/model';
import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { type Call, hasBody, hasStatus, HttpFailure, isUnanswered, type Query, send, prefetchCall } from './http';

type Base = keyof typeof PROPS;
type Method = NonNullable<Call['method']>;

interface Options {
  /** The answer is a list, not a record. */
  readonly list?: boolean;
  readonly headers?: () => Record<string, string>;
  readonly timeout?: number;
  /** Another address than the resource's own. */
  readonly url?: { readonly base: Base; readonly path: string };
  /** The body is only used to fill in parameters. An empty text is sent. */
  readonly sendsNothing?: boolean;
  /** Decodes the text of the answer. */
  readonly read?: (text: string) => unknown;
  /** If the answer gets lost, the call is sent once more, as that does no harm. By default true for deletions. */
  readonly isRepeatable?: boolean;
  readonly onlyAsks?: Call['onlyAsks'];
}

/**
 * One action of a resource. A parameter is a fixed value, or `@field` for that field of the body. `Answer` and `Body`
 * exist only as types.
 */
export interface Action<
  Answer = unknown,
  Body = unknown,
  M extends Method = Method,
  Asked extends string = string,
  Id extends string = string,
> extends Options {
  readonly method: M;
  readonly params?: Query;
  readonly ids?: readonly Id[];
  readonly types?: (body: Body, asked: Asked) => Answer;
}

interface Declaration<A, Path extends string = string> {
  readonly base: Base;
  /** `:name` is replaced by that parameter. If it has no value it is left out, with the slash before it. */
  readonly path: Path;
  readonly defaults?: () => Query;
  readonly actions?: A;
}

/** A record whose fields are not declared. */
export type UntypedRecord = Record<string, unknown>;
/** An answer of the main service, which puts a record under its name: `{ customer: { ... } }`. */
export type Wrapped<Name extends string, Row> = Record<Name, Row>;

/**
 * `Asked` names what the call may ask for besides the parameters of its address: `'page' | 'page_size'`. They become its
 * query.
 */
const asking =
  <M extends Method>(method: M, more?: Options) =>
  <Answer = UntypedRecord, Body = UntypedRecord, Asked extends string = never>(
    params?: Query,
    options?: Options,
  ): Action<Answer, Body, M, Asked> => ({ method, params, ...more, ...options });

export const post = asking('POST');
/** A POST that only asks, or reports something that doesn't matter to the user: nobody loses anything if it is cut off. */
export const ask = asking('POST', { onlyAsks: true });
export const put = asking('PUT');
export const patch = asking('PATCH');
export const get = <Answer = UntypedRecord, Asked extends string = never>(
  params?: Query,
  options?: Options,
): Action<Answer, never, 'GET', Asked> => ({ method: 'GET', params, ...options });
/** `ids` must all be given: without one of them the call would delete a whole list. By default all ids of the address. */
export const del = <Answer = UntypedRecord, const Id extends string = 'all', Asked extends string = never>(
  ids?: readonly Id[],
  params?: Query,
  options?: Options,
): Action<Answer, never, 'DELETE', Asked, Id> => ({ method: 'DELETE', ids, params, ...options });

type Bodied = 'POST' | 'PUT' | 'PATCH';
interface Asking<Answer, Params> {
  (params?: Params): Promise<Answer>;
  /** Sends the call before a screen needs its answer, see `prefetchCall`. */
  readonly prefetch: (params?: Params) => void;
}

/** The text up to the first character that can't be in a parameter's name. */
type Word<Text extends string> = Text extends `${infer Before}${'/' | '(' | ')' | ',' | "'" | '.'}${string}`
  ? Word<Before>
  : Text;
type NamesIn<Path extends string> = Path extends `${string}:${infer Rest}` ? Word<Rest> | NamesIn<Rest> : never;

type ParamsOf<Path extends string, Asked extends string> = { readonly [Name in NamesIn<Path> | Asked]?: unknown };
type IdsIn<Path extends string, Id> = 'all' extends Id ? Extract<NamesIn<Path>, `${string}${'id' | 'Id'}`> : Id;
type DeletionOf<Path extends string, Asked extends string, Id> = ParamsOf<Path, Asked> & {
  readonly [Name in IdsIn<Path, Id> & string]: unknown;
};
type CallOf<A, Path extends string> =
  A extends Action<infer Answer, infer Body, infer M, infer Asked, infer Id>
    ? M extends Bodied
      ? (body?: Body, params?: ParamsOf<Path, Asked>) => Promise<Answer>
      : M extends 'GET'
        ? Asking<Answer, ParamsOf<Path, Asked>>
        : (params: DeletionOf<Path, Asked, Id>) => Promise<Answer>
    : never;

const standard = {
  get: get(),
  save: post(),
  query: get<UntypedRecord[]>(undefined, { list: true }),
  remove: del(),
  delete: del(),
};
type Standard = typeof standard;

type Resource<A, Path extends string> = { readonly [K in keyof A]: CallOf<A[K], Path> } & {
  readonly [K in Exclude<keyof Standard, keyof A>]: CallOf<Standard[K], Path>;
};

const PLACEHOLDER = /(\/?):([A-Za-z_]\w*)/g;

/** Encodes a value as one segment of a path. Throws for "." and "..", which would lead to another address. */
function toSegment(value: unknown): string {
  const text = String(value);
  if (text === '.' || text === '..') throw new TypeError('A part of an address can not be "." or ".."');
  return encodeURIComponent(text).replace(/%(?:24|40|3A|2C|3B|26|3D|2B)/g, decodeURIComponent);
}

const field = (body: unknown, path: string) =>
  path.split('.').reduce<unknown>((value, name) => (value as UntypedRecord | undefined)?.[name], body);

function bind(params: Query = {}, body?: unknown): UntypedRecord {
  const entries = Object.entries(params);
  return Object.fromEntries(
    entries.map(([name, value]) => [
      name,
      typeof value === 'string' && value.startsWith('@') ? field(body, value.slice(1)) : value,
    ]),
  );
}

/** Throws if a deletion lacks one of its ids: its address would be that of the whole list. */
function mustHave(ids: readonly string[], params: Query, all: UntypedRecord): void {
  const lost = [...ids, ...Object.keys(params)].find((name) => (all[name] ?? '') === '');
  if (lost) throw new TypeError(`Nothing is deleted without its ${lost}`);
}

/** The address of a call, and the parameters that are left for its query. */
export function addressOf(declared: Declaration<unknown>, made: Action, params: Query = {}, body?: unknown) {
  const all: UntypedRecord = { ...declared.defaults?.(), ...bind(made.params, body), ...params };
  const { base, path } = made.url ?? declared;
  const placeholders = new Set<string>();
  const filled = path.replace(PLACEHOLDER, (_, slash: string, name: string) => {
    placeholders.add(name);
    return isMissing(all[name]) ? '' : `${slash}${toSegment(all[name])}`;
  });
  if (made.method === 'DELETE')
    mustHave(made.ids ?? [...placeholders].filter((name) => /id$/i.test(name)), params, all);
  const query = Object.fromEntries(Object.entries(all).filter(([name]) => !placeholders.has(name)));
  return { url: `${String(PROPS[base])}${filled.replace(/\/+$/, '')}`, query };
}

function toCall(declared: Declaration<unknown>, made: Action, params?: Query, body?: unknown): Call {
  const { method, headers, timeout, sendsNothing, read, onlyAsks } = made;
  const as = read ? 'text' : undefined;
  const sent = sendsNothing ? '' : body;
  return {
    ...addressOf(declared, made, params, body),
    method,
    body: sent,
    headers: headers?.(),
    timeout,
    as,
    onlyAsks,
  };
}

/**
 * Replaces an answer without content. After a write such an answer means "done". But a caller who needs a field of it
 * (an id, a job) can't know whether the work was done: reading the field throws, as if there had been no answer.
 */
function emptyAnswer(failure = new HttpFailure(-1)): object {
  const answer = new Proxy<UntypedRecord>(
    {},
    {
      get(fields, name) {
        const isAskedByRuntime =
          typeof name === 'symbol' || ['then', 'toJSON'].includes(name) || name.startsWith('__v_');
        if (isAskedByRuntime || name in fields) return Reflect.get(fields, name);
        emptyAnswers.add(failure);
        throw failure;
      },
    },
  );
  emptyAnswers.add(answer);
  return answer;
}
const emptyAnswers = new WeakSet<object>();
/** True for an answer without content, and for the failure that reading a field of it throws. */
export const isEmptyAnswer = (answer: unknown): boolean => emptyAnswers.has(answer as object);

/** The record as the cloud has saved it. If the answer to the save is empty, `read` fetches the record. */
export async function asSaved<Answer>(saving: Promise<Answer>, read: () => Promise<Answer>): Promise<Answer> {
  const answer = await saving;
  return isEmptyAnswer(answer) ? read() : answer;
}

const sendAgain = (call: Call) => (failure: unknown) => {
  if (!isUnanswered(failure)) throw failure;
  return send(call);
};

async function run(name: string, declared: Declaration<unknown>, made: Action, params?: Query, body?: unknown) {
  const { method, list = false, read, isRepeatable = method === 'DELETE' } = made;
  const call = toCall(declared, made, params, body);
  const { url } = call;
  const sending = isRepeatable ? send(call).catch(sendAgain(call)) : send(call);
  const data = await sending.catch((failure) => {
    // 404 counts as done: the answer to an earlier try got lost, or a colleague was faster.
    if (method !== 'DELETE' || !hasStatus(failure, 404)) throw failure;
    return list ? [] : emptyAnswer(failure);
  });
  if (read) return read(data as string);
  if (isMissing(data) || (typeof data === 'string' && !data.trim())) return list ? [] : emptyAnswer();
  if (typeof data === 'object' && Array.isArray(data) !== list) {
    const wrong = new TypeError(
      `${name} expected a ${list ? 'list' : 'record'} from ${method} ${url}, and got the other`,
    );
    log.error(wrong);
    throw wrong;
  }
  return data;
}

/** Turns the declaration of a resource into functions that call the cloud. */
export function resource<const A extends Record<string, { readonly method: Method }>, const Path extends string>(
  declared: Declaration<A, Path>,
): Resource<A, Path> {
  const calls = Object.entries({ ...standard, ...declared.actions }).map(([name, made]) => {
    const isBodied = hasBody(made.method);
    const call = (first?: unknown, second?: Query) =>
      isBodied
        ? run(name, declared, made as Action, second, first)
        : run(name, declared, made as Action, first as Query | undefined);
    const prefetch = (params?: Query) => prefetchCall(toCall(declared, made as Action, params));
    return [name, Object.assign(call, made.method === 'GET' && { prefetch })];
  });
  return Object.fromEntries(calls) as Resource<A, Path>;
}
