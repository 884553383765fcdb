/*
 * Checks that the connection state belongs to the panel last asked about, through failures, late
 * answers and signing out. The tests share one sign-in and one service.
 */
import { testCloud } from '../../../cloud/core/testing';
import { wire } from '@/common/api/http';
import { clearServices } from '@/common/lib/service';
import { beforeAll, expect, test } from 'vitest';
import { ClientEventsService } from './client-events';

const { fetch, as, turn } = testCloud();
wire.send = fetch;
beforeAll(async () => {
  wire.auth_token = (await as('tech@example.com')).user.authentication_token;
});

const { getEvents, hasBeenEstablished } = ClientEventsService.initialConnection;
const [CONNECTED, NEW] = [5013, 5014];

test('a panel never passes for connected because another one was', async () => {
  await getEvents(CONNECTED);
  expect(hasBeenEstablished()).toBe(true);

  // With the answer failing, nothing is recorded for the new panel, and the earlier panel's true
  // must not show through.
  await turn('calls', { path: `panels/${NEW}/initial_connection`, status: 503 });
  await expect(getEvents(NEW)).rejects.toMatchObject({ status: 503 });
  expect(hasBeenEstablished()).toBe(false);

  // Delays the connected panel's answer so that it can arrive last. The new panel was asked about
  // last and still decides.
  await turn('calls', { path: `panels/${CONNECTED}/initial_connection`, wait: 0.05 });
  await Promise.all([getEvents(CONNECTED), getEvents(NEW)]);
  expect(hasBeenEstablished()).toBe(false);
});

test.each<[string, () => unknown]>([
  ['one that is not saved yet', () => getEvents(null)],
  ['nobody signed in', clearServices],
])('%s has no connection', async (_, happens) => {
  // Asked with a string: object keys are strings, so '5013' and 5013 share one entry.
  await getEvents(String(CONNECTED));
  expect(hasBeenEstablished()).toBe(true);
  await happens();
  expect(hasBeenEstablished()).toBe(false);
});
