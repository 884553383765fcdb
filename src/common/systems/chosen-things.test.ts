/*
 * Checks, for doors and zones, that a choice made for the customer's app is not silently carried
 * over to another thing that has taken the same number. The first save is refused with a message,
 * the second goes through.
 */
import { programmingCloud } from '@/common/programming/testing';
import { expect, test } from 'vitest';
import { openSystem } from './testing';

test.each([
  ['door', 'device_informations', 'device_information', '02', { tipe: '1' }, 'Device 02 MAIN DOOR is now SERVER ROOM'],
  ['zone', 'sensor_activity_zones', 'zone_information', '002', { tipe: 'NT' }, 'Zone 002 ZONE 2 is now SERVER ROOM'],
] as const)(
  'a %s that was chosen for the app is not exchanged unasked for the next one with its number',
  async (...[, list, key, number, fields, told]) => {
    const { me } = await programmingCloud();
    const system = await openSystem(5001, 2001);
    const item = () => system.panel![list].find((one) => one.number === number)!;
    // Flips the choice, so there is an unsaved edit whatever the state was.
    item().tracked = !item().tracked;
    const path = `apiUrl/v2/panels/5001/${key}s`;
    await me('DELETE', `${path}/${number}`);
    await me('POST', path, { [key]: { number, name: 'SERVER ROOM', ...fields } });
    // Kept before saving, because the refused save brings in the new name but must leave the
    // choice alone.
    const chosen = item().tracked;
    await expect(system.save()).rejects.toThrow(`${told}. Check what the customer's app offers`);
    expect(item()).toMatchObject({ name: 'SERVER ROOM', tracked: chosen });
    await system.save();
    expect((await openSystem(5001, 2001)).panel![list].find((one) => one.number === number)!.tracked).toBe(chosen);
  },
);
