import type { Dealer as DealerRecord } from './dealers';
import type { JobAnswer } from './jobs';
import { ask, del, get, type UntypedRecord, post, put, resource, type Wrapped } from './resource';

export const CamerasInAlarmAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/vv/:dealer_id/id/:control_system_id',
  actions: {
    getCamsInAlarm: get<{ cameras: { channel_id: number }[] }>(),
  },
});

/** A camera or recorder made by the maker itself. */
export interface VideoDevice {
  id: number;
  control_system_id: number;
  name: string;
  device_type: 'camera' | 'nvr' | 'dvr';
  generation: number | null;
  model: string;
  mac_address: string;
  serial_number: string;
  /** The result of its activation. */
  status: string;
  /** Whether its video connection to the cloud works. */
  network_ready: boolean;
  checked_in_at: string | null;
  /** In per cent. Null for a device on a cable. */
  wifi_rssi: number | null;
}

/** A weekly period in which a camera records motion. */
interface VideoSchedule {
  id: number;
  day: 'Sunday' | 'Monday' | 'Tuesday' | 'Wednesday' | 'Thursday' | 'Friday' | 'Saturday' | 'Everyday' | 'Weekday' | '';
  start_hour: number;
  start_minute: number;
  start_am_pm: 'AM' | 'PM';
  end_hour: number;
  end_minute: number;
  end_am_pm: 'AM' | 'PM';
}

/** A part of the picture in which motion counts; its corners lie on a grid of 0 to 1000. */
export interface MotionRegion {
  id: number;
  day_sensitivity_level: number;
  night_sensitivity_level: number;
  day_object_size: number;
  night_object_size: number;
  coordinates: { x: number; y: number }[];
}

/** One camera of a device. */
export interface VideoChannel {
  id: number;
  name: string;
  /** Its place on the device, from 1. */
  number: number;
  /** False for a place without a camera. */
  online: boolean;
  created_at: string;
  /** The picture is turned upside down. */
  ceiling_mount: boolean;
  /** When motion is recorded. */
  events_enabled: 'on' | 'off' | 'armed' | 'scheduled';
  event_interval: number;
  record_on_alarm: boolean;
  include_in_verification: boolean;
  stream_quality: 'low' | 'medium' | 'high' | 'custom';
  moveable: boolean;
  schedules: VideoSchedule[];
  motion_detection_regions: MotionRegion[];
}

/** A device as it is read for itself, or in the list of its system. */
export interface VideoDeviceRecord extends VideoDevice {
  firmware_version: string;
  time_zone: string;
  daylight_saving: boolean;
  /** The owner's login at the recorder. The password is only sent to users who may edit it. */
  local_username: string | null;
  local_password: string | null;
  channels: VideoChannel[];
}

type Device = Wrapped<'video_device', VideoDeviceRecord>;
/** The body of a save. It has the device's lists as `..._attributes`. */
export type VideoDeviceBody = Wrapped<'video_device', UntypedRecord> & { tz_sync?: boolean };

export const ControlSystemsVideoDevicesV2API = resource({
  base: 'apiUrl',
  path: '/v2/control_systems/:control_system_id/video_devices/:video_device_id',
  actions: {
    show: get<Device[]>(undefined, { list: true }),
    index: get(),
    new: get<Device>({ video_device_id: 'new' }),
    save: post<Device, VideoDeviceBody>(),
  },
});

export const VideoDevicesV2API = resource({
  base: 'apiUrl',
  path: '/v2/video_devices/:video_device_id/:method',
  actions: {
    get: get<Device>(),
    save: put<Device, VideoDeviceBody>({ video_device_id: '@video_device_id' }),
    refresh_channels: ask<{ amendments?: { additions?: UntypedRecord[]; removals?: UntypedRecord[] } }>(
      { video_device_id: '@video_device_id', method: 'refresh_channels' },
      { timeout: 30000 },
    ),
    test_connection: ask({ video_device_id: '@video_device_id', method: 'test_connection' }),
    reactivate: post({ video_device_id: '@video_device_id', method: 'reactivate' }),
    refresh: get<JobAnswer>({ method: 'refresh' }),
    search_available: get<Device, 'identifier'>({ method: 'search_available' }),
    add_remote_channel: post({
      video_device_id: '@video_device_id',
      method: 'add_remote_channel',
      name: '@name',
      username: '@username',
      ip_address: '@ip_address',
      port: '@port',
    }),
    forceDelete: del<UntypedRecord, 'video_device_id', 'force'>(['video_device_id']),
    delete: del(),
  },
});

