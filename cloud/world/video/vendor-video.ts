/*
 * Joins two sources about devices of other makers: the rows in vendorDevices, and the details in
 * knowledge, under the same id. linkedDevices merges them into answers, linkRecorder adds to both,
 * and changeDevice alters the details alone. A change therefore shows in the next answer.
 */
import type { VendorDevice, VideoServer } from '@/common/api/video';
import type { World } from '../../core/world';
import { vendorDevices } from './video';

type Manufacturer = 'hikvision' | 'openeye' | 'eagle_eye';

type Known = Omit<VendorDevice, 'id' | 'control_system_id' | 'name' | 'serial_number'> & { manufacturer: Manufacturer };

/**
 * Channels are numbered from 1 in the order of the names, so 'Yard' is number 2 of the Storage
 * Recorder.
 */
const cameras = (...names: string[]) => names.map((name, place) => ({ number: place + 1, name }));

/** A recorder that can be reached over the internet, whether or not it belongs to a system. */
export interface Recorder {
  readonly name: string;
  readonly host: string;
  readonly management_port: number;
  readonly username: string;
  readonly password: string;
  readonly channels: VendorDevice['channels'];
}
const LOGIN = { management_port: 80, username: 'gallery', password: 'demo-pass-1' };
const GALLERY: Recorder = {
  ...LOGIN,
  name: 'Gallery Recorder',
  host: '203.0.113.51',
  channels: cameras('Entrance', 'Hall', 'Stairs', 'Vault'),
};
export const RECORDERS = [
  GALLERY,
  { ...LOGIN, name: 'Storage Recorder', host: '203.0.113.52', channels: cameras('Stockroom', 'Yard') },
];

/**
 * Gives each entry all the fields that may be empty. Entries that spread it share the one channels
 * array, so replace that list and don't push to it.
 */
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
/**
 * The recorder's name is left out, because answers take it from the row in vendorDevices.
 */
const recorder = ({ host, management_port, username, password, channels }: Recorder): Known => ({
  ...blank,
  host,
  management_port,
  username,
  password,
  channels,
  manufacturer: 'hikvision',
  device_type: 'NVR',
  model: 'NVR-7604',
  firmware_version: '4.30.005',
  streaming_port: 554,
});
const doorbell = (firmware_version: string): Known => ({
  ...blank,
  manufacturer: 'hikvision',
  device_type: 'HIKVISION-DOORBELL',
  model: 'DB-120A',
  firmware_version,
});

/** What the video service knows of the devices, besides the fields in reports. */
const knowledge = () =>
  new Map<number, Known>([
    [23001, recorder(GALLERY)],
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
    // A row without details is left out of the answer.
    if (!known) return [];
    const { manufacturer, ...more } = known;
    // The device type comes from the details, so a linked recorder is answered as 'NVR' although
    // its row says 'HIKVISION-NVR'.
    return [{ manufacturer, device: { id, control_system_id, name, serial_number, ...more } }];
  });

/** Adds a recorder to a system. Its channels are read later. */
export function linkRecorder(world: World, control_system_id: number, found: Recorder, streaming_port: number): number {
  // The row is added first, because its new id is the key for the details.
  const { id } = world.of(vendorDevices).add({
    control_system_id,
    name: found.name,
    device_type: 'HIKVISION-NVR',
    serial_number: `D${world.serial()}`,
    mac_address: `C0517E${world.serial()}`,
    status: 'online',
    wifi_rssi: null,
  });
  // The later fields win: the channels start empty, and the given port replaces 554.
  world.of(knowledge).set(id, { ...recorder(found), channels: [], streaming_port });
  return id;
}

type Changes = Omit<Known, 'manufacturer' | 'device_type'>;
/**
 * The id must have details already, since Object.assign throws on undefined. A field that is
 * passed as undefined overwrites the old value.
 */
export const changeDevice = (world: World, id: number, changes: Partial<Changes>) =>
  Object.assign(world.of(knowledge).get(id)!, changes);

/** Video servers that are reached directly and not through their maker's cloud, by system. */
export const videoServers = () =>
  new Map<number, VideoServer>([
    [5023, { name: 'TWDefaultName', host: '203.0.113.50', management_port: 7001, provider: 'DIGITAL_WATCHDOG' }],
  ]);
