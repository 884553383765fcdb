import type { JobAnswer } from './jobs';
import { get, type Open, post, resource } from './resource';

export const PanelStatisticsV2API = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/panel_statistics',
  actions: {
    getPanelStatistics: get<Open[]>(undefined, { list: true }),
  },
});

export const SendTelvorMessageV2API = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/send_telvor_message',
  actions: {
    sendTelvorMessage: post<JobAnswer>({ panel_id: '@panel_id' }),
  },
});

export const RefreshPanelStatisticsV2API = resource({
  base: 'apiUrl',
  path: '/v2/refreshed_panel_statistics/:object_id',
  defaults: () => ({ json: 1 }),
  actions: {
    refreshPanelStatistics: get(),
  },
});
