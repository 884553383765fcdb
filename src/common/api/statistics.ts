import type { JobAnswer } from './jobs';
import type { Id } from './odata';
import { ask, get, resource } from './resource';

/** Values measured by a panel. Missing ones are null. */
export interface StatisticValues {
  /** Signals are sent without the minus: 55 means -55 dBm. */
  current_cell_signal: number | null;
  strongest_cell_signal: number | null;
  weakest_cell_signal: number | null;
  cell_retries: number | null;
  network_retries: number | null;
  /** Tenths of a volt. */
  ac_voltage: number | null;
  dc_voltage: number | null;
}
export interface PanelStatistic extends StatisticValues {
  reported_at: string;
}
export interface RefreshedStatistic extends StatisticValues {
  created_at: string;
  cell_roaming: boolean | null;
}

/** An order for a panel to send its measurements. */
export interface ReportOrder {
  panel_id: Id;
  daily_report: { to: 'R' };
}

export const PanelStatisticsV2API = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/panel_statistics',
  actions: {
    getPanelStatistics: get<{ panel_statistic: PanelStatistic }[]>(undefined, { list: true }),
  },
});

export const SendTelvorMessageV2API = resource({
  base: 'apiUrl',
  path: '/v2/panels/:panel_id/send_telvor_message',
  actions: {
    sendTelvorMessage: ask<JobAnswer, ReportOrder>({ panel_id: '@panel_id' }),
  },
});

export const RefreshPanelStatisticsV2API = resource({
  base: 'apiUrl',
  path: '/v2/refreshed_panel_statistics/:object_id',
  defaults: () => ({ json: 1 }),
  actions: {
    refreshPanelStatistics: get<{ refreshed_panel_statistic?: RefreshedStatistic | null }>(),
  },
});
