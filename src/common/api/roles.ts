import type { UserRecord } from './people';
import type { TroubleFlags } from './report-rows';
import { ask, del, get, type UntypedRecord, patch, post, put, resource } from './resource';
import type { RoleKey } from './role-keys';

type NewRole = Omit<CustomRole, 'id'>;

type Holders = { user: Pick<UserRecord, 'id'> }[];

export const CustomRolesAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/dealers/:dealer_id/roles/:role_id/:action/:data_type/:data_id/:data_type_2/:data_id_2/:action_2/:auth_id',
  actions: {
    new: get<NewRole>({ role_id: 'new' }),
    create: post<CustomRole, NewRole>(),
    update: put<CustomRole, CustomRole>(),
    destroy: del(['dealer_id', 'role_id']),
    getRoles: get<CustomRole[]>(undefined, { list: true }),
    getRole: get<CustomRole>(),
    getTimeZones: get<TimeZone[]>({ data_type: 'timezones' }, { list: true }),
    getRoleOfUser: get<CustomRole>({ data_type: 'users' }),
    getRoleAssignees: get<{ user: UserRecord }[]>({ action: 'list', data_type: 'users' }, { list: true }),
    assignRoleToUsers: put<UntypedRecord, Holders>({ action: 'add', data_type: 'users' }),
    removeRoleFromUsers: put<UntypedRecord, Holders>({ action: 'remove', data_type: 'users' }),
    newTime: get<RoleTime>({ data_type: 'times', data_id: 'new' }),
    createTime: post<RoleTime, RoleTime>({ data_type: 'times' }),
    updateTime: put<RoleTime, RoleTime>({ data_type: 'times' }),
    destroyTime: del(['dealer_id', 'role_id', 'data_id'], { data_type: 'times' }),
    claimSystem: put({ data_type: 'customers', data_type_2: 'panels', action_2: 'claim' }),
    claimedSystems: get<{ panel_id: number }[]>(
      { data_type: 'users', data_type_2: 'panels', action_2: 'claims' },
      { list: true },
    ),
  },
});

/**
 * The dashboard's filters for systems: by checked values, and by troubles that a system must have ("1") or must not
 * have ("0").
 */
export type MapFilters = Partial<
  Record<'hardware_model' | 'comm_type' | 'carrier', Record<string, boolean>> & Record<keyof TroubleFlags, '0' | '1'>
>;

/** A user's settings of the site's dashboard. */
export interface UserSettings {
  showMap: boolean;
  mapFilters: MapFilters;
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
    updateUserSettings: patch<UntypedRecord, UserSettings>({
      dealer_id: '@dealer_id',
      app_type: '@app_type',
      concept: 'PersonAppSettings',
      person_id: '@person_id',
    }),
  },
});

/** Any other answer means that the address is in the list. */
const DENIALS = ['false', 'null', ''];

export const IpCheckerAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Velsor/Checklist/:dealer_id_ip_address_base64',
  actions: {
    isIpValid: ask<boolean, { id: string }>(
      { dealer_id_ip_address_base64: '@id' },
      { read: (text) => !DENIALS.includes(text.replaceAll('"', '').trim()) },
    ),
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
    destroyWhitelistIP: del(undefined, { route: 'AddressId' }),
  },
});

/** One weekday on which a custom role may be used. */
export interface RoleTime {
  id: number;
  user_auth_id: number;
  /** 1 is Sunday. */
  day_of_week: number;
  /** HH:MM:SS in the local time of the person with the role. */
  start_time: string;
  end_time: string;
}

/** A custom role: a set of rights that a dealer defines for its people. */
export interface CustomRole {
  id: number;
  dealer_id: number;
  name: string;
  description: string | null;
  /** 1: technician, 3: custom. */
  parent_user_auth_id: 1 | 3;
  time_zone: string | null;
  use_dst: boolean;
  /** A system must be claimed before it is opened. */
  limit_entity: boolean;
  user_auth_permissions: Partial<Record<RoleKey, boolean>>;
  user_auth_times: RoleTime[];
}

/** The current difference to UTC, in hours. */
export interface TimeZone {
  name: string;
  current_utc_offset: number;
}

/** An address from which the site may be used. */
export interface AllowedAddress {
  Id: number;
  DealerId: number;
  IpAddress: string;
  Description: string | null;
}
