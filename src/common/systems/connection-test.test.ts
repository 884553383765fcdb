import { programmingCloud } from '@/common/programming/testing';
import { providePanelServices } from '@/common/programming/panel-services';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { afterEach, expect, test } from 'vitest';
import { effectScope } from 'vue';
import { useConnectionTest } from './connection-test';
import { openSystem } from './testing';

afterEach(() => providePanelServices({ ensureConnectionReady: InitialConnectionService.ensureConnectionReady }));

async function open(id: number, customerId: number) {
  const cloud = await programmingCloud();
  const system = await openSystem(id, customerId);
  const test = effectScope().run(() => useConnectionTest(() => system.readAgain()))!;
  const pushes = () => cloud.calls.filter((call) => call.endsWith('app_features/push'));
  return { cloud, system, panel: () => system.panel!, test, pushes };
}

test('a panel that answers has its last command told, and what is typed into its record stays', async () => {
  const { system, panel, test, pushes } = await open(5013, 2002);
  system.name = 'typed';
  await test.run(panel());
  expect(test).toMatchObject({ state: 'connected', isSnapwired: true, isModemCheckedIn: undefined });
  expect([system.name, panel().last_command]).toEqual(['typed', 'system options refresh']);
  test.close(panel());
  await expect.poll(pushes).toHaveLength(1);
});

test('a panel that does not answer says why in its own words', async () => {
  const { panel, test } = await open(5020, 2006);
  await test.run(panel());
  expect(test).toMatchObject({ state: 'failed', reason: 'Connection timed out' });
});

test('who wants no first connection is not asked again', async () => {
  const { panel, test, pushes } = await open(5014, 2002);
  let questions = 0;
  providePanelServices({
    ensureConnectionReady(_, { bypass } = {}) {
      if (bypass) return Promise.resolve();
      questions++;
      return Promise.reject('USER_CANCELLED');
    },
  });
  await test.run(panel());
  test.close(panel());
  expect([test.state, questions, pushes()]).toEqual(['declined', 1, []]);
});
