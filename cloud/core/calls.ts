import { withoutSecrets } from '@/common/lib/log';

/** One call as the console shows it: no token, no password, no key, no body. */
interface LoggedCall {
  readonly at: string;
  readonly method: string;
  readonly path: string;
  readonly query: string;
  readonly who: string | null;
  readonly status: number;
  readonly ms: number;
}

const MOST = 500;

export class Calls {
  readonly #calls: LoggedCall[] = [];

  add(call: LoggedCall): void {
    this.#calls.push(call);
    if (this.#calls.length > MOST) this.#calls.shift();
  }
  /** The newest first. */
  list(): LoggedCall[] {
    return this.#calls.toReversed();
  }
}

export const calls = () => new Calls();

const SECRET = /token|playbackid|password|username|login|key|secret|pin$/i;

/** A query without what nobody else may read. */
export const safeQuery = (query: Record<string, string>): string =>
  Object.entries(query)
    .map(([name, value]) => `${name}=${SECRET.test(name) ? '…' : withoutSecrets(value)}`)
    .join('&');