/** The addresses for watching and moving a camera. They expire: to go on watching, ask for new ones. */
export interface StreamingDetails {
  id: number;
  name: string;
  online: boolean;
  device_type: VideoDevice['device_type'];
  ceiling_mount: boolean;
  snapshot_url: string;
  mjpeg_url: string;
  rtsp_url: string;
  peripheral_status_url: string;
  movement_url: string;
  light_url: string;
  /** Minimum and maximum in degrees. Empty for a camera that can't turn. */
  pan_range: number[];
  tilt_range: number[];
  /** Only for recorders: the addresses of the recordings and of the recorder itself, and the login for it. */
  playback_url?: string;
  proxy_url?: string;
  admin_username?: string;
  admin_password?: string;
}

export const VideoChannelV2API = resource({
  base: 'apiUrl',
  path: '/v2/video_channels/:video_channel_id/:function',
  actions: {
    getStreamingDetails: get<Wrapped<'video_channel', StreamingDetails>>({ function: 'streaming_details' }),
  },
});

/** The data of a system in alarm that a central station gets. */
export interface VideoVerification {
  customer: { name: string; email: string | null };
  control_system: { id: number; name: string };
  panels: {
    last_alarm_at: string | null;
    account_prefix: string | number | null;
    account_number: string | number | null;
  }[];
  dealer: Pick<DealerRecord, 'id' | 'video_verification_strategy' | 'master_identifiers'>;
  video_devices: (Pick<VideoDeviceRecord, 'id' | 'name' | 'device_type' | 'time_zone'> & {
    channels: VerificationChannel[];
  })[];
}
/** The three addresses are relative to the main service. */
interface VerificationChannel {
  id: number;
  name: string;
  channel_video_verification_path: string;
  clips_video_verification_path: string;
  trigger_video_verification_path: string;
}

/** A short film of a camera. */
export interface VideoClip {
  id: number;
  created_at: string;
  url: string;
  /** "MANUAL" if an alarm or a person started it, "MOTION" if something moved. */
  origin_event_type: 'MANUAL' | 'MOTION';
}

/** The answer to a request for access to a recorder. If it has no address, it says why. */
export interface ProxyAnswer {
  GetProxyResult: { url: string | null; status_detail: string; response_message: string };
}

/** A zone, and the camera that is recorded on an alarm of that zone. */
export interface ZoneMapping {
  video_channel_id: number;
  zone_record_number: number;
  _destroy?: boolean;
}

export const ZoneCameraMappingsAPI = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/video_channel_mapped_zones/:update_mappings',
  actions: {
    getMappings: get<Wrapped<'video_channel_mapped_zone', ZoneMapping>[], 'page'>(undefined, { list: true }),
    // The answer is not used: it can be a record or a list.
    updateMappings: post<
      UntypedRecord,
      { video_channel_mapped_zones: Wrapped<'video_channel_mapped_zone', ZoneMapping>[] }
    >({ panel_id: '@panel_id', update_mappings: 'update_mappings', isArray: true }, { read: () => ({}) }),
  },
});

export const VideoV2API = resource({
  base: 'apiUrl',
  path: '/v2/:control_systems/:control_system_id/cameras/:camera_id/:test',
  actions: {
    index: get<UntypedRecord[]>({ control_systems: 'control_systems' }, { list: true }),
    test: ask({ camera_id: '@camera_id', test: 'test_connection' }),
    create: post({ control_system_id: '@control_system_id', camera_id: '@camera_id' }),
    update: put({ control_system_id: '@control_system_id', camera_id: '@camera_id' }),
  },
});

