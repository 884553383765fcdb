/*
 * Replaces `fetch` to check which node number is read from an answer's `x-node` header.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { findHostNode, HOST_NODE_ID } from './host-node';

afterEach(() => vi.unstubAllGlobals());

// "site-07" is cut to "07" and parsed as 7; no header or no network gives 0.
test.each<[string, () => Promise<Response>]>([
  ['7', async () => new Response('', { headers: { 'x-node': 'site-07' } })],
  ['12', async () => new Response('', { headers: { 'x-node': 'site-12' } })],
  ['0', async () => new Response('')],
  ['0', () => Promise.reject(new TypeError('No network'))],
])('the footer names node %s', async (node, answer) => {
  vi.stubGlobal('fetch', answer);
  await findHostNode();
  expect(HOST_NODE_ID.value).toBe(node);
});
