/*
 * Runs the connection test against a simulated cloud and checks the state, the reason and the link
 * results it ends with. Each test opens a system, calls `run` with its panel and reads the
 * reactive result; some then call `close` and look at the pushes the cloud received. The link
 * checks and the push are not awaited by `run` and `close`, so their results are polled for. Two
 * tests put their own `ensureConnectionReady` in place, which is shared by the whole module.
 */
import { programmingCloud } from '@/common/programming/testing';
import { providePanelServices } from '@/common/programming/panel-services';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { afterEach, expect, test } from 'vitest';
import { effectScope } from 'vue';
import { useConnectionTest } from './connection-test';
import { openSystem } from './testing';

// Without this, a replaced `ensureConnectionReady` would stay in force for the tests that follow.
afterEach(() => providePanelServices({ ensureConnectionReady: InitialConnectionService.ensureConnectionReady }));

async function open(id: number, customerId: number, otherwise?: string) {
  const cloud = await programmingCloud();
  const system = await openSystem(id, customerId);
  const connection = effectScope().run(() => useConnectionTest(() => system.readAgain(), otherwise))!;
  const pushes = () => cloud.calls.filter((call) => call.endsWith('app_features/push'));
  return { cloud, system, panel: () => system.panel!, connection, pushes };
}

test('a panel that answers has its last command told, and what is typed into its record stays', async () => {
  const { system, panel, connection, pushes } = await open(5013, 2002);
  system.name = 'typed';
  await connection.run(panel());
  // `isModemCheckedIn` stays undefined because the modem is only asked about when `comm_type`
  // contains "cell".
  expect(connection).toMatchObject({ state: 'connected', isSnapwired: true, isModemCheckedIn: undefined });
  expect([system.name, panel().last_command]).toEqual(['typed', 'system options refresh']);
  connection.close(panel());
  await expect.poll(pushes).toHaveLength(1);
});

const BUSY = { job: { status: 'error', details: { message: 'Panel is busy' } } };
const NO_NUMBER = { errors: { 'panels.comm_address': ['is invalid'] } };
// A message from the job or the phone number error wins over `otherwise`. The 503 has neither, so
// 'Error' is shown if given, else the failure's own message.
test.each<[string, { status?: number; body?: object }, string | undefined, string]>([
  ['a panel that does not answer', {}, '', 'Connection timed out'],
  ['a job that is refused', { status: 422, body: BUSY }, '', 'Panel is busy'],
  ['a missing phone number', { status: 422, body: NO_NUMBER }, 'Error', 'Phone number is missing'],
  ['an outage', { status: 503 }, undefined, 'The cloud answered 503 Service Unavailable'],
  ['an outage, with a general text', { status: 503 }, 'Error', 'Error'],
])('the reason of a failed test: %s', async (_, fault, otherwise, reason) => {
  const { cloud, panel, connection } = await open(5020, 2006, otherwise);
  if (fault.status) await cloud.turn('calls', { path: 'refresh', ...fault });
  await connection.run(panel());
  expect(connection.state).toBe('failed');
  expect(connection.reason).toMatch(reason);
});

test('who wants no first connection is not asked again', async () => {
  const { panel, connection, pushes } = await open(5014, 2002);
  let questions = 0;
  providePanelServices({
    // Only calls without `bypass` count as questions to the user.
    ensureConnectionReady(_, { bypass } = {}) {
      if (bypass) return Promise.resolve();
      questions++;
      return Promise.reject('USER_CANCELLED');
    },
  });
  await connection.run(panel());
  connection.close(panel());
  expect([connection.state, questions, pushes()]).toEqual(['declined', 1, []]);
});

test('the modem of a panel that connects for the first time is asked for after that', async () => {
  const cloud = await programmingCloud();
  // Must come before the system is opened, so `open` can't be used here: it does both in one go.
  await cloud.turn('panel', { id: 5014, state: 'pre-programmed' });
  const system = await openSystem(5014, 2002);
  const connection = effectScope().run(() => useConnectionTest(() => system.readAgain()))!;
  let connecting: Promise<unknown> | undefined;
  providePanelServices({
    // `??=` lets repeated calls share one first connection instead of starting another.
    ensureConnectionReady: async (_, { bypass } = {}) =>
      bypass || (connecting ??= InitialConnectionService.connectBehind(5014)),
  });
  await connection.run(system.panel!);
  await expect.poll(() => connection.isModemCheckedIn).toBeDefined();
  expect(connection).toMatchObject({ state: 'connected', isModemCheckedIn: true });
});
