import { del, get, type UntypedRecord, post, put, resource } from './resource';

/** An appointment for replacing a panel's modem. */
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

/** A customer whose system has a modem for a network that will end. */
export interface QualifiedCustomer {
  id: number;
  dealer_id: number;
  name: string;
}
/** A customer who is invited to choose an appointment. */
export interface ChosenCustomer {
  DealerId: number;
  CustomerId: number;
}

/** A dealer's times for replacing modems. The record is created once and then updated. */
export interface ModemUpgradeSettings {
  DealerId: number;
  /** "mon,tue," */
  DaysAvailable: string;
  /** "9,13," */
  HoursAvailable: string;
  MaxPerSlot: number;
  Email: string;
  UseStandardMessage: boolean;
  /** At most 640 characters. */
  CustomMessage: string | null;
  DefaultMessage?: string | null;
  /** Set by the cloud. */
  CreatedAt?: string;
  UpdatedAt?: string;
  CreatedBy?: number;
  UpdatedBy?: number;
}

export interface UnavailableDate {
  Id: number;
  DealerId: number;
  UnavailableDate: string;
}

export const ModemScheduledUpgradesAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealers/:dealer_id/ModemScheduledUpgrades/:type/:panel/:panel_id/:id',
  actions: {
    getScheduledUpgradesForDealer: get<ScheduledUpgrade[]>(undefined, { list: true }),
    deleteScheduledUpgradeForDealer: del(['dealer_id', 'id']),
  },
});

export const ModemUpgradeCustomersAPI = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Dealers/:dealer_id/:Type/:Select',
  actions: {
    getModemUpgradeCustomers: get<ChosenCustomer[]>({ Type: 'ModemUpgradeCustomers' }, { list: true }),
    getModemUpgradeQualifiedCustomers: get<QualifiedCustomer[]>(
      { Type: 'ModemUpgrade', Select: 'QualifiedCustomers' },
      { list: true },
    ),
    batchCreateModemUpgradeCustomers: put<UntypedRecord, ChosenCustomer[]>({
      Type: 'ModemUpgradeCustomers',
      Select: 'Select',
    }),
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
    batchCreateModemUpgradeUnavailableDates: put<UntypedRecord, { SelectedDate: string }[]>({ Select: 'Select' }),
  },
});

/** A cellular modem that was sold to the dealer. */
export interface Modem {
  Id: number;
  Carrier: string | null;
  Msisdn: string | null;
  Sim: string | null;
  Model: string | null;
  /** "LTE", or an older network that will end. */
  Radio: string;
  ShipDate: string;
  LastTransmitDate: string | null;
  Description: string | null;
  /** Null if the modem is in no system. */
  ControlSystemId: number | null;
  CustomerId: number | null;
}

export const DealerModemApi = resource({
  base: 'dealerApiUrl',
  path: '/api/v1/Modems/List/:dealer_id',
  actions: {
    getModems: get<Modem[], 'type'>(undefined, { list: true }),
  },
});
