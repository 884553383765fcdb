import type { VendorDeviceRow } from '@/common/api/report-rows';
import type { VideoDevice } from '@/common/api/video';
import { Table, type World } from '../../core/world';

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
];

export const videoDevices = (world: World) =>
  new Table<VideoDevice>(
    21001,
    ROWS.map(([id, control_system_id, name, device_type, model, more]) => ({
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
      checked_in_at: new Date(world.start - (more?.status === 'error' ? 1440 : 1) * 60_000).toISOString(),
      wifi_rssi: null,
      ...more,
    })),
  );

/** A device of another maker, as far as the cloud lists it. */
export type VendorDevice = Omit<VendorDeviceRow, 'control_system'>;

const VENDOR_ROWS = [
  [23001, 'Gallery Recorder', 'HIKVISION-NVR'],
  [23002, 'Archive Cameras', 'OPENEYE'],
  [23003, 'Courtyard Cameras', 'EAGLEEYE'],
  [23011, 'Main Doorbell', 'HIKVISION-DOORBELL'],
  [23012, 'Side Doorbell', 'HIKVISION-DOORBELL'],
  [23013, 'Staff Doorbell', 'HIKVISION-DOORBELL'],
] as const;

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
