/*
 * Runs the connection record against a test cloud, with requests going to its `fetch` and a
 * technician signed in first. The single test relies on its order, since the answers are kept
 * between calls.
 */
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { clearServices } from '@/common/lib/service';
import { beforeAll, expect, test } from 'vitest';
import { ClientEventsService } from './client-events';

const { fetch, as, turn } = testCloud();
transport.send = fetch;
beforeAll(async () => {
  transport.auth_token = (await as('tech@example.com')).user.authentication_token;
});

const { getEvents, hasBeenEstablished } = ClientEventsService.initialConnection;
const [CONNECTED, NEW] = [5013, 5014];

test('a panel never passes for connected because another one was, or because nobody could say', async () => {
  await turn('calls', { path: `panels/${NEW}/initial_connection`, status: 503 });
  await expect(getEvents(NEW)).rejects.toMatchObject({ status: 503 });
  // The id is read as a string and looked up as a number below: both are the same object key. Null
  // returns without a request.
  await Promise.all([getEvents(String(CONNECTED)), getEvents(NEW), getEvents(null)]);
  expect([CONNECTED, NEW, null].map((panel) => hasBeenEstablished(panel))).toEqual([true, false, false]);
  // What was known about a panel must not outlast the clearing of the services.
  clearServices();
  expect(hasBeenEstablished(CONNECTED)).toBe(false);
});