/** The same calls under another name. No caller yet. */
export const VideoVerificationV2API = VideoV2API;

/** No caller yet. */
export const VideoVerifyV2API = resource({
  base: 'apiUrl',
  path: '/:url',
  actions: {
    verify: get(),
    clips: get<UntypedRecord[]>(undefined, { list: true }),
    record: post({ url: '@url' }),
  },
});

/** A video device of another maker, linked to a system. */
export interface VendorDevice {
  id: number;
  control_system_id: number;
  device_type: 'NVR' | 'DVR' | 'HIKVISION-DOORBELL' | null;
  name: string;
  model: string;
  serial_number: string;
  firmware_version: string | null;
  /** The cameras behind it. */
  channels: { number: number; name: string }[];
  host: string | null;
  management_port: number | null;
  streaming_port: number | null;
  username: string | null;
  password: string | null;
  /** The app user to whose account the device belongs. */
  person_id: number | null;
}

/** How the video service reaches a recorder. In a save, fields that are left out stay unchanged. */
export interface RecorderConnection {
  readonly id?: number;
  readonly name?: string;
  readonly host: string;
  readonly management_port: number | null;
  readonly streaming_port: number | null;
  readonly username?: string;
  readonly password?: string;
}

/** A video server that stands in the building. */
export interface VideoServer {
  readonly name: string;
  readonly host: string;
  readonly management_port: number;
  readonly provider: 'DIGITAL_WATCHDOG';
}

export const ThirdPartyVideoAPI = resource({
  base: 'thirdPartyVideo',
  path: '/api/v1/video_devices/:type/:video_device_id/:action',
  actions: {
    connectDevice: post<VendorDevice, RecorderConnection, 'provider' | 'control_system'>({ type: 'connect' }),
    refreshDevice: ask({ video_device_id: '@video_device_id', action: 'refresh_channels' }),
    getDevicesList: get<VendorDevice[], 'control_system' | 'manufacturer' | 'bypass_person_filter' | 'device_type'>(
      undefined,
      { list: true },
    ),
    getSingleDevice: get<VendorDevice>(),
    destroyDevice: del<UntypedRecord[]>(undefined, undefined, { list: true }),
    updateDevice: post<UntypedRecord, RecorderConnection>({ video_device_id: '@video_device_id' }),
    updateCredentials: post<UntypedRecord, RecorderConnection>({
      video_device_id: '@video_device_id',
      action: 'credentials',
    }),
    getVideoConnectionInformation: get<VideoServer, 'control_system_id' | 'provider'>({ type: 'connection_info' }),
    createOrUpdateVideoConnectionInformation: post<VideoServer, VideoServer, 'control_system_id'>({
      type: 'connection_info',
    }),
    deleteVideoConnectionInformation: del(['control_system_id', 'provider'], { type: 'connection_info' }),
  },
});

export interface DoorbellFirmware {
  UpgradeAvailable: boolean;
  CurrentVersion: string;
}
/** Code 0: the firmware is being sent, 1: the doorbell restarts, 2: done, 3: failed. */
export interface DoorbellUpgrade {
  Status: { Code: number; Progress: number };
}

export const HikvisionDoorbellApi = resource({
  base: 'thirdPartyVideo',
  path: '/api/v1/hikvision_doorbells/:id/:group/:action',
  actions: {
    delete: del(['id', 'control_system_id']),
    getFirmwareInfo: get<DoorbellFirmware, 'control_system_id'>({ group: 'firmware', action: 'info' }),
    getFirmwareUpgradeStatus: get<DoorbellUpgrade, 'control_system_id'>({
      group: 'firmware',
      action: 'upgrade/status',
    }),
    initiateFirmwareUpgrade: post({ id: '@id', group: 'firmware', action: 'upgrade' }),
  },
});
