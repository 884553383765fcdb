/*
 * Checks how turning automatic arming or disarming on or off for one of four areas spreads to the
 * others. All areas start at the opposite value, so each changed letter marks an area that
 * setAutomatic has set.
 */
import { expect, test } from 'vitest';
import type { Panel } from '../panel';
import { type Automatic, setAutomatic } from './auto-arming';

// With "H", areas 1 to 3 are nested. Disarming area 2 also sets area 3, further in, but not 1 or
// 4: NYYN.
test.each<[mode: string, field: Automatic, area: number, isOn: boolean, after: string]>([
  ['H', 'auto_disrm', 1, true, 'YYYN'],
  ['H', 'auto_disrm', 2, true, 'NYYN'],
  ['H', 'auto_disrm', 3, true, 'NNYN'],
  ['H', 'auto_disrm', 1, false, 'NYYY'],
  ['H', 'auto_disrm', 2, false, 'NNYY'],
  ['H', 'auto_disrm', 3, false, 'NNNY'],
  ['H', 'auto_arm', 1, true, 'YNNN'],
  ['H', 'auto_arm', 3, true, 'YYYN'],
  ['H', 'auto_arm', 1, false, 'NNNY'],
  ['H', 'auto_arm', 2, false, 'YNNY'],
  ['H', 'auto_arm', 4, true, 'NNNY'],
  ['A', 'auto_disrm', 1, true, 'YYNN'],
  ['A', 'auto_disrm', 3, false, 'YYNY'],
  ['N', 'auto_disrm', 1, true, 'YNNN'],
])('armed by "%s", %s of area %i turned to %s leaves %s', (arm_mode, field, area, isOn, after) => {
  const areas = [1, 2, 3, 4].map((number) => ({ number: `00${number}`, [field]: isOn ? 'N' : 'Y' }));
  const panel = { system_options: { arm_mode }, area_informations: areas, touch() {} } as unknown as Panel;
  setAutomatic(panel, areas[area - 1], field, isOn);
  expect(areas.map((one) => one[field]).join('')).toBe(after);
});
