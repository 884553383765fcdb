import type { PanelFirmware } from '@/common/api/updates';
import { REMOTE_UPDATE_VERSIONS } from '@/common/config/first-versions';
import { isProgrammable, isSmallPanel, modelsThat } from '@/common/config/panel-models';
import { supportsUpdate } from '@/common/session/panel-support';
import { type Build, BUILDS, isInternational } from './firmware';
import type { System } from './systems';

/** A firmware build for one model. The address of its release notes depends on the caller. */
interface Firmware extends Omit<PanelFirmware, 'release_notes_url'> {
  readonly build: Build;
}

/** "06-13-22" is 2022-06-13. */
const dayOf = (date: string) => date.replace(/^(\d\d)-(\d\d)-(\d\d)$/, '20$3-$1-$2');

/** The line of a build. A newer build replaces an older one only within its line. */
const lineOf = ({ version, modifier }: Build) => (isInternational(version) ? 'international' : (modifier ?? ''));
const LINES = ['', 'A', 'international'];

/** Every build for every model: by model and line, the newest first. */
export const CATALOGUE: readonly Firmware[] = modelsThat(isProgrammable)
  .flatMap((model) =>
    LINES.flatMap((line) => BUILDS.filter((build) => lineOf(build) === line).toReversed()).map((build) => ({
      model,
      version: Number(build.version),
      version_modifier: build.modifier ?? '',
      code_date: `${dayOf(build.date)}T00:00:00Z`,
      build,
    })),
  )
  .map((firmware, place) => ({ id: 136_001 + place, ...firmware }));

const FIRST_SERIAL = parseInt(REMOTE_UPDATE_VERSIONS.ZN_MIN_SERIAL, 16);

/** Whether a panel can be updated remotely. Some models can't, and neither can old hardware. */
export function canUpdate({ panels: [panel] }: System): boolean {
  return supportsUpdate(panel) && (!isSmallPanel(panel) || parseInt(panel.serial_number ?? '', 16) >= FIRST_SERIAL);
}

/**
 * The builds that a panel can get: all newer ones of its own side, domestic or international, and the newest of the
 * other.
 */
export function offeredTo(system: System): readonly Firmware[] {
  if (!canUpdate(system)) return [];
  const { hardware_model, software_version, software_date } = system.panels[0];
  const version = Number(software_version);
  const day = dayOf(software_date ?? '');
  const own = CATALOGUE.filter(({ model }) => model === hardware_model);
  const isOnSide = ({ version: other }: Firmware) => isInternational(other) === isInternational(version);
  const isNewer = (one: Firmware) =>
    one.version > version || (one.version === version && day !== '' && dayOf(one.build.date) > day);
  const other = own.filter((one) => !isOnSide(one)).toSorted((a, b) => b.code_date.localeCompare(a.code_date));
  return [...own.filter((one) => isOnSide(one) && isNewer(one)), ...other.slice(0, 1)];
}

/** Builds without release notes. */
const WITHOUT_NOTES = ['183'];
const nameOf = ({ version, modifier, date }: Build) => `${version}${modifier ?? ''}-${date}`;
export const buildWithNotes = (name: string): Build | undefined =>
  BUILDS.find((build) => nameOf(build) === name && !WITHOUT_NOTES.includes(build.version));

/** A firmware as it is answered to a call to `url`. */
export function firmwareAnswer(url: string, { build, ...firmware }: Firmware): PanelFirmware {
  const name = nameOf(build);
  const notes = new URL(`/cloud/documentsUri/releases/${name}`, url).href;
  return { ...firmware, release_notes_url: buildWithNotes(name) ? notes : null };
}
