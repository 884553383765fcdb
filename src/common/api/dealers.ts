import type { AllowedAddress, CustomRole, RoleTime, TimeZone, UserRecord } from './people';
import { del, get, type Open, patch, post, put, resource } from './resource';

/** What has the cloud program a panel from a template. */
export interface AutoProgrammingOrder {
  Active: boolean;
  DealerId: number;
  ItemType: 'panel';
  SerialNumber: string | null;
  HardwareModel: string | null;
  CommunicationType: string | null;
  PanelId: number | null;
  /** From the dealer's stock, or as soon as the panel is there. */
  OrderType: 'INV' | 'AUTO';
  Status: 'new';
  TemplateName?: string;
}
export interface AutoProgrammingStatus {
  Status: 'new' | 'scheduled' | 'running' | 'retry' | 'complete' | 'fail';
  /** Of the next attempt, or of the last one. */
  NextAttempt: string;
  /** Aborting this group cancels the order. */
  SchedulerJobGroupId: number | null;
}

export const DealerSettingsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/:concept/:id',
  actions: {
    nextAccountNumber: get<{ account_number: number }>({ concept: 'account_number' }),
    submitAutoProg: post<Open, AutoProgrammingOrder>({ dealer_id: '@dealer_id', concept: 'AutoActivate', id: '@id' }),
    checkSnapwire: get({ concept: 'SnapwireStatus' }),
    checkAutoProg: get<AutoProgrammingStatus>({ concept: 'AutoActivateStatus' }),
    getOrdersSummary: get<Open[]>({ concept: 'OrdersSummary' }, { list: true }),
    checkModemStatus: get({ concept: 'ModemConnectStatus' }),
    getTestEvents: get<TestEvent[]>({ concept: 'EventActions' }, { list: true }),
  },
});

/** What a panel reports of a test that runs on it. */
export interface TestEvent {
  readonly panel_statistics?: readonly {
    /** Network, Wi-Fi or cellular. */
    readonly connection_type?: 'N' | 'W' | 'C';
    readonly status?: string | number;
    /** How often a device was asked, and how often it replied. */
    readonly max_count?: number;
    readonly actual_count?: number;
  }[];
  /** The zones or devices that it is about. */
  readonly event_details?: readonly { readonly number: string | number }[];
}

type NewRole = Omit<CustomRole, 'id'>;
type Holders = { user: Pick<UserRecord, 'id'> }[];

export const CustomRolesAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/roles/:role_id/:action/:data_type/:data_id/:data_type_2/:data_id_2/:action_2/:auth_id',
  actions: {
    new: get<NewRole>({ role_id: 'new' }),
    create: post<CustomRole, NewRole>(),
    update: put<CustomRole, CustomRole>(),
    destroy: del(),
    getRoles: get<CustomRole[]>(undefined, { list: true }),
    getRole: get<CustomRole>(),
    getTimeZones: get<TimeZone[]>({ data_type: 'timezones' }, { list: true }),
    getRoleOfUser: get<CustomRole>({ data_type: 'users' }),
    getRoleAssignees: get<{ user: UserRecord }[]>({ action: 'list', data_type: 'users' }, { list: true }),
    assignRoleToUsers: put<Open, Holders>({ action: 'add', data_type: 'users' }),
    removeRoleFromUsers: put<Open, Holders>({ action: 'remove', data_type: 'users' }),
    newTime: get<RoleTime>({ data_type: 'times', data_id: 'new' }),
    createTime: post<RoleTime, RoleTime>({ data_type: 'times' }),
    updateTime: put<RoleTime, RoleTime>({ data_type: 'times' }),
    destroyTime: del({ data_type: 'times' }),
    claimSystem: put({ data_type: 'customers', data_type_2: 'panels', action_2: 'claim' }),
    claimedSystems: get<{ panel_id: number }[]>(
      { data_type: 'users', data_type_2: 'panels', action_2: 'claims' },
      { list: true },
    ),
  },
});

/** How somebody has arranged the site's dashboard. */
export interface UserSettings {
  showMap: boolean;
  mapFilters: Record<string, unknown>;
  searchFilter: string;
  allOthers: boolean;
  lightStyle: boolean;
  numOfRecords: boolean;
  pagination: { itemsPerPage: string; currentPage: number };
  tableColumns: Record<string, boolean>;
  /** Missing as long as nothing is stored. */
  hasUserSettings?: boolean;
}

export const UserSettingsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealer/:dealer_id/:app_type/:concept/:person_id',
  actions: {
    getUserSettings: get<UserSettings>({ concept: 'SettingsJson' }),
    updateUserSettings: patch<Open, UserSettings>({
      dealer_id: '@dealer_id',
      app_type: '@app_type',
      concept: 'PersonAppSettings',
      person_id: '@person_id',
    }),
  },
});

