import { del, get, type Open, post, put, resource } from './resource';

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

/** Has a system whose modem is about to lose its network. */
export interface QualifiedCustomer {
  id: number;
  dealer_id: number;
  name: string;
}
/** Is invited to choose a time. */
export interface ChosenCustomer {
  DealerId: number;
  CustomerId: number;
}

/** When a dealer's customers may have their modems changed. Created once, then changed. */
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
  /** The cloud's own. */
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
    deleteScheduledUpgradeForDealer: del(),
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
