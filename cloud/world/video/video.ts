/*
 * Builds the starting tables of video devices for a world: those installed in a system, those
 * still free to be added, and those of other makers. Short rows hold only what differs between
 * devices, and a builder fills in the rest when it is given a world. The first two tables share
 * that builder, so their devices have the same shape and differ only in their rows.
 */
import { MINUTE } from '@/common/lib/time-spans';
import type { VendorDeviceRow } from '@/common/api/report-rows';
import type { VideoDevice } from '@/common/api/video';
import { Table, type World } from '../../core/world';

/**
 * What stands in `more` replaces the defaults that `tableOf` fills in, so a row names only its
 * exceptions.
 */
type Row = readonly [
  id: number,
  system: number,
  name: string,
  type: VideoDevice['device_type'],
  model: string,
  more?: Partial<VideoDevice>,
];

const ROWS: readonly Row[] = [
  [21001, 5022, 'Front Door', 'camera', 'V-4052D'],
  [21002, 5022, 'Sales Floor', 'camera', 'V-4061PT', { wifi_rssi: 71 }],
  [21003, 5022, 'Back Room', 'camera', 'V-4052D', { wifi_rssi: 48 }],
  [21004, 5022, 'Loading Dock', 'camera', 'V-4052D', { status: 'error', network_ready: false }],
  [21005, 5022, 'Converter', 'dvr', 'V-4204'],
  [21006, 5022, 'Cellar Recorder', 'nvr', 'V-4408', { generation: 1 }],
  [21007, 5022, 'Office Recorder', 'nvr', 'V-4516', { generation: 2 }],
  [21008, 5001, 'Lobby', 'camera', 'V-4052D'],
  [21009, 5012, 'Gate', 'camera', 'V-4061PT', { wifi_rssi: 64 }],
  [21010, 5002, 'Hall Recorder', 'nvr', 'V-4416', { generation: 1 }],
];

/** The system id of devices that belong to no system, and can be found. */
const NO_SYSTEM = 0;
/**
 * The ids go on from those in `ROWS`, so that no id stands in both lists.
 */
const FREE_ROWS: readonly Row[] = [
  [21011, NO_SYSTEM, 'Camera', 'camera', 'V-4061PT', { serial_number: 'CAM100200', mac_address: '001F54AA0001' }],
  [
    21012,
    NO_SYSTEM,
    'Camera',
    'camera',
    'V-4052D',
    { serial_number: 'CAM100400', mac_address: '001F54AA0002', network_ready: false },
  ],
  [
    21013,
    NO_SYSTEM,
    'Recorder',
    'nvr',
    'V-4508',
    { serial_number: 'NVR100300', mac_address: '001F54AA0003', generation: 2 },
  ],
  [21014, NO_SYSTEM, 'Converter', 'dvr', 'V-4204', { serial_number: 'DVR100500', mac_address: '001F54AA0004' }],
];

/**
 * `more` is spread last so that it wins over the defaults. The check-in time must look at it
 * earlier: 21004 has `network_ready: false` and checked in 60 minutes before the world's start,
 * 21001 only 1 minute before.
 */
const tableOf = (rows: readonly Row[]) => (world: World) =>
  new Table<VideoDevice>(
    21001,
    rows.map(([id, control_system_id, name, device_type, model, more]) => ({
      id,
      control_system_id,
      name,
      device_type,
      generation: null,
      model,
      mac_address: `001F54B${id}`,
      serial_number: `CAM${id}`,
      status: 'active',
      network_ready: true,
      checked_in_at: new Date(world.start - (more?.network_ready === false ? 60 : 1) * MINUTE).toISOString(),
      wifi_rssi: null,
      ...more,
    })),
  );

export const videoDevices = tableOf(ROWS);
/** The devices that can be added to a system. A deleted device returns to this list. */
export const freeDevices = tableOf(FREE_ROWS);

/** A device of another maker, as far as the cloud lists it. */
export type VendorDevice = Omit<VendorDeviceRow, 'control_system'>;

/**
 * `as const` keeps each row a tuple with literal values, so `device_type` isn't widened to a plain
 * string.
 */
const VENDOR_ROWS = [
  [23001, 'Gallery Recorder', 'HIKVISION-NVR'],
  [23002, 'Archive Cameras', 'OPENEYE'],
  [23003, 'Courtyard Cameras', 'EAGLEEYE'],
  [23011, 'Main Doorbell', 'HIKVISION-DOORBELL'],
  [23012, 'Side Doorbell', 'HIKVISION-DOORBELL'],
  [23013, 'Staff Doorbell', 'HIKVISION-DOORBELL'],
] as const;

/**
 * Doorbells get a signal of 58, the others null; only 23013 is offline.
 */
export const vendorDevices = () =>
  new Table<VendorDevice>(
    23001,
    VENDOR_ROWS.map(([id, name, device_type]) => ({
      id,
      control_system_id: 5023,
      name,
      device_type,
      serial_number: `D${id}`,
      mac_address: `C0517E0${id}`,
      status: id === 23013 ? 'offline' : 'online',
      wifi_rssi: device_type === 'HIKVISION-DOORBELL' ? 58 : null,
    })),
  );
