import { get, type UntypedRecord, patch, post, resource } from './resource';

/** A dealer's link to outside business software. */
export interface Integration {
  Id: number;
  /** Compared without regard to letter case. */
  ServiceType: string;
  DealerId: number;
  Active: boolean;
}

/** A dealer's settings for its link to Sedona. */
export interface IntegrationPreference {
  IntegrationId: number;
  /** Addresses with commas between them. */
  NotificationEmailAddress: string | null;
  SedonaApiUrl: string | null;
  /** `user:password` in Base64. The cloud sends a placeholder instead. Sending that back means "unchanged". */
  SedonaApiAuthToken: string | null;
  TypeCode: string | null;
  TermCode: string | null;
  BranchCode: string | null;
  SystemCode: string | null;
}

/** The number of one of the dealer's items in the other software. */
export interface IntegrationPart {
  IntegrationId: number;
  /** For the dealer's own items, their title. */
  PartNumber: string;
  IntegrationPartNumber: string;
  Description: string;
  Active: boolean;
}

export const IntegrationV1API = resource({
  base: 'integrationUrl',
  path: '/api/v1/:endpoint/:method/:integrationId',
  actions: {
    getParts: get<IntegrationPart[], 'id' | 'searchType'>({ endpoint: 'parts', method: 'search' }, { list: true }),
    updateParts: post<UntypedRecord, IntegrationPart[]>({ endpoint: 'parts', method: 'updateParts' }),
    updatePreferences: patch<IntegrationPreference, IntegrationPreference>({ endpoint: 'preferences' }),
    getIntegration: get<{ IntegrationPreference?: IntegrationPreference }, 'dealerId' | 'serviceType'>({
      endpoint: 'integrations',
      method: 'search',
    }),
    getAllDealerIntegrations: get<Integration[], 'dealerId'>(
      { endpoint: 'integrations', method: 'dealerIntegrations' },
      { list: true },
    ),
    createIntegration: post<Integration, Omit<Integration, 'Id'>>({ endpoint: 'integrations' }),
    updateIntegration: patch<Integration, Integration>({ endpoint: 'integrations' }),
  },
});

export const SedonaIntegrationV1API = resource({
  base: 'integrationUrl',
  path: '/api/v1/Sedona/:method',
  actions: {
    getVersion: get<UntypedRecord, 'url' | 'sedonaAuthToken'>({ method: 'version' }),
    getParts: get<{ PartCode: string }[], 'integrationId'>({ method: 'parts' }, { list: true }),
    getCustomerTypes: get<{ TypeCode: string }[], 'integrationId'>({ method: 'customertypes' }, { list: true }),
    getTerms: get<{ TermCode: string }[], 'integrationId'>({ method: 'terms' }, { list: true }),
    getBranches: get<{ BranchCode: string }[], 'integrationId'>({ method: 'branches' }, { list: true }),
    getSystemTypes: get<{ SystemCode: string }[], 'integrationId'>({ method: 'systemtypes' }, { list: true }),
  },
});
