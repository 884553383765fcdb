import type { Id } from './odata';
import type { UserRecord } from './people';
import { del, get, type Open, post, put, resource } from './resource';

/** What speaks for a customer's staying one. */
export interface ScoreCriteria {
  customer_age: boolean;
  app_enabled: boolean;
  app_users: boolean;
  video_enabled: boolean;
  zwave_enabled: boolean;
  door_enabled: boolean;
  cell_enabled: boolean;
  video_verification: boolean;
}

/** What the dealer offers for a referral, to both sides. */
export interface ReferralTemplate {
  Id: number;
  DealerId: number;
  /** Missing on one that was never stored. */
  CreatedAt?: string;
  CustomerMessage: string;
  ReferredToMessage: string;
  HasPhoto: boolean;
  PhotoLinkSrc: string | null;
}
/** Somebody whom a customer told about the dealer. */
export interface Referral {
  Id: number;
  DealerId: number;
  CreatedAt: string;
  ReferredToName: string;
  ReferredToEmail: string | null;
  ReferredToPhone: string | null;
  /** None counts as "App". */
  ReferralType: 'Email' | 'App' | null;
  /** The campaign of the e-mail: "VideoDoorbell". */
  CampaignType: string | null;
  ReferredByNameOrEmail: string;
  ReferredByCustomerId: number | null;
  CustomerMessage: string;
  ReferredToMessage: string;
  /** The dealer is done with it. */
  Redeemed: boolean;
}

/** A place, and the miles around it. */
export interface NearestCustomersQuery {
  Distance: number;
  Latitude: number;
  Longitude: number;
}
/** A system near by. */
export interface NearCustomer {
  /** The system's. */
  id: number;
  customer_id: number;
  name: string;
  /** Miles. */
  DistanceFromInput: number;
}

/** Where a technician's phone was. */
export interface TechPoint {
  Latitude: number;
  Longitude: number;
  /** The time on the phone, without a zone. */
  DeviceLocalTime: string;
}
export interface LiveTech {
  TechLocation: TechPoint & { UserId: number };
  UserImageUrl: string | null;
}
export interface TechDay {
  TechLocations: TechPoint[];
  Stops: (TechPoint & {
    Id: number;
    /** Milliseconds. */
    Duration: number;
    CustomerList: { name: string }[];
  })[];
}

/** A job for a technician at a customer's system. */
export interface ServiceRequest {
  Id: number;
  DealerId: number;
  /** A person, not a login. */
  TechnicianId: number | null;
  TechnicianName: string;
  TechnicianEmail: string | null;
  ControlSystemId: number;
  ControlSystemName: string;
  /** In one line. */
  ControlSystemCustomerAddress: string;
  ControlSystemAddress1: string | null;
  ControlSystemAddress2: string | null;
  ControlSystemCity: string | null;
  ControlSystemState: string | null;
  ControlSystemZip: string | null;
  CustomerId: number;
  CustomerName: string;
  CustomerPhoneNumber: string | null;
  CustomerEmail: string | null;
  PanelHardwareModel: string | null;
  PanelSoftwareVersion: string | null;
  PanelAccountNumber: string | null;
  RequestCreatedByName: string;
  Type: 'service' | 'install';
  Status: 'open' | 'closed' | 'completed';
  StartDate: string;
  ClosedDate: string | null;
  CompletedDate: string | null;
  /** Markup. */
  Notes: string | null;
}

/** What a technician wrote down about a system. */
export interface Note {
  Id: number;
  ControlSystemId: number;
  Title: string;
  Body: string;
  CreatorUserId: number;
  CreatorFirstName: string;
  CreatorLastName: string;
  CreatorEmailAddress: string;
  CreatorImageUUID: string | null;
  CreatedAt: string;
}

/** A system that took the place of another maker's, for a rebate. */
export interface CompetitorUpgrade {
  ControlSystemId: number;
  CompetitorName: string;
  /** No two systems have the same. */
  CompetitorCellId: string;
}
export interface CompetitorUpgradeAudit extends CompetitorUpgrade {
  DealerName: string;
  SystemName: string;
  CustomerId: number;
}

