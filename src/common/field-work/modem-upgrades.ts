/*
 * Passes calls for the modem upgrade program on to the API and returns its promises as they are.
 * There is no state, check or error handling in between, so a failed request reaches the caller
 * unchanged. Where a dealer id is given, it travels in the parameters object, apart from the data
 * to be saved.
 */
import {
  type ChosenCustomer,
  ModemScheduledUpgradesAPI,
  ModemUpgradeCustomersAPI,
  ModemUpgradeSettingsAPI,
  type ModemUpgradeSettings,
  ModemUpgradeStatsAPI,
  ModemUpgradeUnavailableDatesAPI,
} from '@/common/api/modems';
import type { Id } from '@/common/api/odata';

// The program in which a dealer's panels get new modems before their old networks end.

export const ModemScheduledUpgradesService = {
  getScheduledUpgradesForDealer: (dealer_id: Id) =>
    ModemScheduledUpgradesAPI.getScheduledUpgradesForDealer({ dealer_id }),
  // Both ids have the same type, so the compiler won't notice if they are swapped: the dealer
  // comes first, then the scheduled upgrade.
  deleteScheduledUpgradeForDealer: (dealer_id: Id, id: Id) =>
    ModemScheduledUpgradesAPI.deleteScheduledUpgradeForDealer({ dealer_id, id }),
};

export const ModemUpgradeCustomersService = {
  getModemUpgradeCustomers: (dealer_id: Id) => ModemUpgradeCustomersAPI.getModemUpgradeCustomers({ dealer_id }),
  getModemUpgradeQualifiedCustomers: (dealer_id: Id) =>
    ModemUpgradeCustomersAPI.getModemUpgradeQualifiedCustomers({ dealer_id }),
  /** Replaces the dealer's whole list. */
  batchCreateModemUpgradeCustomers: (customers: ChosenCustomer[], dealer_id: Id) =>
    ModemUpgradeCustomersAPI.batchCreateModemUpgradeCustomers(customers, { dealer_id }),
};

export const ModemUpgradeSettingsService = {
  /** Rejects with 404 if the dealer has none. */
  getModemUpgradeSettings: (dealer_id: Id) => ModemUpgradeSettingsAPI.getModemUpgradeSettings({ dealer_id }),
  // Takes no dealer id of its own, and neither does the update: the settings object is all that is
  // handed on.
  createModemUpgradeSettings: (settings: ModemUpgradeSettings) =>
    ModemUpgradeSettingsAPI.createModemUpgradeSettings(settings),
  updateModemUpgradeSettings: (settings: ModemUpgradeSettings) =>
    ModemUpgradeSettingsAPI.updateModemUpgradeSettings(settings),
};

export const ModemUpgradeUnavailableDatesService = {
  getModemUpgradeUnavailableDates: (dealer_id: Id) =>
    ModemUpgradeUnavailableDatesAPI.getModemUpgradeUnavailableDates({ dealer_id }),
  /** Replaces the dealer's whole list. */
  batchCreateModemUpgradeUnavailableDates: (dates: { SelectedDate: string }[], dealer_id: Id) =>
    ModemUpgradeUnavailableDatesAPI.batchCreateModemUpgradeUnavailableDates(dates, { dealer_id }),
};

/**
 * The only call here without arguments, so the caller can't narrow the figures to a dealer.
 */
export const ModemUpgradeStatsService = {
  getModemUpgradeStats: () => ModemUpgradeStatsAPI.getModemUpgradeStats(),
};
