import { PROPS } from '@/common/config/props';
import { get, type Open, post, resource } from './resource';

export const LicenseManagementV2API = resource({
  base: 'simsUrl',
  path: '/licenses/find_by_dealer_code/:dealer_code',
  defaults: () => ({ username: PROPS.simsLogin, password: PROPS.simsPassword, json: 1 }),
  actions: {
    find_by_dealer_code: get<Open[]>(undefined, { list: true, headers: () => ({ Accept: 'application/json' }) }),
  },
});

export const PlanManagementV1API = resource({
  base: 'simsUrl',
  path: '/v1/:plan/',
  defaults: () => ({ username: PROPS.simsLogin, password: PROPS.simsPassword, json: 1 }),
  actions: {
    text_plans: get<Open[]>(
      { plan: 'text_plans' },
      { list: true, headers: () => ({ Accept: 'application/json, text/plain' }) },
    ),
  },
});

export const PlanManagementV2API = resource({
  base: 'simsUrl',
  path: '/v2/:plan/',
  defaults: () => ({ username: PROPS.simsLogin, password: PROPS.simsPassword, json: 1 }),
  actions: {
    rate_plans: get<Open[]>({ plan: 'rate_plans' }, { list: true, headers: () => ({ Accept: 'application/json' }) }),
  },
});

export const SimManagementV1API = resource({
  base: 'simsUrl',
  path: '/sims/:find/:activate/:modify/:deactivate/:history/:log/:sim_id',
  defaults: () => ({ username: PROPS.simsLogin, password: PROPS.simsPassword, json: 1 }),
  actions: {
    activate: post({ activate: 'activate' }, { headers: () => ({ Accept: 'application/json' }) }),
    modify: post({ modify: 'modify' }, { headers: () => ({ Accept: 'application/json' }) }),
    deactivate: post({ deactivate: 'deactivate' }, { headers: () => ({ Accept: 'application/json' }) }),
    history: get({ history: 'history' }, { headers: () => ({ Accept: 'application/json' }) }),
    log: get<Open[]>({ log: 'log' }, { list: true, headers: () => ({ Accept: 'application/json' }) }),
  },
});

export const SimManagementV2API = resource({
  base: 'simsUrl',
  path: '/v2/sims/:search',
  defaults: () => ({ username: PROPS.simsLogin, password: PROPS.simsPassword, json: 1 }),
  actions: {
    search: get({ search: 'search' }, { headers: () => ({ Accept: 'application/json' }) }),
  },
});

export const VerizonV2API = resource({
  base: 'simsUrl',
  path: '/v1/vadivu/device_service/get_device_information',
  defaults: () => ({ username: PROPS.simsLogin, password: PROPS.simsPassword, json: 1 }),
  actions: {
    get_device_information: post(
      { device_identifier: '@device_identifier', device_identifier_kind: '@device_identifier_kind' },
      { headers: () => ({ Accept: 'application/json' }) },
    ),
  },
});

export const VerizonV2ConnectionsAPI = resource({
  base: 'simsUrl',
  path: '/v1/vadivu/device_service/get_device_connection_history',
  defaults: () => ({ username: PROPS.simsLogin, password: PROPS.simsPassword, json: 1 }),
  actions: {
    get_device_connections: post(
      {
        device_identifier: '@device_identifier',
        device_identifier_kind: '@device_identifier_kind',
        start_date: '@start_date',
        end_date: '@end_date',
      },
      { headers: () => ({ Accept: 'application/json' }) },
    ),
  },
});
