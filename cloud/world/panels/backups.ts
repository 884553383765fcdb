import type { ProgBackup } from '@/common/api/backups';
import type { BackupSchedule } from '@/common/api/backups';
import { Table, type World } from '../../core/world';
import { kindOf } from '../../panels/models';
import { type Backup, panelFor, panelOf } from '../../panels/panels';
import { type System, systems } from '../systems/systems';

export interface StoredBackup extends ProgBackup {
  /** For the demo world, this is created when somebody first opens the backup. */
  readonly content: () => Backup;
}
export interface Archive {
  readonly backups: Table<StoredBackup, 'Id'>;
  /** By panel. Panels without a schedule are missing. */
  readonly schedules: Map<number, BackupSchedule>;
  /** The latest backup job, by panel. */
  readonly orders: Map<number, string>;
}

/** Backups are possible once a panel has reported its programming. */
export const keepsBackups = (world: World, system: System): boolean =>
  Boolean(system.panels[0]?.arming_system && panelOf(world, system.id));

/** The backups of a panel at the start, and how many may be protected. Those of the last month are also in its history. */
interface Shown {
  /** Their ages in days. The oldest one comes first. */
  readonly ages: readonly number[];
  readonly protectedOnes: number;
  readonly most: number;
  /** The days until the next one. */
  readonly next: number;
  readonly byHand?: readonly number[];
}
const DAYS_BETWEEN = 30;
/** Nothing has changed since the last backup, so no other followed a month later. */
const LAST = 53;
const agesOf = (count: number) =>
  Array.from({ length: count }, (_, place) => LAST + DAYS_BETWEEN * (count - 1 - place));
const USUAL: Shown = { ages: agesOf(1), protectedOnes: 0, most: 10, next: 7 };
const SHOWN: Readonly<Record<number, Shown>> = {
  5001: { ...USUAL, ages: agesOf(11), protectedOnes: 2 },
  5002: { ...USUAL, ages: [], most: 0 },
  5013: { ages: [37, 14, 7, 4], protectedOnes: 3, most: 3, next: 23, byHand: [14, 4] },
};
const SWITCHED_OFF = 5003;
const OLDEST_OF_OLD_FIRMWARE = 5001;

const planFor = (world: World, days: number, MaxBackups: number): BackupSchedule => ({
  Enabled: true,
  InProgress: false,
  NextRunUtc: world.daysAgo(-days),
  MaxBackups,
});
/** The first backup of a panel also starts its schedule. */
export function noteBackup(world: World, panelId: number): void {
  const { schedules } = world.of(archive);
  if (!schedules.has(panelId)) schedules.set(panelId, planFor(world, DAYS_BETWEEN, USUAL.most));
}

export function archive(world: World): Archive {
  const rows: StoredBackup[] = [];
  const schedules: Archive['schedules'] = new Map();
  let Id = 112_000;
  // The systems as they were at the start: since then panels may have been connected or replaced.
  for (const system of systems(world)) {
    const [panel] = system.panels;
    if (!panel?.arming_system || !kindOf(panel.hardware_model!, panel.software_version!)) continue;
    const { ages, protectedOnes, most, next, byHand } = SHOWN[system.id] ?? USUAL;
    if (system.created_at > world.daysAgo(ages[0] ?? 0)) continue;
    for (const [place, age] of ages.entries()) {
      const isOld = place === 0 && system.id === OLDEST_OF_OLD_FIRMWARE;
      rows.push({
        Id: ++Id,
        PanelId: system.id,
        CreatedUtc: world.daysAgo(age),
        FirmwareVersion: isOld ? '202' : panel.software_version,
        FirmwareDate: isOld ? '03-14-19' : panel.software_date,
        Protected: place < protectedOnes,
        Type: place === 0 ? 'Original' : byHand?.includes(age) ? 'Manual' : 'Scheduled',
        content: () => {
          const { data, codes } = panelFor(world, system).backup();
          return { data, codes: isOld ? [] : codes };
        },
      });
    }
    if (!most) continue;
    const schedule = planFor(world, next, most);
    schedules.set(system.id, system.id === SWITCHED_OFF ? { ...schedule, Enabled: false, NextRunUtc: null } : schedule);
  }
  return { backups: new Table<StoredBackup, 'Id'>(112_000, rows, 'Id'), schedules, orders: new Map() };
}
