import { del, get, type Open, patch, post, resource } from './resource';

/** A dealer's link to outside business software. */
export interface Integration {
  Id: number;
  /** Compared without regard to letter case. */
  ServiceType: string;
  DealerId: number;
  Active: boolean;
}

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

export const IntegrationV1API = resource({
  base: 'integrationUrl',
  path: '/api/v1/:endpoint/:method/:integrationId',
  actions: {
    getParts: get<Open[]>({ endpoint: 'parts', method: 'search' }, { list: true }),
    updateParts: post({ endpoint: 'parts', method: 'updateParts' }),
    updatePreferences: patch({ endpoint: 'preferences' }),
    getIntegration: get({ endpoint: 'integrations', method: 'search' }),
    getAllDealerIntegrations: get<Integration[]>(
      { endpoint: 'integrations', method: 'dealerIntegrations' },
      { list: true },
    ),
    createIntegration: post({ endpoint: 'integrations' }),
    updateIntegration: patch({ endpoint: 'integrations' }),
  },
});

export const SedonaIntegrationV1API = resource({
  base: 'integrationUrl',
  path: '/api/v1/Sedona/:method',
  actions: {
    getVersion: get({ method: 'version' }),
    getParts: get<Open[]>({ method: 'parts' }, { list: true }),
    getCustomerTypes: get<Open[]>({ method: 'customertypes' }, { list: true }),
    getTerms: get<Open[]>({ method: 'terms' }, { list: true }),
    getBranches: get<Open[]>({ method: 'branches' }, { list: true }),
    getSystemTypes: get<Open[]>({ method: 'systemtypes' }, { list: true }),
  },
});

export const ThirdPartyVideoAPI = resource({
  base: 'thirdPartyVideo',
  path: '/api/v1/video_devices/:type/:video_device_id/:action',
  actions: {
    connectDevice: post({ type: 'connect' }),
    refreshDevice: post({ video_device_id: '@video_device_id', action: 'refresh_channels' }),
    getDevicesList: get<VendorDevice[]>(undefined, { list: true }),
    getSingleDevice: get(),
    destroyDevice: del<Open[]>(undefined, { list: true }),
    updateDevice: post({ video_device_id: '@video_device_id' }),
    updateCredentials: post({ video_device_id: '@video_device_id', action: 'credentials' }),
    getVideoConnectionInformation: get({ type: 'connection_info' }),
    createOrUpdateVideoConnectionInformation: post({ type: 'connection_info' }),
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
