/*
 * Checks that the Ids from the list of kinds lead to the messages of each kind.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

test('each kind of trouble has its own messages', async () => {
  const tess = await testCloud().as('tech@example.com');
  const { data: kinds } = await tess('GET', 'dealerApiUrl/api/v1/troubleshootingmsgTypes');
  const titles = async ({ Id }: { Id: number }) => {
    const { data } = await tess('GET', `dealerApiUrl/api/v1/troubleshootingmsgs/type/${Id}`);
    return data.map(({ Title }: { Title: string }) => Title);
  };
  expect(await titles(kinds[0])).toHaveLength(3);
  expect(await titles(kinds[1])).toContain('LOW BATTERY < 2.5 V');
  // No kind has the Id 7, and that gives a 404 rather than an empty list.
  expect((await tess('GET', 'dealerApiUrl/api/v1/troubleshootingmsgs/type/7')).status).toBe(404);
});
