import { expect, test, vi } from 'vitest';

test('without the account of the service the session goes along, for a server that adds the account', async () => {
  vi.stubEnv('VITE_simsLogin', '');
  const { transport } = await import('./http');
  const { SimManagementV2API } = await import('./sims');
  const asked: string[] = [];
  transport.auth_token = 'mine';
  transport.send = (request) => {
    asked.push(new URL(request.url).search);
    return Promise.resolve(Response.json({ sims: [] }));
  };
  await SimManagementV2API.search({ sim_id: '5001' });
  expect(asked).toEqual(['?auth_token=mine&json=1&sim_id=5001']);
});
