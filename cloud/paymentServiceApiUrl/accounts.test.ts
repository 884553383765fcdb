/*
 * Takes one dealer through the connecting flow: no account yet, a return address on another host
 * refused, then the page opened, answered and left twice. The status is read after each round, so
 * it shows that cancelling stores nothing and connecting does.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const { call, fetch, as } = testCloud();

test('connecting an account opens a page without the session in its address, and returns from it', async () => {
  const ada = await as('admin@example.com');
  const STATUS = 'paymentServiceApiUrl/api/v1/dealers/741';
  expect((await ada('GET', STATUS)).status).toBe(404);
  const token = ada.user.authentication_token;
  const begin = (back: string) => {
    const query = new URLSearchParams({ auth_token: token, redirect_uri: back });
    return fetch(new Request(`http://cloud.test/cloud/paymentServiceApiUrl/oauth?${query}`));
  };
  expect((await begin('https://elsewhere.example/')).status).toBe(422);

  const back = 'http://cloud.test/site/#/app/dealers/741/store/edit?stripe_success=true';
  // The order matters: a connected account stays, so 404 can only be expected while cancelling
  // comes first.
  for (const [answer, status] of [
    ['cancel', 404],
    ['connect', 200],
  ] as const) {
    // The redirect is relative, so it is resolved against the folder of the oauth route, as a
    // browser does.
    const page = new URL((await begin(back)).headers.get('location')!, 'http://cloud.test/cloud/paymentServiceApiUrl/');
    expect(page.href).not.toContain(token);
    expect((await fetch(new Request(page))).status).toBe(200);
    const end = await fetch(new Request(page, { method: 'POST', body: new URLSearchParams({ answer }) }));
    expect([end.status, end.headers.get('location')]).toEqual([303, back]);
    expect((await ada('GET', STATUS)).status).toBe(status);
    expect(JSON.stringify((await call('GET', 'console/log')).data)).not.toContain(page.searchParams.get('key'));
  }
});
