import { withoutSecrets } from '@/common/lib/log';

/** A call as the console lists it: without tokens, passwords, keys and body. */
interface LoggedCall {
  readonly at: string;
  readonly method: string;
  readonly path: string;
  readonly query: string;
  readonly who: string | null;
  readonly status: number;
  readonly ms: number;
}

const MOST_CALLS = 500;

export class Calls {
  readonly #calls: LoggedCall[] = [];

  add(call: LoggedCall): void {
    this.#calls.push(call);
    if (this.#calls.length > MOST_CALLS) this.#calls.shift();
  }
  /** The newest first. */
  list(): LoggedCall[] {
    return this.#calls.toReversed();
  }
}

export const calls = () => new Calls();

const SECRET = /token|playbackid|password|username|login|key|secret|pin$/i;

/** The query without secrets. */
export const safeQuery = (query: Record<string, string>): string =>
  Object.entries(query)
    .map(([name, value]) => `${name}=${SECRET.test(name) ? '…' : withoutSecrets(value)}`)
    .join('&');
