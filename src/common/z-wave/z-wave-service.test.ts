/*
 * Checks the Z-Wave service from its public methods down to the calls that it sends. The first two
 * tests run against `programmingCloud`, while the last puts its own function into `transport.send`
 * to control the pages.
 */
import { transport } from '@/common/api/http';
import { programmingCloud } from '@/common/programming/testing';
import { expect, test } from 'vitest';
import { ZWaveService } from './z-wave-service';

const names = async () => (await ZWaveService.getDevices(5013)).map(({ zwave_setup }) => zwave_setup.name).join();
const STILL_THERE = { job: { details: { message: 'The device still answers' } } };

test('devices come, change their name and go as the panel has done it', async () => {
  await programmingCloud();
  const told: (string | undefined)[] = [];
  await ZWaveService.addDevice(5013, 'DESK LAMP', ({ status }) => told.push(status));
  // The service sets `status` before it calls the listener, so both must end with the same word.
  expect([told.at(-1), ZWaveService.status]).toEqual(['success', 'success']);
  await ZWaveService.renameDevice(5013, 2, 'STAIR LIGHT');
  expect(await names()).toBe('FRONT LOCK,STAIR LIGHT,PORCH LIGHT,THERMOSTAT,OLD LAMP,DESK LAMP');

  await expect(ZWaveService.forceRemoveDevice(5013, 1)).rejects.toMatchObject(STILL_THERE);
  await ZWaveService.forceRemoveDevice(5013, 5);
  // Device 5 is gone by now, and `ignoreNotFound` lets the repeated removal resolve.
  await ZWaveService.forceRemoveDevice(5013, 5); // as after a lost answer
  await ZWaveService.removeDevice(5013);
  expect(await names()).toBe('FRONT LOCK,STAIR LIGHT,PORCH LIGHT,THERMOSTAT');
});

test('without a name or a device nothing is sent', async () => {
  const { writes } = await programmingCloud();
  // The service rejects a blank name without a reason, hence undefined.
  await expect(ZWaveService.addDevice(5013, ' ')).rejects.toBeUndefined();
  await expect(ZWaveService.renameDevice(5013, 2, '')).rejects.toBeUndefined();
  await expect(ZWaveService.forceRemoveDevice(5013, '')).rejects.toThrow('Nothing is deleted');
  expect(writes()).toEqual([]);
});

test('a list is read page by page, and whole or not at all', async () => {
  const pages = ['A', 'B', 'C'].map((name) => [{ zwave_setup: { name } }]);
  let failing = 0;
  transport.send = ({ url }) => {
    const page = Number(new URL(url).searchParams.get('page'));
    // Pages 1 to 3 have one device each; page 4 is empty, which ends the loop in `getDevices`.
    return Promise.resolve(
      page === failing ? Response.json({}, { status: 500 }) : Response.json(pages[page - 1] ?? []),
    );
  };
  expect(await names()).toBe('A,B,C');
  // Page 1 is read before page 2 fails, but its device must not be returned as if the list were
  // complete.
  failing = 2;
  await expect(names()).rejects.toMatchObject({ status: 500 });
});
