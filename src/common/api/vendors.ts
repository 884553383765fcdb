import { get, type Open, patch, post, resource } from './resource';

/** A dealer's link to outside business software. */
export interface Integration {
  Id: number;
  /** Compared without regard to letter case. */
  ServiceType: string;
  DealerId: number;
  Active: boolean;
}

export const IntegrationV1API = resource({
  base: 'integrationUrl',
  path: '/api/v1/:endpoint/:method/:integrationId',
  actions: {
    getParts: get<Open[]>({ endpoint: 'parts', method: 'search' }, { list: true }),
    updateParts: post({ endpoint: 'parts', method: 'updateParts' }),
    updatePreferences: patch({ endpoint: 'preferences' }),
    getIntegration: get({ endpoint: 'integrations', method: 'search' }),
    getAllDealerIntegrations: get<Integration[]>(
      { endpoint: 'integrations', method: 'dealerIntegrations' },
      { list: true },
    ),
    createIntegration: post({ endpoint: 'integrations' }),
    updateIntegration: patch({ endpoint: 'integrations' }),
  },
});

export const SedonaIntegrationV1API = resource({
  base: 'integrationUrl',
  path: '/api/v1/Sedona/:method',
  actions: {
    getVersion: get({ method: 'version' }),
    getParts: get<Open[]>({ method: 'parts' }, { list: true }),
    getCustomerTypes: get<Open[]>({ method: 'customertypes' }, { list: true }),
    getTerms: get<Open[]>({ method: 'terms' }, { list: true }),
    getBranches: get<Open[]>({ method: 'branches' }, { list: true }),
    getSystemTypes: get<Open[]>({ method: 'systemtypes' }, { list: true }),
  },
});