/** A visit at which a panel gets a new modem. */
export interface ScheduledUpgrade {
  Id: number;
  CustomerId: number;
  CustomerName: string;
  PanelId: number;
  PanelName: string;
  ScheduleDate: string;
  SimCarrier: string;
  SoftwareVersion: string;
}
export interface ChosenCustomer {
  DealerId: number;
  CustomerId: number;
}
/** When a dealer's customers may have their modems changed. */
export interface ModemUpgradeSettings {
  DealerId: number;
  /** "mon,tue," */
  DaysAvailable: string;
  /** "9,13," */
  HoursAvailable: string;
  MaxPerSlot: number;
  Email: string;
  UseStandardMessage: boolean;
  CustomMessage: string | null;
}
export interface UnavailableDate {
  Id: number;
  DealerId: number;
  UnavailableDate: string;
}

export const CustomerScoreAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/customerscore/:customer_id',
  actions: {
    getScore: get<ScoreCriteria>(),
  },
});

export const CustomerEngagementAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/:type',
  actions: {
    requestCount: post({ dealer_id: '@dealer_id', type: 'CustomerEngagementEmails/count' }),
    requestLastSentDates: get<Open[]>({ type: 'CustomerEngagementEmails/dates' }, { list: true }),
  },
});

export const CustomerReferralTplAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/:type/:Dealers/:dealer_id/:id',
  actions: {
    getExistingTpl: get<ReferralTemplate>({ type: 'ReferralTemplates', Dealers: 'Dealers' }),
    createReferralTpl: post<ReferralTemplate, Partial<ReferralTemplate>>({ type: 'ReferralTemplates' }),
    changeReferralTpl: put<ReferralTemplate, Partial<ReferralTemplate>>({ type: 'ReferralTemplates', id: '@id' }),
    getCustomerReferral: get<Referral[]>({ type: 'Referrals', Dealers: 'Dealers' }, { list: true }),
    deleteCustomerReferral: del({ type: 'Referrals' }),
    changeCustomerReferral: put<Open, Referral>({ type: 'Referrals', id: '@id' }),
    getCustomerReferralsCount: get<{ unredeemed: number }>({ type: 'Referrals', Dealers: 'Dealers', id: 'Data' }),
  },
});

export const FindNearestCustomerAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealer/:dealer_id/NearestCustomers',
  actions: {
    findNearestCustomer: post<NearCustomer[], NearestCustomersQuery>({ dealer_id: '@dealer_id' }, { list: true }),
  },
});

export const GeoLocationAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/:type/',
  actions: {
    requestLatLong: post<
      { Latitude: number; Longitude: number },
      { Address: string; PostalCode: string; Country: string }
    >({ type: 'Geolocation' }),
  },
});

export const MoveSystemToCustomerAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/ControlSystem/Move',
  actions: {
    moveSystem: post<Open, { controlSystemId: Id; oldCustomerId: Id; newCustomerId: Id; dealerId?: Id }>(),
  },
});

export const NearestTechAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/TechLocations/NearestTech/Dealer/:dealer_id/Panel/:panel_id',
  actions: {
    getTechs: get<Partial<UserRecord>>(),
  },
});

export const TechTrackingAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/TechLocations/:stops/:option/:date/:dealer/:dealer_id/:user/:user_id',
  actions: {
    sendTechLocation: post({ dealer: 'Dealer', dealer_id: '@dealer_id' }),
    getLiveTechLocations: get<LiveTech[]>({ option: 'Live', dealer: 'Dealer' }, { list: true }),
    getSingleTechLocations: get<TechDay>({ dealer: 'Dealer', user: 'User' }),
    getSingleTechStops: get({ stops: 'Stops', user: 'User' }),
    getSingleTechHistoryLocations: get<TechDay>({ option: 'Date', dealer: 'Dealer', user: 'User' }),
    getSingleTechHistoryStops: get({ stops: 'Stops', option: 'Date', user: 'User' }),
  },
});

export const ServiceRequestAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/ServiceRequests/:type/:dealer_id/:technician_id/:request_id',
  actions: {
    createServiceRequest: post<ServiceRequest, Partial<ServiceRequest>>(),
    getDealerServiceRequest: get<ServiceRequest[]>({ type: 'dealers' }, { list: true }),
    getTechServiceRequest: get<ServiceRequest[]>({ type: 'technicians' }, { list: true }),
    getServiceRequestById: get<ServiceRequest>(),
    editServiceRequest: put<ServiceRequest, ServiceRequest>({ request_id: '@request_id' }),
    deleteServiceRequest: del(),
  },
});

