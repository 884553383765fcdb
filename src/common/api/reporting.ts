import { get, type Open, post, resource } from './resource';

export const UsersReportAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/UsersReport',
  actions: {
    getReport: post<Open[]>(undefined, { list: true }),
  },
});

export const ProfilesReportAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/ProfilesReport',
  actions: {
    getReport: post<Open[]>(undefined, { list: true }),
  },
});

export const EventsReportAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/EventsReport',
  actions: {
    getReport: post<Open[]>(undefined, { list: true }),
  },
});

export const UserODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/users()/',
  actions: {
    getUsers: get(),
  },
});

export const ControlSystemsODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/control_systems/',
  actions: {
    getSystems: get(),
  },
});

export const PanelsODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/panels(:id)/:concept',
  actions: {
    getCredentials: get({ concept: 'hv.GetCredentials' }),
    getUserCodes: get({ concept: 'hv.GetUserCodes' }),
  },
});

export const VideoDevicesODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/video_devices/',
  actions: {
    getVideoDevices: get(),
  },
});

export const ThirdPartyVideoDevicesODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/third_party_video_devices/',
  actions: {
    getThirdPartyVideoDevices: get(),
  },
});

export const CustomersODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/customers/',
  actions: {
    get: get(),
  },
});

export const AccountingReportsODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/AccountingReports.:endpoint',
  actions: {
    getPayments: get({ endpoint: 'GetPayments()' }),
    getScheduledPayments: get({ endpoint: 'GetScheduledPayments()' }),
  },
});

export const AuditAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/audit_logs',
  actions: {
    getLogs: get(),
  },
});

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

export const DealerODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/dealers(:dealer_id)/:concept',
  actions: {
    getDealer: get(),
    getDetailedCustomers: get({ concept: 'hv.GetCustomerList()' }),
    getDetailedCustomerList: get({ concept: 'hv.GetDetailedCustomerList()' }),
    getCustomers: get({ concept: 'customers' }),
    getCustomerUsers: get({ concept: 'hv.GetCustomerUsers()' }),
    getPanels: get({ concept: 'hv.GetPanels()' }),
    getEvents: get({ concept: 'hv.GetEvents()' }),
    getEventHistories: get({ concept: 'hv.GetEventHistories()' }),
    getReportEvents: get({ concept: 'hv.GetReportEvents()' }),
    getVideoDevices: get({ concept: 'hv.GetVideoDevices' }),
    getControlSystems: get({ concept: 'hv.GetControlSystems' }),
    getPanelCountByModel: get({ concept: 'hv.GetPanelCountByModel()' }),
    getPanelCountByConnectionType: get({ concept: 'hv.GetPanelCountByConnectionType()' }),
    getConceptTotalCount: get(),
    getCountForMonth: get(),
    getDetailedPanelMapData: get({ concept: 'hv.GetDetailedPanelMapData()' }),
    getPersonnel: get({ concept: 'dealer_users' }),
    getAuditLogs: get({ concept: 'hv.GetAuditLogs' }),
    getAuditLogsOfAppUsers: get({ concept: 'hv.GetAuditLogsOfAppUsers' }),
    getAuditLogsOfPersonnel: get({ concept: 'hv.GetAuditLogsOfPersonnel' }),
    getAuditLogsOfSystems: get({ concept: 'hv.GetAuditLogsOfSystems' }),
    getSystemPeripheralsCount: get({ concept: 'hv.GetSystemPeripheralsCounts()' }),
    getPersonUsers: get({ concept: 'hv.GetPersonUsers' }),
    getThirdPartyVideoDevices: get({ concept: 'hv.GetThirdPartyVideoDevices' }),
  },
});

export const ControlSystemODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/customers(:customer_id)/control_systems',
  actions: {
    getPanelsForMultiPanelUser: get(),
  },
});

export const GenericODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/:concept',
  actions: {
    getCountForMonth: get(),
  },
});

export const PanelODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/panels(:panel_id)/:concept',
  actions: {
    getPanel: get(),
    getProfiles: get({ concept: 'profiles' }),
    getUserCodes: get({ concept: 'user_codes' }),
    getEventSubcategories: get({ concept: 'event_subcategories', $expand: 'event_report_client_filter' }),
    getFilteredEventSubcategories: get({
      concept: 'filtered_event_subcategories',
      $expand: 'event_report_client_filter',
    }),
    getAreas: get({ concept: 'areas' }),
    getZones: get({ concept: 'zones' }),
    getPanelStatistics: get({ concept: 'hv.GetPanelStatistics()' }),
    getProgBackups: get({ concept: 'hv.GetPanelProgBackups()' }),
  },
});

export const PanelProgArchiveODataApi = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/PanelProgBackups(:id)',
  actions: {
    getBackup: get(),
  },
});
