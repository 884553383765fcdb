import type { VendorDevice } from '@/common/api/video';
import type { World } from '../../core/world';
import { vendorDevices } from './video';

export type Manufacturer = 'hikvision' | 'openeye' | 'eagle_eye';

type Known = Omit<VendorDevice, 'id' | 'control_system_id' | 'name' | 'serial_number'> & { manufacturer: Manufacturer };

const cameras = (...names: string[]) => names.map((name, place) => ({ number: place + 1, name }));

const blank = {
  device_type: null,
  firmware_version: null,
  channels: [],
  host: null,
  management_port: null,
  streaming_port: null,
  username: null,
  password: null,
  person_id: null,
};
const doorbell = (firmware_version: string): Known => ({
  ...blank,
  manufacturer: 'hikvision',
  device_type: 'HIKVISION-DOORBELL',
  model: 'DB-120A',
  firmware_version,
});

/** What the video service knows of the devices beside what the reports list. */
const knowledge = () =>
  new Map<number, Known>([
    [
      23001,
      {
        ...blank,
        manufacturer: 'hikvision',
        device_type: 'NVR',
        model: 'NVR-7604',
        firmware_version: '4.30.005',
        channels: cameras('Entrance', 'Hall', 'Stairs', 'Vault'),
        host: '203.0.113.51',
        management_port: 80,
        streaming_port: 554,
        username: 'gallery',
        password: 'demo-pass-1',
      },
    ],
    [
      23002,
      {
        ...blank,
        manufacturer: 'openeye',
        device_type: 'DVR',
        model: 'OE-X8',
        channels: cameras('Archive', 'Cellar'),
        person_id: 31201,
      },
    ],
    [
      23003,
      { ...blank, manufacturer: 'eagle_eye', model: 'Bridge 304', channels: cameras('Courtyard'), person_id: 31201 },
    ],
    [23011, doorbell('5.2.4')],
    [23012, doorbell('5.1.9')],
    [23013, doorbell('5.2.4')],
  ]);

export interface Linked {
  readonly manufacturer: Manufacturer;
  readonly device: VendorDevice;
}

/** The devices of other makers, as the video service answers them. */
export const linkedDevices = (world: World): Linked[] =>
  [...world.of(vendorDevices)].flatMap(({ id, control_system_id, name, serial_number }) => {
    const known = world.of(knowledge).get(id);
    if (!known) return [];
    const { manufacturer, ...more } = known;
    return [{ manufacturer, device: { id, control_system_id, name, serial_number, ...more } }];
  });
