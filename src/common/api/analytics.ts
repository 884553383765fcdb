import { get, resource } from './resource';

export const BusinessAnalyticsODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/dealers(:dealer_id)/:concept',
  actions: {
    getAccountOverviewData: get({ concept: 'hv.GetBaAccountOverviews()' }),
    getCellularData: get({ concept: 'hv.GetBaCellulars()' }),
    getHearthviewData: get({ concept: 'hv.GetBaHearthviews()' }),
    getSystemsData: get({ concept: 'hv.GetBaSystems()' }),
    getAccountOverviewTotalsData: get({ concept: 'hv.GetBaAccountOverviewTotals()' }),
    getCellularTotalsData: get({ concept: 'hv.GetBaCellularTotals()' }),
    getHearthviewTotalsData: get({ concept: 'hv.GetBaHearthviewTotals()' }),
    getSystemsTotalsData: get({ concept: 'hv.GetBaSystemTotals()' }),
  },
});
