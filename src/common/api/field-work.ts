import { del, get, type Open, post, put, resource } from './resource';

export const CustomerScoreAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/customerscore/:customer_id',
  actions: {
    getScore: get(),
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
    getExistingTpl: get({ type: 'ReferralTemplates', Dealers: 'Dealers' }),
    createReferralTpl: post({ type: 'ReferralTemplates' }),
    changeReferralTpl: put({ type: 'ReferralTemplates', id: '@id' }),
    getCustomerReferral: get<Open[]>({ type: 'Referrals', Dealers: 'Dealers' }, { list: true }),
    deleteCustomerReferral: del({ type: 'Referrals' }),
    changeCustomerReferral: put({ type: 'Referrals', id: '@id' }),
    getCustomerReferralsCount: get({ type: 'Referrals', Dealers: 'Dealers', id: 'Data' }),
  },
});

export const FindNearestCustomerAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealer/:dealer_id/NearestCustomers',
  actions: {
    findNearestCustomer: post<Open[]>({ dealer_id: '@dealer_id' }, { list: true }),
  },
});

export const GeoLocationAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/:type/',
  actions: {
    requestLatLong: post({ type: 'Geolocation' }),
  },
});

export const MoveSystemToCustomerAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/ControlSystem/Move',
  actions: {
    moveSystem: post(),
  },
});

export const NearestTechAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/TechLocations/NearestTech/Dealer/:dealer_id/Panel/:panel_id',
  actions: {
    getTechs: get(),
  },
});

export const TechTrackingAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/TechLocations/:stops/:option/:date/:dealer/:dealer_id/:user/:user_id',
  actions: {
    sendTechLocation: post({ dealer: 'Dealer', dealer_id: '@dealer_id' }),
    getLiveTechLocations: get<Open[]>({ option: 'Live', dealer: 'Dealer' }, { list: true }),
    getSingleTechLocations: get({ dealer: 'Dealer', user: 'User' }),
    getSingleTechStops: get({ stops: 'Stops', user: 'User' }),
    getSingleTechHistoryLocations: get({ option: 'Date', dealer: 'Dealer', user: 'User' }),
    getSingleTechHistoryStops: get({ stops: 'Stops', option: 'Date', user: 'User' }),
  },
});

export const ServiceRequestAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/ServiceRequests/:type/:dealer_id/:technician_id/:request_id',
  actions: {
    createServiceRequest: post(),
    getDealerServiceRequest: get<Open[]>({ type: 'dealers' }, { list: true }),
    getTechServiceRequest: get<Open[]>({ type: 'technicians' }, { list: true }),
    getServiceRequestById: get(),
    editServiceRequest: put({ request_id: '@request_id' }),
    deleteServiceRequest: del(),
  },
});

export const ControlSystemNotesAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/ControlSystemNotes/:noteId/:controlSystemRoute/:controlSystemId/:newRoute',
  actions: {
    getNotes: get<Open[]>({ controlSystemRoute: 'ControlSystems' }, { list: true }),
    getNote: get(),
    update: put(),
    create: post(),
    destroy: del(),
    getNewNoteTemplate: get({ controlSystemRoute: 'ControlSystems', newRoute: 'NewNoteTemplate' }),
  },
});

export const CamerasInAlarmAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/vv/:dealer_id/id/:control_system_id',
  actions: {
    getCamsInAlarm: get(),
  },
});

export const CompetitorUpgradeAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/CompetitorUpgrades/Dealer/:dealer_id/ControlSystem/:control_system_id/:action/:CompetitorUpgradeId',
  actions: {
    getCompUpgrade: get(),
    sendRebateInfo: post({ dealer_id: '@dealer_id' }),
    changeRebateInfo: put({ dealer_id: '@dealer_id', control_system_id: '@control_system_id' }),
    deleteRebateInfo: del({ action: 'Upgrade' }),
  },
});

export const CompetitorUpgradeAuditAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/CompetitorUpgrades',
  actions: {
    getCompUpgrades: get<Open[]>(undefined, { list: true }),
  },
});

export const ModemScheduledUpgradesAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealers/:dealer_id/ModemScheduledUpgrades/:type/:panel/:panel_id/:id',
  actions: {
    getScheduledUpgradesForDealer: get<Open[]>(undefined, { list: true }),
    deleteScheduledUpgradeForDealer: del(),
  },
});

export const ModemUpgradeCustomersAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealers/:dealer_id/:Type/:Select',
  actions: {
    getModemUpgradeCustomers: get<Open[]>({ Type: 'ModemUpgradeCustomers' }, { list: true }),
    getModemUpgradeQualifiedCustomers: get<Open[]>(
      { Type: 'ModemUpgrade', Select: 'QualifiedCustomers' },
      { list: true },
    ),
    batchCreateModemUpgradeCustomers: put({ dealer_id: '@dealer_id', Type: 'ModemUpgradeCustomers', Select: 'Select' }),
  },
});

export const ModemUpgradeSettingsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealers/:dealer_id/ModemUpgradeSettings',
  actions: {
    getModemUpgradeSettings: get(),
    createModemUpgradeSettings: post({ dealer_id: '@dealer_id' }),
    updateModemUpgradeSettings: put({ dealer_id: '@dealer_id' }),
  },
});

export const ModemUpgradeStatsAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/ModemUpgrade/Statistics',
  actions: {
    getModemUpgradeStats: get(),
  },
});

export const ModemUpgradeUnavailableDatesAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealers/:dealer_id/ModemUpgradeUnavailableDates/:Select',
  actions: {
    getModemUpgradeUnavailableDates: get<Open[]>(undefined, { list: true }),
    batchCreateModemUpgradeUnavailableDates: put({ dealer_id: '@dealer_id', Select: 'Select' }),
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
