/*
 * Turns rows of the dealer's customer list into candidates for an update, or into undefined if a
 * panel does not qualify. Two separate paths share the helpers for version, serial number and
 * build day. `outdated` finds the build in a catalogue at once, whereas `special` only judges the
 * panel and `specialFor` finds the build later among that panel's offers. Days are compared as
 * yyyy-MM-dd text, which sorts in the order of time. Nothing here sends a request or keeps state.
 */
import type { CustomerListRow } from '@/common/api/report-rows';
import type { PanelFirmware } from '@/common/api/updates';
import { REMOTE_UPDATE_VERSIONS } from '@/common/config/first-versions';
import { isCommunicator, isZNFamily, isZQ580Family } from '@/common/config/panel-models';
import { date } from '@/common/filters/dates';
import { control_system_comm_type, control_system_hardware_model, versionOf } from '@/common/filters/systems';
import { parsePanelDate } from '@/common/lib/dates';
import { firmwareText, type Installed, isOfLine } from '@/common/updates/firmware';
import type { Updatable } from './update-run';

// Decides which of a dealer's systems can be updated, and to which firmware.

/** The first versions that can be updated remotely: of small panels, and of large ones on a cellular network. */
const FIRST_VERSION = { small: 123, cell: 112 };
/**
 * On these connections a large panel qualifies whatever its version. `cell` is missing because it
 * has a minimum version.
 */
const NETWORKS = ['persistent', 'persistent_w_cell_backup', 'network'];
/**
 * Serial numbers are hexadecimal. A missing or empty one gives NaN, and since comparisons with NaN
 * are false, such a panel does not count as new enough.
 */
const serialOf = (text: string | null) => parseInt(text ?? '', 16);

/**
 * Null becomes 0, which lies below each of the minimum versions.
 */
const versionIn = (system: CustomerListRow) => Number(system.panel_software_version);
/** Older hardware has no memory for a second firmware beside the running one. */
const isNewEnough = ({ panel_serial_number: serial }: CustomerListRow) =>
  serialOf(serial) >= serialOf(REMOTE_UPDATE_VERSIONS.ZN_MIN_SERIAL);

/**
 * Brings a row into the form that the firmware helpers take. The modifier is trimmed, so that a
 * single space means no modifier.
 */
const installedIn = (system: CustomerListRow): Installed & Parameters<typeof versionOf>[0] => ({
  arming_system: system.panel_arming_system,
  software_version: String(system.panel_software_version ?? ''),
  software_version_modifier: system.panel_software_version_modifier?.trim() ?? '',
  software_date: system.panel_software_date,
});

/**
 * False without a build day, so a panel of unknown age is offered nothing. For example, 10-04-21
 * becomes 2021-10-04 and sorts before 2022-06-13. A panel built on the given day itself is not
 * older.
 */
const isBuiltBefore = ({ panel_software_date: built }: CustomerListRow, day: string): boolean =>
  Boolean(built) && date(parsePanelDate(built), 'yyyy-MM-dd') < day;

/**
 * The panel id is asserted, not checked: a system without a panel must be ruled out before this is
 * called.
 */
const namesOf = (system: CustomerListRow): Omit<Updatable, 'PanelVersion'> => ({
  SystemName: system.control_system_name,
  CustomerName: system.customer_name,
  PanelId: system.panel_id!,
});

// ---- To the newest firmware -----------------------------------------------------------------------------------------

export interface Outdated extends Updatable {
  readonly PanelModel: string;
  readonly PanelConnType: string;
  readonly UpdateVersion: string;
  /**
   * The build that was found, kept so that the order installs what the list showed.
   */
  readonly firmware: PanelFirmware;
}

/**
 * Small panels and communicators need both a minimum version and a minimum serial number. For the
 * large family the connection decides: version 111 qualifies on `network` but not on `cell`, and
 * 112 on both. Other models are refused.
 */
function isSupported(system: CustomerListRow): boolean {
  const { panel_hardware_model: model, panel_comm_type: connection } = system;
  if (isZNFamily(model) || isCommunicator(model))
    return versionIn(system) >= FIRST_VERSION.small && isNewEnough(system);
  if (!isZQ580Family(model)) return false;
  return NETWORKS.includes(connection ?? '') || (connection === 'cell' && versionIn(system) >= FIRST_VERSION.cell);
}

/** Finds the newer firmware for a system. In the catalogue, the one to install stands before older ones. */
export const outdated =
  (catalogue: readonly PanelFirmware[]) =>
  (system: CustomerListRow): Outdated | undefined => {
    if (!isSupported(system)) return undefined;
    const { panel_hardware_model: model } = system;
    const installed = installedIn(system);
    // Only the first match counts. If it fails the checks below, no later build is tried.
    const firmware = catalogue.find((one) => one.model === model && isOfLine(installed, one));
    // An equal version passes, because an earlier build of the same version can still be replaced.
    // Only a panel that is ahead of the catalogue stops here.
    if (!firmware || versionIn(system) > firmware.version) return undefined;
    // Read in UTC, so that the browser's time zone cannot shift the day of the build.
    if (!isBuiltBefore(system, date(firmware.code_date, 'yyyy-MM-dd', 'UTC'))) return undefined;
    return {
      ...namesOf(system),
      PanelModel: control_system_hardware_model(model!, system.panel_hardware_model_name),
      PanelConnType: control_system_comm_type(system.panel_comm_type),
      PanelVersion: versionOf(installed),
      UpdateVersion: firmwareText(firmware),
      firmware,
    };
  };

// ---- To the version that keeps modems from hanging ------------------------------------------------------------------

export const SPECIAL = { from: 172, version: 182, day: '2018-11-14' } as const;

/**
 * Carries `installed` along, because the build is looked up only when the order is due and has to
 * match the panel's line then.
 */
export interface Special extends Updatable {
  readonly PanelModel: string;
  readonly PanelSoftwareDate: string;
  readonly installed: Installed;
}

/**
 * Both ends of the range count. 182 itself is included because it has an earlier build: a panel
 * with the one from 05-08-18 is meant, one with that from 11-14-18 is not.
 */
export function special(system: CustomerListRow): Special | undefined {
  const { panel_hardware_model: model, panel_software_date } = system;
  const version = versionIn(system);
  const isMeant = isZNFamily(model) && version >= SPECIAL.from && version <= SPECIAL.version;
  if (!isMeant || !isNewEnough(system) || !isBuiltBefore(system, SPECIAL.day)) return undefined;
  return {
    ...namesOf(system),
    PanelModel: control_system_hardware_model(model!, system.panel_hardware_model_name),
    PanelVersion: String(system.panel_software_version),
    PanelSoftwareDate: panel_software_date!,
    installed: installedIn(system),
  };
}
/** Exactly this build, in the panel's own line of firmware. */
export const specialFor = ({ installed }: Special, offers: readonly PanelFirmware[]): PanelFirmware | undefined =>
  offers.find(
    (one) =>
      one.version === SPECIAL.version &&
      date(one.code_date, 'yyyy-MM-dd', 'UTC') === SPECIAL.day &&
      isOfLine(installed, one),
  );
