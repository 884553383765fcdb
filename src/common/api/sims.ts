import { PROPS } from '@/common/config/props';
import { transport } from './http';
import { ask, get, type UntypedRecord, post, resource } from './resource';

/** A SIM, as the cellular service stores it. */
export interface Sim {
  /** The number that identifies it there: of the card, the modem or the phone line. */
  identifier: string;
  iccid?: string | null;
  imei?: string | null;
  msisdn?: string | null;
  carrier?: string | null;
  status_type: string;
  license?: { key: string | number } | null;
  created_at?: string;
  modem?: { standard?: { name: string } } | null;
  /** The plan's code, "-T" and the code of the SMS package. */
  rate_subplan?: string | null;
  rate_plan?: string | null;
}

export interface RatePlan {
  rate_plan: { value: string; display: string };
}
export interface TextPlan {
  text_plan: { value: string; display: string };
}

export interface SimChange {
  iccid: string;
  rate_subplan?: string;
  receiver: string | number;
  account: string | number;
  name: string;
  key?: string | number | null;
}
/** A refused change is also answered like this, with `success` false. */
export interface SimAnswer {
  success: boolean;
  error_message?: string;
}

export interface SimHistory {
  success: boolean;
  /** Contains the account and the panel's name in angle brackets. */
  description?: string;
  status?: string;
  receiver_number?: string;
  account_number?: string;
}
export interface SimLogLine {
  result: { description: string };
  account?: string;
  customer?: string;
}

/** Identifies a SIM at its carrier. */
export interface CarrierQuestion {
  device_identifier: string;
  device_identifier_kind: string;
}
export interface DeviceInformation {
  carrier_information: {
    carrier_information: { state: string };
  };
  last_connection_date: string;
  connected: boolean | string;
}
export interface ConnectionEvent {
  connection_event_attributes: {
    connection_event_attribute: { key: string; value: string }[];
  };
}

/**
 * Every call needs the service's own login. If a server in between adds that, calls contain the session token instead.
 */
const account = () => ({
  ...(PROPS.simsLogin
    ? { username: PROPS.simsLogin, password: PROPS.simsPassword }
    : { auth_token: transport.auth_token }),
  json: 1,
});
/** The service fails if `Accept` does not ask for JSON. */
const json = { headers: () => ({ Accept: 'application/json' }) };
const jsonList = { ...json, list: true };

export const LicenseManagementV2API = resource({
  base: 'simsUrl',
  path: '/licenses/find_by_dealer_code/:dealer_code',
  defaults: account,
  actions: {
    find_by_dealer_code: get<UntypedRecord[]>(undefined, jsonList),
  },
});

export const PlanManagementV1API = resource({
  base: 'simsUrl',
  path: '/v1/:plan/',
  defaults: account,
  actions: {
    text_plans: get<TextPlan[], 'identifier' | 'hardware_model'>(
      { plan: 'text_plans' },
      { list: true, headers: () => ({ Accept: 'application/json, text/plain' }) },
    ),
  },
});

export const PlanManagementV2API = resource({
  base: 'simsUrl',
  path: '/v2/:plan/',
  defaults: account,
  actions: {
    rate_plans: get<RatePlan[], 'identifier' | 'hardware_model'>({ plan: 'rate_plans' }, jsonList),
  },
});

export const SimManagementV1API = resource({
  base: 'simsUrl',
  path: '/sims/:find/:activate/:modify/:deactivate/:history/:log/:sim_id',
  defaults: account,
  actions: {
    activate: post<SimAnswer, SimChange>({ activate: 'activate' }, json),
    modify: post<SimAnswer, SimChange>({ modify: 'modify' }, json),
    deactivate: post<SimAnswer, SimChange>({ deactivate: 'deactivate' }, json),
    history: get<SimHistory, 'meid' | 'key'>({ history: 'history' }, json),
    log: get<SimLogLine[], 'id' | 'key'>({ log: 'log' }, jsonList),
  },
});

export const SimManagementV2API = resource({
  base: 'simsUrl',
  path: '/v2/sims/:search',
  defaults: account,
  actions: {
    search: get<{ sims: Sim[] }, 'sim_id' | 'identifier'>({ search: 'search' }, json),
  },
});

export const VerizonV2API = resource({
  base: 'simsUrl',
  path: '/v1/vadivu/device_service/get_device_information',
  defaults: account,
  actions: {
    get_device_information: ask<{ device_information?: DeviceInformation | null }, CarrierQuestion>(
      { device_identifier: '@device_identifier', device_identifier_kind: '@device_identifier_kind' },
      json,
    ),
  },
});

export const VerizonV2ConnectionsAPI = resource({
  base: 'simsUrl',
  path: '/v1/vadivu/device_service/get_device_connection_history',
  defaults: account,
  actions: {
    get_device_connections: ask<
      { device_connection_history?: { device_connection_event: ConnectionEvent[] } | null },
      CarrierQuestion & { start_date: string; end_date: string }
    >(
      {
        device_identifier: '@device_identifier',
        device_identifier_kind: '@device_identifier_kind',
        start_date: '@start_date',
        end_date: '@end_date',
      },
      json,
    ),
  },
});
