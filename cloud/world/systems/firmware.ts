import type { PanelEntry } from '@/common/api/systems';

export interface Build {
  readonly version: string;
  /** The letter after the version: "A" in 214A. */
  readonly modifier: string | null;
  /** Month, day and year, as panels report it. */
  readonly date: string;
}

/** Every released build, the oldest first. International versions begin at 600. */
export const BUILDS: readonly Build[] = [
  { version: '108', modifier: null, date: '03-06-15' },
  { version: '123', modifier: null, date: '01-15-16' },
  { version: '171', modifier: null, date: '03-02-17' },
  { version: '172', modifier: null, date: '06-12-17' },
  { version: '182', modifier: null, date: '05-08-18' },
  { version: '182', modifier: null, date: '11-14-18' },
  { version: '183', modifier: null, date: '02-20-19' },
  { version: '193', modifier: null, date: '04-20-20' },
  { version: '194', modifier: null, date: '09-14-20' },
  { version: '202', modifier: null, date: '03-08-21' },
  { version: '212', modifier: null, date: '10-04-21' },
  { version: '214', modifier: null, date: '06-13-22' },
  { version: '214', modifier: 'A', date: '08-22-22' },
  { version: '600', modifier: null, date: '03-02-17' },
  { version: '693', modifier: null, date: '04-20-20' },
  { version: '702', modifier: null, date: '03-08-21' },
  { version: '712', modifier: null, date: '10-04-21' },
];

/** The newest build of a name like "182" or "214A". */
export const buildOf = (name: string): Build | undefined =>
  BUILDS.findLast(({ version, modifier }) => `${version}${modifier ?? ''}` === name);

/** The firmware of new panels. */
export const NEWEST_BUILD = buildOf('214')!;

export const install = (panel: PanelEntry, { version, modifier, date }: Build): void =>
  void Object.assign(panel, { software_version: version, software_version_modifier: modifier, software_date: date });

/** The newest firmware of cellular modems. */
export const MODEM_FIRMWARE = '30.00.002-B031';

export const isInternational = (version: string | number): boolean => Number(version) >= 600;
