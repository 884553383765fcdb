import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { type Call, hasBody, hasStatus, HttpFailure, type Query, send, sendAhead } from './http';

type Base = keyof typeof PROPS;
type Method = NonNullable<Call['method']>;

interface Options {
  /** The answer is a list, not a record. */
  readonly list?: boolean;
  readonly headers?: () => Record<string, string>;
  readonly timeout?: number;
  /** Another address than the resource's own. */
  readonly url?: { readonly base: Base; readonly path: string };
  /** The body only feeds the parameters: an empty text is sent. */
  readonly sendsNothing?: boolean;
  /** Makes the answer of the answer's text. */
  readonly read?: (text: string) => unknown;
}

/**
 * One action of a resource. A parameter is a fixed value, or `@field`: that field of the body sent.
 * `Answer` and `Body` live in types only.
 */
export interface Action<Answer = unknown, Body = unknown, M extends Method = Method> extends Options {
  readonly method: M;
  readonly params?: Query;
  readonly types?: (body: Body) => Answer;
}

interface Declaration<A> {
  readonly base: Base;
  /** `:name` takes the parameter of that name; without a value it goes, with the slash in front of it. */
  readonly path: string;
  readonly defaults?: () => Query;
  readonly actions?: A;
}

/** A record as it comes when nothing says more about it. */
export type Open = Record<string, unknown>;
/** A record as the main service answers it: below its own name. */
export type Wrapped<Name extends string, Row> = Record<Name, Row>;

const action =
  <M extends Method>(method: M) =>
  <Answer = Open, Body = Open>(params?: Query, options?: Options): Action<Answer, Body, M> => ({
    method,
    params,
    ...options,
  });

export const get = action('GET');
export const post = action('POST');
export const put = action('PUT');
export const patch = action('PATCH');
export const del = action('DELETE');

type Bodied = 'POST' | 'PUT' | 'PATCH';
interface Asking<Answer> {
  (params?: Query): Promise<Answer>;
  /** Sends it before its answer is asked for: see `sendAhead`. */
  readonly ahead: (params?: Query) => void;
}
type CallOf<A> =
  A extends Action<infer Answer, infer Body, infer M>
    ? M extends Bodied
      ? (body?: Body, params?: Query) => Promise<Answer>
      : M extends 'GET'
        ? Asking<Answer>
        : (params?: Query) => Promise<Answer>
    : never;

const standard = {
  get: get(),
  save: post(),
  query: get<Open[]>(undefined, { list: true }),
  remove: del(),
  delete: del(),
};
type Standard = typeof standard;

type Resource<A> = { readonly [K in keyof A]: CallOf<A[K]> } & {
  readonly [K in Exclude<keyof Standard, keyof A>]: CallOf<Standard[K]>;
};

const PLACEHOLDER = /(\/?):([A-Za-z_]\w*)/g;
const isMissing = (value: unknown) => value === undefined || value === null;

/** A value is one segment, whatever it holds; one that would climb the path is refused. */
function toSegment(value: unknown): string {
  const text = String(value);
  if (text === '.' || text === '..') throw new TypeError('A part of an address can not be "." or ".."');
  return encodeURIComponent(text).replace(/%(?:24|40|3A|2C|3B|26|3D|2B)/g, decodeURIComponent);
}

const field = (body: unknown, path: string) =>
  path.split('.').reduce<unknown>((value, name) => (value as Open | undefined)?.[name], body);

function bind(params: Query = {}, body?: unknown): Open {
  const entries = Object.entries(params);
  return Object.fromEntries(
    entries.map(([name, value]) => [
      name,
      typeof value === 'string' && value.startsWith('@') ? field(body, value.slice(1)) : value,
    ]),
  );
}

/** The address of a call, and what is left over for its query. */
export function addressOf(declared: Declaration<unknown>, made: Action, params: Query = {}, body?: unknown) {
  const all: Open = { ...declared.defaults?.(), ...bind(made.params, body), ...params };
  const { base, path } = made.url ?? declared;
  const placeholders = new Set<string>();
  const filled = path.replace(PLACEHOLDER, (_, slash: string, name: string) => {
    placeholders.add(name);
    // Without its id the address of one thing is that of all of them.
    if (made.method === 'DELETE' && name in params && (params[name] ?? '') === '')
      throw new TypeError(`Nothing is deleted without its ${name}`);
    return isMissing(all[name]) ? '' : `${slash}${toSegment(all[name])}`;
  });
  const query = Object.fromEntries(Object.entries(all).filter(([name]) => !placeholders.has(name)));
  return { url: `${String(PROPS[base])}${filled.replace(/\/+$/, '')}`, query };
}

function toCall(declared: Declaration<unknown>, made: Action, params?: Query, body?: unknown): Call {
  const { method, headers, timeout, sendsNothing, read } = made;
  const as = read ? 'text' : undefined;
  const sent = sendsNothing ? '' : body;
  return { ...addressOf(declared, made, params, body), method, body: sent, headers: headers?.(), timeout, as };
}

/**
 * Stands for an answer without content. To a write that means "done", as long as nobody needs more than that. Whoever
 * reads a field of it (an id, a job) can't know whether the work was done, and gets the failure of a call without answer.
 */
function emptyAnswer(failure = new HttpFailure(-1)): object {
  const answer = new Proxy<Open>(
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
/** Also true for the failure of whoever has read a field of it. */
export const isEmptyAnswer = (answer: unknown): boolean => emptyAnswers.has(answer as object);

/** The record as a save has left it. An empty answer says that it is done, and not how: then `read` tells. */
export async function asSaved<Answer>(saving: Promise<Answer>, read: () => Promise<Answer>): Promise<Answer> {
  const answer = await saving;
  return isEmptyAnswer(answer) ? read() : answer;
}

async function run(name: string, declared: Declaration<unknown>, made: Action, params?: Query, body?: unknown) {
  const { method, list = false, read } = made;
  const call = toCall(declared, made, params, body);
  const { url } = call;
  const data = await send(call).catch((failure) => {
    // What is gone is deleted: an answer got lost, or a colleague was faster.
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

/** A resource of the cloud: its declaration, made callable. */
export function resource<const A extends Record<string, { readonly method: Method }>>(
  declared: Declaration<A>,
): Resource<A> {
  const calls = Object.entries({ ...standard, ...declared.actions }).map(([name, made]) => {
    const isBodied = hasBody(made.method);
    const call = (first?: unknown, second?: Query) =>
      isBodied
        ? run(name, declared, made as Action, second, first)
        : run(name, declared, made as Action, first as Query | undefined);
    const ahead = (params?: Query) => sendAhead(toCall(declared, made as Action, params));
    return [name, Object.assign(call, made.method === 'GET' && { ahead })];
  });
  return Object.fromEntries(calls) as Resource<A>;
}
