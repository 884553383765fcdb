import type { JobAnswer } from './jobs';
import { ask, del, get, type UntypedRecord, patch, post, put, resource, type Wrapped } from './resource';

/** The models and versions that have definitions, by file. Later files override earlier ones. */
export type PanelDefOptions = Record<
  string,
  {
    MODELS: Record<string, { VERSIONS: readonly (number | string)[] }>;
    /** "100-599" */
    VERSION_RANGES: { DOMESTIC: string; INTERNATIONAL: string };
  } | null
>;

export const PanelDefsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/PanelDefs/:route',
  actions: {
    get: get<UntypedRecord, 'hardware_model' | 'firmware_version'>(),
    highestVersion: get<UntypedRecord, 'hardware_model' | 'international'>({ route: 'HighestVersion' }),
    options: get<PanelDefOptions>({ route: 'Options' }),
  },
});

/** Wraps a list into `{ array_data }`, as the action must answer a record. An empty text gives an empty record. */
const readItems = (text: string): UntypedRecord => {
  const items: unknown = text.trim() ? JSON.parse(text) : {};
  return Array.isArray(items) ? { array_data: items } : (items as UntypedRecord);
};

export const PanelV2API = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/:concept/:item_id/:action',
  actions: {
    index: get<UntypedRecord, 'page' | 'page_size'>(undefined, { read: readItems }),
    show: get(),
    refresh: ask<JobAnswer>({ panel_id: '@panel_id', concept: '@concept', action: 'refresh' }),
    update: put<JobAnswer>({ panel_id: '@panel_id', concept: '@concept', item_id: '@item_id' }),
    new: get({ action: 'new' }),
    create: post<JobAnswer>({ panel_id: '@panel_id', concept: '@concept' }),
    destroy: del<JobAnswer>(),
    disconnect: post<JobAnswer>({ panel_id: '@panel_id', concept: 'disconnect' }, { isRepeatable: true }),
    restore: post<JobAnswer>({ panel_id: '@panel_id', concept: '@concept', action: 'restore' }, { isRepeatable: true }),
    sendAppFeatures: post<JobAnswer>(
      { panel_id: '@panel_id', concept: 'app_features', action: 'push' },
      { sendsNothing: true, isRepeatable: true },
    ),
  },
});

/** The armed state of a system: the `response` of the job that asks for it. */
export interface ArmedStatus {
  /** "1,2"; null while nothing is armed. */
  armed_areas: string | null;
  armed_mode: string;
  arming_system: string;
  area_statuses: { number: number; name: string; armed_status: 'armed' | 'disarmed' }[];
}

/** A zone that is open while its area is to be armed. */
export interface BadZone {
  number: string;
  name: string;
}

export const ArmingAPI = resource({
  base: 'apiUrl',
  path: '/v2/panels/:system_id/:action',
  actions: {
    armSystem: post<JobAnswer>({ system_id: '@system_id', action: 'arm' }),
    disarmSystem: post<JobAnswer>({ system_id: '@system_id', action: 'disarm' }),
    getArmedStatus: ask<JobAnswer>({ system_id: '@system_id', action: 'armed_status' }),
  },
});

export const HarbrookBannerApi = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/keypads/:keypad_num/:type/:clear',
  actions: {
    bannerSend: post({ panel_id: '@panel_id', keypad_num: '@keypad', type: 'banner' }),
    bannerClear: post({ panel_id: '@panel_id', keypad_num: '@keypad', type: 'banner', clear: 'clear' }),
    messageSend: post({ panel_id: '@panel_id', keypad_num: '@keypad', type: 'message' }),
    messageClear: post({ panel_id: '@panel_id', keypad_num: '@keypad', type: 'message', clear: 'clear' }),
  },
});

export const SensorResetAPI = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/reset_sensors',
  actions: {
    resetSensor: post({ panel_id: '@panel_id' }),
  },
});

export const PanelTestV2API = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/:test/:method',
  actions: {
    callAPI: post<JobAnswer>({ panel_id: '@panel_id', test: '@test', method: '@method' }),
  },
});

/** A favorite: settings of several Z-Wave devices that a panel applies together. */
export interface Favorite {
  readonly number: string;
  readonly name: string;
}

export const FavoritesAPI = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/favorites/:refresh',
  actions: {
    index: get<Wrapped<'favorite', Favorite>[]>(undefined, { list: true }),
    refresh: ask<JobAnswer>({ panel_id: '@panel_id', refresh: 'refresh' }),
  },
});

/** A Z-Wave device that the panel controls. */
export interface ZWaveDevice {
  /** With leading zeros. */
  readonly number: string;
  readonly name: string;
  readonly dvc_type: string;
  readonly dvcsubtype: string;
}
export type ZWaveSetup = Wrapped<'zwave_setup', ZWaveDevice>;

export const ZWaveAPI = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/zwave_setups/:device_id',
  actions: {
    indexZwave: get<ZWaveSetup[], 'page'>(undefined, { list: true }),
    refreshZwave: ask<JobAnswer>({ panel_id: '@panel_id', device_id: 'refresh' }),
    updateZwave: patch<JobAnswer>({ panel_id: '@panel_id', device_id: '@device_id' }),
    save: post<JobAnswer>(),
    /** Without a device id, the panel removes the device whose button is pressed next. */
    delete: del<JobAnswer, 'panel_id'>(['panel_id'], undefined, { isRepeatable: false }),
  },
});

export const PanelsDiscoveryV1API = resource({
  base: 'apiUrl',
  path: '/1/panels/discover/',
  defaults: () => ({ safe: true }),
  actions: {
    get: get({ page_size: 100 }),
  },
});

export const PartsCatalogAPI = resource({
  base: 'apiUrl',
  path: '/v2/parts_catalog/:rand/details',
  actions: {
    show: get<{ detail: { part_num: string; model_num: string } }>(),
  },
});