export const IpCheckerAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Velsor/Checklist/:dealer_id_ip_address_base64',
  actions: {
    isIpValid: post<unknown, { id: string }>({ dealer_id_ip_address_base64: '@id' }),
  },
});

export const IpWhitelistAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealer/:dealer_id/WhiteListIp/:route/:id',
  actions: {
    getWhitelist: get<AllowedAddress[]>({ route: 'List' }, { list: true }),
    newWhitelistIp: get<AllowedAddress>({ route: 'AddressId', id: 'new' }),
    getWhitelistIp: get<AllowedAddress>({ route: 'AddressId' }),
    createWhitelistIP: post<AllowedAddress, AllowedAddress>({ dealer_id: '@DealerId' }),
    updateWWhitelistIP: put<AllowedAddress, AllowedAddress>({ dealer_id: '@DealerId', route: 'AddressId', id: '@Id' }),
    destroyWhitelistIP: del({ route: 'AddressId' }),
  },
});

export const TechSupportApi = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/:suffix/:error_id/:type_id',
  actions: {
    getErrorTypes: get<Open[]>({ suffix: 'troubleshootingmsgTypes' }, { list: true }),
    getErrorInformation: get({ suffix: 'troubleshootingmsgs' }),
    getErrorMessagesByType: get<Open[]>({ suffix: 'troubleshootingmsgs', error_id: 'type' }, { list: true }),
  },
});

export const DealerDefaultsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/:resource/:id',
  actions: {
    newDefault: get({ id: 'new' }),
    indexDefaults: get<Open[]>(undefined, { list: true }),
    showDefault: get(),
    createDefault: post({ dealer_id: '@dealer_id', resource: '@resource' }),
    updateDefault: put({ dealer_id: '@dealer_id', resource: '@resource' }),
    destroyDefault: del(),
    newZQDefaultTpl: get({ id: 'new' }),
    createZQDefaultTpl: post({ dealer_id: '@dealer_id', resource: '@resource' }),
    getZQDefaultsTpl: get<Open[]>(undefined, { list: true }),
    updateZQDefaultTpl: put<Open[]>({ dealer_id: '@dealer_id', resource: '@resource' }, { list: true }),
    destroyZQDefaultTpl: del(),
  },
});

export const ProgrammingTemplateAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/:resource/:id',
  actions: {
    newProgTpl: get({ id: 'new' }),
    createProgTpl: post({ dealer_id: '@dealer_id', resource: '@resource' }),
    getProgTpls: get<Open[]>(undefined, { list: true }),
    updateProgTpl: put<Open[]>({ dealer_id: '@dealer_id', resource: '@resource' }, { list: true }),
    destroyProgTpl: del(),
  },
});

export const PricingAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/DealerCharges/list/:dealer_id',
  actions: {
    getPricing: get(),
  },
});

/** The models and versions that there are definitions for, by file; later files hold over earlier ones. */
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
    get: get(),
    highestVersion: get({ route: 'HighestVersion' }),
    options: get<PanelDefOptions>({ route: 'Options' }),
  },
});

export const DealerInvoicesApi = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/DealerInvoices/:type/:dealer_id/:dealer_code/:invoice_number',
  actions: {
    getInvoices: get<Open[]>(undefined, { list: true }),
  },
});

export const DealerDashboardAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/DealerDashboard/:action/:dealer_id',
  actions: {
    getDealerInformationData: get({ action: 'DealerInformation' }),
    getDealerLevelData: get<Open[]>({ action: 'DealerLevels' }, { list: true }),
    getMonthlySalesHistoryData: get<Open[]>({ action: 'MonthlySalesHistory' }, { list: true }),
    getTopTenProductsPurchasedData: get({ action: 'TopProducts' }),
    getSalesOverviewData: get({ action: 'SalesOverview' }),
    getVelsorStatsData: get({ action: 'VelsorStats' }),
    getNewProductsData: get<Open[]>({ action: 'NewProducts' }, { list: true }),
    getDoorsTotal: get({ action: 'TotalDoors' }),
  },
});

/** An announcement of the maker to all dealers. */
export interface NewsItem {
  id: number;
  title: string;
  /** Markup. */
  message: string;
  image_url: string | null;
  news_link: string | null;
  /** It is current between the two. */
  start_date: string;
  end_date: string;
  category: string;
  created_at: string;
  /** It is shown as a warning. */
  alert: boolean;
}

export const NewsItems = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/NewsItems/:news_item_id',
  actions: {
    post: post<Open, Partial<NewsItem>>(),
    getAll: get<NewsItem[]>(undefined, { list: true }),
    getItem: get<NewsItem>(),
    put: put<Open, Partial<NewsItem>>({ news_item_id: '@id' }),
    delete: del(),
  },
});
