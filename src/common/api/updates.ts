import { get, post, resource } from './resource';

/** A firmware version for panels of a model. */
export interface PanelFirmware {
  id: number;
  model: string;
  version: number;
  /** The letter after the version, like "A" in 214A. Can be empty. */
  version_modifier: string;
  /** The day of the build: its midnight in UTC. */
  code_date: string;
  release_notes_url: string | null;
}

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
    query: get<{ panel_firmware: PanelFirmware }[]>(undefined, { list: true }),
  },
});

export const PanelFirmwaresAPI = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/panelfirmwares',
  actions: {
    query: get<PanelFirmware[]>(undefined, { list: true }),
  },
});
