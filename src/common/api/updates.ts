import { get, type Open, post, resource } from './resource';

export const ModemFirmwareAPI = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/modem_firmware/:action',
  actions: {
    updateFirmware: post({ panel_id: '@panel_id', action: 'update' }),
  },
});

export const AvailableUpdates = resource({
  base: 'apiUrl',
  path: '/v2/panels/:id/available_firmwares',
  actions: {
    query: get<Open[]>(undefined, { list: true }),
  },
});

export const PanelFirmwaresAPI = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/panelfirmwares',
  actions: {
    query: get<Open[]>(undefined, { list: true }),
  },
});
