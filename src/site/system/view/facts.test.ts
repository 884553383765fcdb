/*
 * Checks which facts of a system are listed and with what values. Each test gives only the fields
 * that matter to it; `shown` lays them over a blank panel and a set of default services, runs
 * `factsOf` and merges the sheets into one object. One table asks `PanelCapabilitiesService`
 * directly instead.
 */
import { noServices } from '../../../../cloud/world/systems/services';
import { blankPanel } from '../../../../cloud/world/systems/systems';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import { controlSystemModel } from '@/common/systems/control-system-model';
import { expect, test } from 'vitest';
import { factsOf } from './facts';

/**
 * A row that `factsOf` hides leaves no key here, so `toEqual` also proves that the other rows are
 * absent, and a hidden row reads as undefined.
 */
function shown(panel: object, services: object = {}, more: object = {}) {
  const system = new controlSystemModel({ id: 1, panels: [{ ...blankPanel(), id: 1, ...panel }], ...more });
  system.services_manager = { ...noServices(), ...services };
  const rows = factsOf(system).flatMap((sheet) => sheet.rows);
  return Object.fromEntries(rows.map(([name, value]) => [name, value]));
}

test('a system with cameras only shows no facts about a panel', () => {
  const services = { premium_video_enabled: true, video_service_level: 'standard_plus_four' };
  expect(shown({ hardware_model: 'Video Only' }, services, { name: 'Gate House' })).toEqual({
    Name: 'Gate House',
    'System Type': 'Video Only',
    Video: true,
    'Number of Cameras': '12',
    'Video Doorbell': false,
    'Hikvision NVR': false,
    OpenEye: false,
    'Eagle Eye': false,
  });
});

test('only doors and zones in use are listed, and a person without a full name by e-mail address', () => {
  // Door 17 comes last because sorting uses `number`, although `hy_number` 501 is what is listed.
  // Door 3 is not tracked and door 4 has another `tipe`, so both drop out.
  const door = { tipe: '1', tracked: true, name: 'FRONT' };
  const panel = {
    device_informations: [
      { ...door, number: '17', hy_number: '501' },
      { ...door, number: '2' },
      { ...door, number: '3', tracked: false },
      { ...door, number: '4', tipe: '3' },
    ],
    sensor_activity_zones: [
      { id: 7, number: '2', name: 'HALL' },
      { id: null, number: '1', name: 'DOOR' },
    ],
  };
  const seller = { sales_person_first_name: 'Sal', sales_person_email_address: 'sales@example.com' };
  const { Doors, 'Sensor Activity Zones': zones, ...rest } = shown(panel, { door_edit_enabled: true }, seller);
  expect(Doors).toMatchObject([{ number: '2' }, { number: '501' }]);
  expect(zones).toMatchObject([{ name: 'HALL' }]);
  expect(rest['Sales Person']).toBe('sales@example.com');
});

// The second and third cases differ only in the date, the last two only in the version, so both
// count. 600 is refused although 172 passes with an earlier date, so there is no single lowest
// version.
test.each([
  ['171', '05-25-18', false],
  ['172', '05-25-18', true],
  ['172', '12-24-17', false],
  ['600', '01-10-19', false],
  ['672', '01-10-19', true],
])('a ZN20 with firmware %s of %s can update its modem: %s', (software_version, software_date, can) => {
  const panel = { hardware_model: 'ZN20', software_version, software_date };
  expect(PanelCapabilitiesService.supportsModemUpdate(panel)).toBe(can);
});

test('the firmware is shown only after the panel has reported it', () => {
  const planned = { software_version: '214', software_version_modifier: 'A' };
  expect(shown(planned)['Software Version']).toBe('');
  const reported = { ...planned, software_date: '08-22-22', arming_system: 'AREA' };
  expect(shown(reported)['Software Version']).toBe('214A (08-22-22)');
});

// In the last case there is no SIM record, so the address is compared with `sim_identifier`
// instead.
test.each([
  [{ iccid: '8914800003' }, '8914800003', null],
  [{ iccid: '8914800003' }, '5035550178', '5035550178'],
  [null, '8914800003', null],
])('the number of a SIM is no phone number: %o, %s', (sim, comm_address, phone) => {
  // The cellular `comm_type` is needed: without it the row would be hidden and the result
  // undefined, not null.
  const panel = { comm_type: 'cell', sim_identifier: '8914800003', sim, comm_address };
  expect(shown(panel)['Phone Number']).toBe(phone);
});
