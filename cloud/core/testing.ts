import { createCloud } from '../cloud';

export interface Answer {
  readonly status: number;
  // oxlint-disable-next-line typescript/no-explicit-any -- tests say what they expect by looking at it
  readonly data: any;
}

/**
 * A cloud for a test, and people who call it:
 *
 *     const { as, turn } = testCloud();
 *     const tess = await as('tech@example.com');
 *     expect(await tess('GET', 'apiUrl/v2/customers/2501')).toMatchObject({ status: 404 });
 */
export function testCloud() {
  const { fetch } = createCloud();

  async function call(method: string, path: string, body?: unknown, token?: string): Promise<Answer> {
    const url = new URL(`http://cloud.test/cloud/${path}`);
    if (token) url.searchParams.set('auth_token', token);
    const isForm = body instanceof FormData;
    const sent = body === undefined || isForm ? body : JSON.stringify(body);
    const answer = await fetch(new Request(url, { method, body: sent, headers: { Accept: 'application/json' } }));
    const text = await answer.text();
    const isJson = answer.headers.get('content-type')?.includes('json');
    return { status: answer.status, data: isJson ? JSON.parse(text) : text };
  }

  /** Signs somebody in. Returns a function that makes calls with the person's first login. */
  async function as(email: string, password = 'demo-pass-1') {
    const { status, data } = await call('POST', 'apiUrl/v2/authenticate', { user: { email, password } });
    if (status !== 200) throw new Error(`${email} can not sign in: ${data.error}`);
    const { user } = data[0];
    const own = (method: string, path: string, body?: unknown) => call(method, path, body, user.authentication_token);
    return Object.assign(own, { user });
  }

  /** Turns a switch of the console. */
  async function turn(name: string, fields: object = {}): Promise<void> {
    const { status, data } = await call('POST', `console/${name}`, fields);
    if (status !== 204) throw new Error(`The switch ${name} refused: ${JSON.stringify(data)}`);
  }

  return { fetch, call, as, turn };
}
