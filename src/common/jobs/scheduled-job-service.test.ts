/*
 * Runs the door switch against a simulated cloud and reads the panel again after the orders, so it
 * checks the stored result and not just the request.
 */
import { programmingCloud } from '@/common/programming/testing';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { expect, test } from 'vitest';
import { ScheduledJobService } from './scheduled-job-service';

test('a door tells at once when it is opened, on either bus, until it is switched off', async () => {
  const cloud = await programmingCloud();
  await cloud.loadPanel(5001, ['device_informations']);
  const doors = ControlSystemsService.currentControlSystem.panel!.device_informations;
  const [near, far] = ['MAIN DOOR', 'WAREHOUSE DOOR'].map((name) => doors.find((door) => door.name === name)!);
  // Loads the panel anew on each call and finds the doors by number, since `near` and `far` come
  // from the first load.
  const statuses = async () => {
    const { device_informations } = await cloud.loadPanel(5001, ['device_informations']);
    return [near, far].map(({ number }) => device_informations!.find((door) => door.number === number)?.door_rts);
  };

  for (const door of [near, far]) await ScheduledJobService.enableDeviceRealtimeStatus(5001, door);
  expect(await statuses()).toEqual(['Y', 'Y']);
  await ScheduledJobService.disableDeviceRealtimeStatus(5001, near);
  // Switching one door off must leave the other as it was.
  expect(await statuses()).toEqual(['N', 'Y']);
});