export const ControlSystemNotesAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/ControlSystemNotes/:noteId/:controlSystemRoute/:controlSystemId/:newRoute',
  actions: {
    getNotes: get<Note[]>({ controlSystemRoute: 'ControlSystems' }, { list: true }),
    getNote: get<Note>(),
    update: put<Open, Note>(),
    create: post<Open, Partial<Note>>(),
    destroy: del(),
    getNewNoteTemplate: get<Note>({ controlSystemRoute: 'ControlSystems', newRoute: 'NewNoteTemplate' }),
  },
});

export const CamerasInAlarmAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/vv/:dealer_id/id/:control_system_id',
  actions: {
    getCamsInAlarm: get<{ cameras: Open[] }>(),
  },
});

export const CompetitorUpgradeAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/CompetitorUpgrades/Dealer/:dealer_id/ControlSystem/:control_system_id/:action/:CompetitorUpgradeId',
  actions: {
    getCompUpgrade: get<CompetitorUpgrade>(),
    sendRebateInfo: post<CompetitorUpgrade, CompetitorUpgrade>({ dealer_id: '@dealer_id' }),
    changeRebateInfo: put<CompetitorUpgrade, CompetitorUpgrade>({
      dealer_id: '@dealer_id',
      control_system_id: '@control_system_id',
    }),
    deleteRebateInfo: del({ action: 'Upgrade' }),
  },
});

export const CompetitorUpgradeAuditAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/CompetitorUpgrades',
  actions: {
    getCompUpgrades: get<CompetitorUpgradeAudit[]>(undefined, { list: true }),
  },
});

export const ModemScheduledUpgradesAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealers/:dealer_id/ModemScheduledUpgrades/:type/:panel/:panel_id/:id',
  actions: {
    getScheduledUpgradesForDealer: get<ScheduledUpgrade[]>(undefined, { list: true }),
    deleteScheduledUpgradeForDealer: del(),
  },
});

export const ModemUpgradeCustomersAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealers/:dealer_id/:Type/:Select',
  actions: {
    getModemUpgradeCustomers: get<ChosenCustomer[]>({ Type: 'ModemUpgradeCustomers' }, { list: true }),
    getModemUpgradeQualifiedCustomers: get<{ id: number; dealer_id: number; name: string }[]>(
      { Type: 'ModemUpgrade', Select: 'QualifiedCustomers' },
      { list: true },
    ),
    batchCreateModemUpgradeCustomers: put<Open, ChosenCustomer[]>({ Type: 'ModemUpgradeCustomers', Select: 'Select' }),
  },
});

export const ModemUpgradeSettingsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealers/:dealer_id/ModemUpgradeSettings',
  actions: {
    getModemUpgradeSettings: get<ModemUpgradeSettings>(),
    createModemUpgradeSettings: post<ModemUpgradeSettings, ModemUpgradeSettings>({ dealer_id: '@DealerId' }),
    updateModemUpgradeSettings: put<ModemUpgradeSettings, ModemUpgradeSettings>({ dealer_id: '@DealerId' }),
  },
});

export const ModemUpgradeStatsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/ModemUpgrade/Statistics',
  actions: {
    getModemUpgradeStats: get<{ CustomersEnabledCount: number; CustomersWhoScheduledCount: number }>(),
  },
});

export const ModemUpgradeUnavailableDatesAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealers/:dealer_id/ModemUpgradeUnavailableDates/:Select',
  actions: {
    getModemUpgradeUnavailableDates: get<UnavailableDate[]>(undefined, { list: true }),
    batchCreateModemUpgradeUnavailableDates: put<Open, { SelectedDate: string }[]>({ Select: 'Select' }),
  },
});

/** A cellular modem that was sold to the dealer. */
export interface Modem {
  Id: number;
  Carrier: string | null;
  Msisdn: string | null;
  Sim: string | null;
  Model: string | null;
  /** "LTE", or an older network that is about to end. */
  Radio: string;
  ShipDate: string;
  LastTransmitDate: string | null;
  Description: string | null;
  /** Null: it is in no system. */
  ControlSystemId: number | null;
  CustomerId: number | null;
}

export const DealerModemApi = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Modems/List/:dealer_id',
  actions: {
    getModems: get<Modem[]>(undefined, { list: true }),
  },
});
