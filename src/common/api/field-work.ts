import type { UserRecord } from './people';
import { ask, del, get, type UntypedRecord, post, put, resource } from './resource';

/** The dealer's reward for a referral, for both customers. */
export interface ReferralTemplate {
  Id: number;
  DealerId: number;
  /** Missing if the record was never saved. */
  CreatedAt?: string;
  CustomerMessage: string;
  ReferredToMessage: string;
  HasPhoto: boolean;
  PhotoLinkSrc: string | null;
}

/** A referral: somebody whom a customer has told about the dealer. */
export interface Referral {
  Id: number;
  DealerId: number;
  CreatedAt: string;
  ReferredToName: string;
  ReferredToEmail: string | null;
  ReferredToPhone: string | null;
  /** If it is missing, "App" is assumed. */
  ReferralType: 'Email' | 'App' | null;
  /** The campaign of the e-mail: "VideoDoorbell". */
  CampaignType: string | null;
  ReferredByNameOrEmail: string;
  ReferredByCustomerId: number | null;
  CustomerMessage: string;
  ReferredToMessage: string;
  /** The dealer has dealt with this referral. */
  Redeemed: boolean;
}

/** A position of a technician's phone. */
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

export interface TechStop extends TechPoint {
  Id: number;
  /** Milliseconds. */
  Duration: number;
  CustomerList: { name: string }[];
}

export interface TechDay {
  TechLocations: TechPoint[];
  Stops: TechStop[];
}

/** A job for a technician at a customer's system. */
export interface ServiceRequest {
  Id: number;
  DealerId: number;
  /** The id of a person, not of a login. Send an empty text for nobody. */
  TechnicianId: number | '' | null;
  TechnicianName: string;
  TechnicianEmail: string | null;
  ControlSystemId: number;
  ControlSystemName: string;
  /** The address in one line. */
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

/** The number of people that a campaign would reach. */
export interface CampaignCount {
  /** See `CUSTOMER_ENGAGEMENT_CAMPAIGN_TYPE`. */
  EmailCampaignType: number;
  Count: number;
}

/** When a campaign was last sent. Campaigns that were never sent are missing. */
export interface LastCampaign {
  EmailCampaignType: number;
  LastCampaignDateTime: string;
}

export const CustomerEngagementAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/:type',
  actions: {
    requestCount: ask<CampaignCount, Pick<CampaignCount, 'EmailCampaignType'>>({
      dealer_id: '@dealer_id',
      type: 'CustomerEngagementEmails/count',
    }),
    requestLastSentDates: get<LastCampaign[]>({ type: 'CustomerEngagementEmails/dates' }, { list: true }),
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
    deleteCustomerReferral: del(['id'], { type: 'Referrals' }),
    changeCustomerReferral: put<UntypedRecord, Referral>({ type: 'Referrals', id: '@id' }),
    getCustomerReferralsCount: get<{ unredeemed: number }>({ type: 'Referrals', Dealers: 'Dealers', id: 'Data' }),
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
    sendTechLocation: ask({ dealer: 'Dealer', dealer_id: '@dealer_id' }),
    getLiveTechLocations: get<LiveTech[]>({ option: 'Live', dealer: 'Dealer' }, { list: true }),
    getSingleTechLocations: get<TechDay, 'Date'>({ dealer: 'Dealer', user: 'User' }),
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
    deleteServiceRequest: del(['request_id']),
  },
});
