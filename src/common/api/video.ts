import type { JobAnswer } from './jobs';
import { del, get, type Open, post, put, resource } from './resource';

export const CamerasInAlarmAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/vv/:dealer_id/id/:control_system_id',
  actions: {
    getCamsInAlarm: get<{ cameras: Open[] }>(),
  },
});

/** A camera or recorder of the maker's own. */
export interface VideoDevice {
  id: number;
  control_system_id: number;
  name: string;
  device_type: 'camera' | 'nvr' | 'dvr';
  generation: number | null;
  model: string;
  mac_address: string;
  serial_number: string;
  /** How its activation went. */
  status: string;
  /** Its video connection to the cloud is up. */
  network_ready: boolean;
  checked_in_at: string | null;
  /** Per cent; null for one on a cable. */
  wifi_rssi: number | null;
}

export const ControlSystemsVideoDevicesV2API = resource({
  base: 'apiUrl',
  path: '/v2/control_systems/:control_system_id/video_devices/:video_device_id',
  actions: {
    show: get<Open[]>(undefined, { list: true }),
    index: get(),
    new: get({ video_device_id: 'new' }),
    save: post(),
  },
});

export const VideoDevicesV2API = resource({
  base: 'apiUrl',
  path: '/v2/video_devices/:video_device_id/:method',
  actions: {
    get: get(),
    save: put({ video_device_id: '@video_device_id' }),
    refresh_channels: post({ video_device_id: '@video_device_id', method: 'refresh_channels' }, { timeout: 30000 }),
    test_connection: post({ video_device_id: '@video_device_id', method: 'test_connection' }),
    reactivate: post({ video_device_id: '@video_device_id', method: 'reactivate' }),
    refresh: get<JobAnswer>({ method: 'refresh' }),
    search_available: get({ method: 'search_available' }),
    add_remote_channel: post({
      video_device_id: '@video_device_id',
      method: 'add_remote_channel',
      name: '@name',
      username: '@username',
      password: '@password',
      ip_address: '@ip_address',
      port: '@port',
    }),
    forceDelete: del(),
    delete: del(),
  },
});

export const VideoChannelV2API = resource({
  base: 'apiUrl',
  path: '/v2/video_channels/:video_channel_id/:function',
  actions: {
    getStreamingDetails: get({ function: 'streaming_details' }),
  },
});

export const ZoneCameraMappingsAPI = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/video_channel_mapped_zones/:update_mappings',
  actions: {
    getMappings: get<Open[]>(undefined, { list: true }),
    updateMappings: post({ panel_id: '@panel_id', update_mappings: 'update_mappings', isArray: true }),
  },
});

export const VideoV2API = resource({
  base: 'apiUrl',
  path: '/v2/:control_systems/:control_system_id/cameras/:camera_id/:test',
  actions: {
    index: get<Open[]>({ control_systems: 'control_systems' }, { list: true }),
    test: post({ camera_id: '@camera_id', test: 'test_connection' }),
    create: post({ control_system_id: '@control_system_id', camera_id: '@camera_id' }),
    update: put({ control_system_id: '@control_system_id', camera_id: '@camera_id' }),
  },
});

export const VideoVerificationV2API = resource({
  base: 'apiUrl',
  path: '/v2/:control_systems/:control_system_id/cameras/:camera_id/:test',
  actions: {
    index: get<Open[]>({ control_systems: 'control_systems' }, { list: true }),
    test: post({ camera_id: '@camera_id', test: 'test_connection' }),
    create: post({ control_system_id: '@control_system_id', camera_id: '@camera_id' }),
    update: put({ control_system_id: '@control_system_id', camera_id: '@camera_id' }),
  },
});

export const VideoVerifyV2API = resource({
  base: 'apiUrl',
  path: '/:url',
  actions: {
    verify: get(),
    clips: get<Open[]>(undefined, { list: true }),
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
  /** The app user to whose account it belongs. */
  person_id: number | null;
}

/** How the video service reaches a recorder. What is left out stays as it is. */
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
    connectDevice: post<VendorDevice, RecorderConnection>({ type: 'connect' }),
    refreshDevice: post({ video_device_id: '@video_device_id', action: 'refresh_channels' }),
    getDevicesList: get<VendorDevice[]>(undefined, { list: true }),
    getSingleDevice: get<VendorDevice>(),
    destroyDevice: del<Open[]>(undefined, { list: true }),
    updateDevice: post<Open, RecorderConnection>({ video_device_id: '@video_device_id' }),
    updateCredentials: post<Open, RecorderConnection>({ video_device_id: '@video_device_id', action: 'credentials' }),
    getVideoConnectionInformation: get<VideoServer>({ type: 'connection_info' }),
    createOrUpdateVideoConnectionInformation: post<VideoServer, VideoServer>({ type: 'connection_info' }),
    deleteVideoConnectionInformation: del({ type: 'connection_info' }),
  },
});

export const HikvisionDoorbellApi = resource({
  base: 'thirdPartyVideo',
  path: '/api/v1/hikvision_doorbells/:id/:group/:action',
  actions: {
    delete: del(),
    getFirmwareInfo: get({ group: 'firmware', action: 'info' }),
    getFirmwareUpgradeStatus: get({ group: 'firmware', action: 'upgrade/status' }),
    initiateFirmwareUpgrade: post({ id: '@id', group: 'firmware', action: 'upgrade' }),
  },
});
