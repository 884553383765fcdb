import type { PanelFirmware } from '@/common/api/updates';
import { date } from '@/common/filters/dates';
import { parsePanelDate } from '@/common/lib/dates';

/** What a panel reports of the firmware in it. */
export interface Installed {
  readonly software_version?: string | null;
  readonly software_version_modifier?: string | null;
  readonly software_date?: string | null;
}

/** From here on firmware is that of panels for other countries. */
const INTERNATIONAL = 600;
const isInternational = (version: number) => version >= INTERNATIONAL;

/** The letter behind the version. For none there may be a blank. */
const modifierOf = ({ software_version_modifier }: Installed) => software_version_modifier?.trim() ?? '';

/** For sorting, whatever line the firmware is of. */
export const newestFirst = (a: PanelFirmware, b: PanelFirmware): number =>
  b.version - a.version || Date.parse(b.code_date) - Date.parse(a.code_date);

/** A panel stays within its line: the same letter, and the same side of the international versions. */
export const isOfLine = (panel: Installed, { version, version_modifier }: PanelFirmware): boolean =>
  version_modifier === modifierOf(panel) &&
  isInternational(version) === isInternational(Number(panel.software_version));

/** Builds of one version are told apart by their day, wherever the browser is. */
export function isNewer({ version, code_date }: PanelFirmware, panel: Installed): boolean {
  const installed = Number(panel.software_version);
  if (version !== installed || !panel.software_date) return version > installed;
  return date(code_date, 'yyyy-MM-dd', 'UTC') > date(parsePanelDate(panel.software_date), 'yyyy-MM-dd');
}

/** The firmware that the panel should have, if it lacks any. Wants the newest first. */
export const updateFor = (panel: Installed, offered: readonly PanelFirmware[]): PanelFirmware | undefined =>
  offered.find((firmware) => isOfLine(panel, firmware) && isNewer(firmware, panel));

const named = (version: string, day: string) => (day ? `${version} (${day})` : version);

/** "214A (08/22/22)", as the lists of updates show it. */
export const firmwareText = ({ version, version_modifier, code_date }: PanelFirmware): string =>
  named(`${version}${version_modifier}`, date(code_date, 'MM/dd/yy', 'UTC'));
export const installedText = (panel: Installed): string =>
  named(
    `${panel.software_version ?? ''}${modifierOf(panel)}`,
    panel.software_date ? date(parsePanelDate(panel.software_date), 'MM/dd/yy') : '',
  );
