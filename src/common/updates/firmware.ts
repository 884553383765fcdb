import type { PanelFirmware } from '@/common/api/updates';
import { date } from '@/common/filters/dates';
import { parsePanelDate } from '@/common/lib/dates';

/** The installed firmware, as the panel reports it. */
export interface Installed {
  readonly software_version?: string | null;
  readonly software_version_modifier?: string | null;
  readonly software_date?: string | null;
}

/** International firmware begins with this version. */
const INTERNATIONAL = 600;
const isInternational = (version: number) => version >= INTERNATIONAL;

/** The letter after the version. If there is none, the field may contain a blank. */
const modifierOf = ({ software_version_modifier }: Installed) => software_version_modifier?.trim() ?? '';

/** For sorting firmware of all lines. */
export const newestFirst = (a: PanelFirmware, b: PanelFirmware): number =>
  b.version - a.version || Date.parse(b.code_date) - Date.parse(a.code_date);

/**
 * Whether the firmware is of the panel's own line, which it can't leave: same letter, and both domestic or both
 * international.
 */
export const isOfLine = (panel: Installed, { version, version_modifier }: PanelFirmware): boolean =>
  version_modifier === modifierOf(panel) &&
  isInternational(version) === isInternational(Number(panel.software_version));

/**
 * Whether the firmware is newer than the installed one. Builds of the same version are compared by date, independent of
 * the time zone.
 */
export function isNewer({ version, code_date }: PanelFirmware, panel: Installed): boolean {
  const installed = Number(panel.software_version);
  if (version !== installed || !panel.software_date) return version > installed;
  return date(code_date, 'yyyy-MM-dd', 'UTC') > date(parsePanelDate(panel.software_date), 'yyyy-MM-dd');
}

/** The firmware to which the panel should be updated, if any. `offered` must be sorted by newest first. */
export const updateFor = (panel: Installed, offered: readonly PanelFirmware[]): PanelFirmware | undefined =>
  offered.find((firmware) => isOfLine(panel, firmware) && isNewer(firmware, panel));

const withDay = (version: string, day: string) => (day ? `${version} (${day})` : version);

/** "214A (08/22/22)", as the lists of updates show it. */
export const firmwareText = ({ version, version_modifier, code_date }: PanelFirmware): string =>
  withDay(`${version}${version_modifier}`, date(code_date, 'MM/dd/yy', 'UTC'));
export const installedText = (panel: Installed): string =>
  withDay(
    `${panel.software_version ?? ''}${modifierOf(panel)}`,
    panel.software_date ? date(parsePanelDate(panel.software_date), 'MM/dd/yy') : '',
  );
