/*
 * Describes the calls to the reporting service, and those to the jobs service for custom reports,
 * as actions on path templates. Values that an action sets and parameters that the caller passes
 * fill the placeholders of the path; what has no placeholder goes to the query, and a part without
 * a value drops out. The row types say which fields to expect, and `Page` stands around them where
 * the service answers with OData.
 */
import type { ProgBackup } from './backups';
import type { PaymentRow, ScheduledPaymentRow } from './billing';
import type { ReportBody, ReportRecord, ReportRun } from './custom-reports';
import type { ODataOption, Page } from './odata';
import type {
  AuditRow,
  CustomerListRow,
  CustomerRow,
  CustomerUserRow,
  DealerRow,
  EventHistoryRow,
  EventKind,
  EventRow,
  HourlySignalRow,
  MapRow,
  PanelItem,
  PanelRow,
  PanelUserRow,
  PeripheralCounts,
  PersonUserRow,
  ProfileRow,
  ReportEventRow,
  SystemRow,
  UserRow,
  VendorDeviceRow,
  VideoDeviceRow,
} from './report-rows';
import { ask, del, get, type UntypedRecord, post, put, resource } from './resource';

/** Which user codes to report. An empty list of profiles means all. */
export interface UsersFilter {
  panel_id: number;
  profiles: number[];
}

/** Which profiles to report. An empty list of areas means all. */
export interface ProfilesFilter {
  panel_id: number;
  areas: number[];
}

/**
 * To get all user codes of panel 5, pass `{ panel_id: 5, profiles: [] }`. The answer is a bare
 * array, hence `list: true`: an action that expects a record refuses an array.
 */
export const UsersReportAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/UsersReport',
  actions: {
    getReport: ask<PanelUserRow[], UsersFilter>(undefined, { list: true }),
  },
});

/**
 * Follows the same pattern: `{ panel_id: 5, areas: [1, 2] }` limits the report by two areas. In
 * the rows, `access_areas` holds plain numbers, without the names of the areas.
 */
export const ProfilesReportAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/ProfilesReport',
  actions: {
    getReport: ask<ProfileRow[], ProfilesFilter>(undefined, { list: true }),
  },
});

/** No caller yet. */
export const EventsReportAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/EventsReport',
  actions: {
    getReport: ask<UntypedRecord[]>(undefined, { list: true }),
  },
});

/**
 * The path has no placeholder, so whatever narrows the result must come from the query. The rows
 * mix logins of dealers, supervisors and customers; `accessible_type` tells them apart.
 */
export const UserODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/users()/',
  actions: {
    getUsers: get<Page<UserRow>>(),
  },
});

/**
 * No dealer or customer is named in the path, so a caller who wants the systems of one customer
 * has to filter by `customer_id`.
 */
export const ControlSystemsODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/control_systems/',
  actions: {
    getSystems: get<Page<SystemRow>>(),
  },
});

/** No caller yet. */
export const PanelsODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/panels(:id)/:concept',
  actions: {
    getCredentials: get({ concept: 'hv.GetCredentials' }),
    getUserCodes: get({ concept: 'hv.GetUserCodes' }),
  },
});

/**
 * The system of a device is optional in the row. Code that reads `control_system` must have asked
 * for it with `$expand`.
 */
export const VideoDevicesODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/video_devices/',
  actions: {
    getVideoDevices: get<Page<VideoDeviceRow>>(),
  },
});

export const ThirdPartyVideoDevicesODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/third_party_video_devices/',
  actions: {
    getThirdPartyVideoDevices: get<Page<VendorDeviceRow>>(),
  },
});

/**
 * Gives the same rows as `getCustomers` of DealerODataAPI, which names the dealer in its path;
 * here only the query can do so.
 */
export const CustomersODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/customers/',
  actions: {
    get: get<Page<CustomerRow>>(),
  },
});

/**
 * The placeholder follows a dot, not a slash, so the endpoint completes a function name:
 * `getPayments` asks for `AccountingReports.GetPayments()`. The parentheses are part of the value.
 */
export const AccountingReportsODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/AccountingReports.:endpoint',
  actions: {
    getPayments: get<Page<PaymentRow>, ODataOption>({ endpoint: 'GetPayments()' }),
    getScheduledPayments: get<Page<ScheduledPaymentRow>, ODataOption>({ endpoint: 'GetScheduledPayments()' }),
  },
});

/**
 * Has the same rows as the audit calls of a dealer, but no dealer in the path. `event_data` is a
 * string of JSON that the caller has to parse, and it may be null.
 */
export const AuditAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/audit_logs',
  actions: {
    getLogs: get<Page<AuditRow>>(),
  },
});

/**
 * The dealer's id goes between the parentheses and the concept behind them: `getCustomers` with
 * `dealer_id` 7 asks for `dealers(7)/customers`. Without an id the call is still sent, as
 * `dealers()/customers`. Some concepts end in `()` and others do not; that is part of the address.
 * `getConceptTotalCount` and `getCountForMonth` set no concept, so the caller has to pass it.
 * `getDealer` is typed as a Page although it names a single dealer.
 */
