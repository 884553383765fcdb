/*
 * Translates the stored codes of a panel, its connections and its devices into words, and puts
 * together its firmware version. Most lookups answer "Unknown" for a code without an entry, but
 * the hardware model and the country code then return their input.
 */
import { isMissing } from '@/common/lib/model';
import type { CustomerListRow } from '@/common/api/report-rows';
import { isZNLPlus, isZNLTouch } from '@/common/config/panel-models';
import { wordsFor } from '@/common/lib/words-for';

const CONNECTIONS = {
  cell: 'Cellular',
  Cellular: 'Cellular',
  persistent: 'Snapwire',
  persistent_w_cell_backup: 'Snapwire + Cell Backup',
};
/**
 * The keys must be in lower case, because the input is lowered before it is looked up here.
 */
const CONNECTIONS_IN_ANY_CASE = {
  network: 'Network',
  snapwire: 'Snapwire',
  'snapwire + cell backup': 'Snapwire + Cell Backup',
};

/** Accepts the stored kind of connection, and also its name. */
export function control_system_comm_type(input: string | null | undefined): string {
  if (isMissing(input)) return '';
  // The exact spelling is tried first, then the lowered one. "NETWORK" is found as "network", but
  // "CELL" is "Unknown", because `cell` is only in the first table.
  return wordsFor(CONNECTIONS, input, wordsFor(CONNECTIONS_IN_ANY_CASE, input.toLowerCase(), 'Unknown'));
}

export function control_system_hardware_model<T extends string | null | undefined>(
  input: T,
  hardware_model_name?: string | null,
): T | string {
  if (!isZNLPlus(input)) return input;
  // The stored model is the same for both panels, so only the separate model name can tell them
  // apart. For other models that name is ignored: "ZN20" stays "ZN20" even with "ZNLtouch" beside
  // it.
  return isZNLTouch(hardware_model_name) ? 'ZNLtouch' : 'ZNLplus';
}

type Firmware = {
  [K in 'arming_system' | 'software_version' | 'software_version_modifier' | 'software_date']: string | null;
};
/**
 * Empty before the panel's first connection: until then its record has only the planned firmware. `arming_system` tells
 * whether it has connected.
 */
export function versionOf(panel: Firmware): string {
  if (!panel.arming_system) return '';
  const { software_version, software_version_modifier, software_date } = panel;
  // Missing parts leave no gap, and the brackets appear only with a date: version "212" and
  // modifier "B" alone give "212B".
  return `${software_version ?? ''}${software_version_modifier ?? ''}${software_date ? ` (${software_date})` : ''}`;
}
/** The number alone, in a row of a list. */
export const versionIn = (row: Partial<Pick<CustomerListRow, 'panel_arming_system' | 'panel_software_version'>>) =>
  (row.panel_arming_system && row.panel_software_version) || null;

/**
 * Null stands for the United States, while a code such as "44" is returned bare.
 */
export const control_system_country_code = (input: string | null | undefined): string =>
  wordsFor({ '': 'United States (+1)', '52': 'Mexico (+52)' }, input ?? '', input ?? '');

const PATH_KINDS = { '': 'None', W: 'WIFI', C: 'CID', D: 'DD', N: 'NET', L: 'CELL' };
export const comm_type = (input: unknown) => wordsFor(PATH_KINDS, input, 'Unknown');

export const comm_path_type = (input: unknown) => wordsFor({ P: 'Primary', B: 'Backup' }, input, 'Unknown');

const DEVICE_LINKS = { K: 'Keypad Bus', N: 'Network', W: 'Wireless' };
export const device_comm_type = (input: unknown) => wordsFor(DEVICE_LINKS, input, 'Unknown');

/**
 * The keys are matched as text, so the number 1 gives "Unknown" where "1" gives "Door".
 */
const DEVICE_KINDS = {
  '1': 'Door',
  '2': 'Fire',
  '3': 'Keypad',
  '4': 'Zone Expander',
  '5': 'Video Doorbell',
  '6': 'V-Plex',
};
export const device_type = (input: unknown) => wordsFor(DEVICE_KINDS, input, 'Unknown');

/** The state of a modem at its carrier. Only one carrier reports it. */
export function carrier_codes<T>(input: T, carrier: string | null | undefined, type?: string): T | string | undefined {
  // A part of the carrier's name is enough, in any case.
  if (!carrier?.toLowerCase().includes('verizon')) return undefined;
  // The input may be a boolean or a text, so both are compared as text.
  if (type === 'connected') return /true/i.test(String(input)) ? 'CONNECTED' : 'NOT CONNECTED';
  if (type === 'status') return input === 'active' ? 'Active' : 'Inactive';
  return input;
}
