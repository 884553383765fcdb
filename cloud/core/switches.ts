import { isMissing } from '@/common/lib/model';
import { refuse } from './errors';
import type { World } from './world';

interface Kinds {
  text: string;
  number: number;
  'yes or no': boolean;
  /** A record or a list. */
  json: unknown;
}
/** The type of a field: a kind of value, or a list of words to choose from. */
export type Kind = keyof Kinds | readonly string[];
type ValueOf<K> = K extends keyof Kinds ? Kinds[K] : K extends readonly (infer Word)[] ? Word : never;
type Values<F> = { [Name in keyof F]?: ValueOf<F[Name]> };

export interface Switch {
  (world: World, fields: Record<string, unknown>): void;
  /** A short description for the console. */
  about?: string;
  fields?: Record<string, Kind>;
}

function read(name: string, kind: Kind, value: unknown): unknown {
  const wrong = () =>
    refuse(422, { [name]: [typeof kind === 'string' ? `is no ${kind}` : `is none of ${kind.join(', ')}`] });
  if (isMissing(value) || kind === 'json') return value;
  if (kind === 'text') return typeof value === 'string' ? value : JSON.stringify(value);
  if (kind === 'yes or no') return value === true || value === 'true';
  if (kind === 'number') {
    if (value === '' || Number.isNaN(Number(value))) throw wrong();
    return Number(value);
  }
  if (!kind.some((word) => word === value)) throw wrong();
  return value;
}

/** A switch and its fields. The console draws a form for the fields and checks what is sent. */
export function makeSwitch<const F extends Record<string, Kind>>(
  about: string,
  fields: F,
  turn: (world: World, values: Values<F>) => void,
): Switch {
  const checked: Switch = (world, sent) =>
    turn(
      world,
      Object.fromEntries(
        Object.entries(fields).map(([name, kind]) => [name, read(name, kind, sent[name])]),
      ) as Values<F>,
    );
  return Object.assign(checked, { about, fields });
}

/** All switches of the console. Any file of the stand-in can add one: `switches.zone = makeSwitch(...)`. */
export const switches: Record<string, Switch> = {
  clock: makeSwitch('Sets the time of the cloud.', { now: 'text' }, (world, { now = '' }) => {
    const time = new Date(/^\d+$/.test(now) ? Number(now) : now).getTime();
    if (Number.isNaN(time)) throw refuse(422, { now: ['is no time'] });
    world.clock.set(time);
  }),
  speed: makeSwitch(
    'Everything that takes time takes that many times less; 0: no time at all.',
    { factor: 'number' },
    (world, { factor = 1 }) => {
      world.clock.factor = factor;
    },
  ),
  visitor: makeSwitch('The address that callers come from.', { ip: 'text' }, (world, { ip = '' }) => {
    world.visitor = ip;
  }),
  calls: makeSwitch(
    'The next calls to a path wait, get that answer, or none at all (status 0). Done: their work is done before.',
    {
      path: 'text',
      method: 'text',
      times: 'number',
      wait: 'number',
      status: 'number',
      body: 'json',
      done: 'yes or no',
    },
    (world, { path, times = 1, ...fault }) => {
      if (!path) throw refuse(422, { path: ['is missing'] });
      world.of(faults).push({ ...fault, path, times });
    },
  ),
};

/** A text is sent unchanged, like a web page or an empty answer. */
export function answerOf({ status, body = {} }: Fault): Response {
  if (typeof body !== 'string') return Response.json(body, { status });
  return new Response(body, { status, headers: { 'content-type': body ? 'text/html' : 'text/plain' } });
}

/** A fault for the next calls to a path: a delay, a certain answer, or none. */
interface Fault {
  readonly path: string;
  readonly method?: string;
  times: number;
  /** Seconds. */
  readonly wait?: number;
  /** 0: the call gets no answer. */
  readonly status?: number;
  readonly body?: unknown;
  /** The call does its work before the fault. */
  readonly done?: boolean;
}

export const faults = (): Fault[] => [];

/** The fault for this call, if there is one. Each call uses up one of its repetitions. "/arm$" is the end of a path. */
export function meetFault(world: World, method: string, path: string): Fault | undefined {
  const list = world.of(faults);
  const fault = list.find((one) => `${path}$`.includes(one.path) && (one.method || method) === method);
  if (fault && --fault.times <= 0) list.splice(list.indexOf(fault), 1);
  return fault;
}