export const DealerODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/dealers(:dealer_id)/:concept',
  actions: {
    getDealer: get<Page<DealerRow>, ODataOption>(),
    getDetailedCustomers: get<Page<CustomerListRow>>({ concept: 'hv.GetCustomerList()' }),
    getDetailedCustomerList: get<Page<CustomerListRow>>({ concept: 'hv.GetDetailedCustomerList()' }),
    getCustomers: get<Page<CustomerRow>, ODataOption>({ concept: 'customers' }),
    getCustomerUsers: get<Page<CustomerUserRow>>({ concept: 'hv.GetCustomerUsers()' }),
    getPanels: get<Page<PanelRow>>({ concept: 'hv.GetPanels()' }),
    getEvents: get<Page<EventRow>>({ concept: 'hv.GetEvents()' }),
    getEventHistories: get<Page<EventHistoryRow>>({ concept: 'hv.GetEventHistories()' }),
    getReportEvents: get<Page<ReportEventRow>>({ concept: 'hv.GetReportEvents()' }),
    getVideoDevices: get<Page<VideoDeviceRow>>({ concept: 'hv.GetVideoDevices' }),
    getControlSystems: get<Page<SystemRow>>({ concept: 'hv.GetControlSystems' }),
    getPanelCountByModel: get<Page>({ concept: 'hv.GetPanelCountByModel()' }),
    getPanelCountByConnectionType: get<Page>({ concept: 'hv.GetPanelCountByConnectionType()' }),
    getConceptTotalCount: get<Page>(),
    getCountForMonth: get(),
    getDetailedPanelMapData: get<Page<MapRow>>({ concept: 'hv.GetDetailedPanelMapData()' }),
    getPersonnel: get<Page<UserRow>>({ concept: 'dealer_users' }),
    getAuditLogs: get<Page<AuditRow>>({ concept: 'hv.GetAuditLogs' }),
    getAuditLogsOfAppUsers: get<Page<AuditRow>>({ concept: 'hv.GetAuditLogsOfAppUsers' }),
    getAuditLogsOfPersonnel: get<Page<AuditRow>>({ concept: 'hv.GetAuditLogsOfPersonnel' }),
    getAuditLogsOfSystems: get<Page<AuditRow>>({ concept: 'hv.GetAuditLogsOfSystems' }),
    getSystemPeripheralsCount: get<PeripheralCounts, 'control_system_id'>({
      concept: 'hv.GetSystemPeripheralsCounts()',
    }),
    getPersonUsers: get<Page<PersonUserRow>>({ concept: 'hv.GetPersonUsers' }),
    getThirdPartyVideoDevices: get<Page<VendorDeviceRow>>({ concept: 'hv.GetThirdPartyVideoDevices' }),
  },
});

/**
 * Despite the action's name the rows are systems; the panel is in the `panels` of each row, if it
 * was expanded.
 */
export const ControlSystemODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/customers(:customer_id)/control_systems',
  actions: {
    getPanelsForMultiPanelUser: get<Page<SystemRow>, ODataOption>(),
  },
});

/** No caller yet. */
export const GenericODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/:concept',
  actions: {
    getCountForMonth: get(),
  },
});

/**
 * `getPanel` sets no concept, so the path ends at `panels(5)` and the answer is one bare record,
 * while the other actions give a Page. Both calls for event subcategories bring their own
 * `$expand`, because the flags for area, user and zone are in a related record that would
 * otherwise be absent from the rows.
 */
export const PanelODataAPI = resource({
  base: 'reportsApiUrl',
  path: '/api/v1/panels(:panel_id)/:concept',
  actions: {
    getPanel: get<PanelRow>(),
    getProfiles: get<Page<PanelItem>>({ concept: 'profiles' }),
    getUserCodes: get<Page<PanelItem>>({ concept: 'user_codes' }),
    getEventSubcategories: get<Page<EventKind>>({
      concept: 'event_subcategories',
      $expand: 'event_report_client_filter',
    }),
    getFilteredEventSubcategories: get<Page<EventKind>>({
      concept: 'filtered_event_subcategories',
      $expand: 'event_report_client_filter',
    }),
    getAreas: get<Page<PanelItem>>({ concept: 'areas' }),
    getZones: get<Page<PanelItem>>({ concept: 'zones' }),
    getPanelStatistics: get<Page<HourlySignalRow>, ODataOption>({ concept: 'hv.GetPanelStatistics()' }),
    getProgBackups: get<Page<ProgBackup>>({ concept: 'hv.GetPanelProgBackups()' }),
  },
});

/**
 * Words such as `Dealers` and `users` are set by the action and the ids by the caller:
 * `getAllReportsForUser` with dealer 3 and user 9 asks for
 * `SchedulerJobReports/Dealers/3/users/9`. `showReport` sets nothing, so the parameters alone
 * decide what is read. `deleteReport` names `report_id` as required, since without it the address
 * would be that of a whole list.
 */
export const CustomReportsAPI = resource({
  base: 'jobsApiUrl',
  path: '/api/v1/SchedulerJobReports/:dealers/:dealer_id/:customers/:customer_id/:users/:user_id/:report_id/:action',
  actions: {
    newReport: get<ReportRecord>({ report_id: 'new' }),
    getAllReportsForDealer: get<ReportRecord[]>({ dealers: 'Dealers' }, { list: true }),
    getAllReportsForCustomer: get<ReportRecord[]>({ dealers: 'Dealers', customers: 'customers' }, { list: true }),
    getAllReportsForUser: get<ReportRecord[]>({ dealers: 'Dealers', users: 'users' }, { list: true }),
    getReportStatus: get<ReportRun>({ action: 'status' }),
    showReport: get<ReportRecord>(),
    runReport: get({ action: 'run' }),
    createReport: post<ReportRecord, ReportBody>(),
    updateReport: put<ReportRecord, ReportBody>({ report_id: '@report_id' }),
    deleteReport: del(['report_id']),
  },
});
