import type { ProgBackup } from '@/common/api/backups';
import type { BackupSchedule } from '@/common/api/backups';
import { Table, type World } from '../../core/world';
import { type Backup, isPanelMade, panelFor, panelOf } from '../../panels/panels';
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

/**
 * The panels that differ from the others: how many backups they have, how many of these are protected, and how many may
 * be.
 */
const SHOWN: Readonly<Record<number, { count: number; protectedOnes: number; most: number }>> = {
  5001: { count: 11, protectedOnes: 2, most: 10 },
  5002: { count: 0, protectedOnes: 0, most: 0 },
  5013: { count: 3, protectedOnes: 3, most: 3 },
};
const USUAL = { count: 1, protectedOnes: 0, most: 10 };
const DAYS_BETWEEN = 30;
const DAYS_APART = 7;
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
  for (const system of world.of(systems)) {
    // The first call for backups may come when a panel was replaced, whose backups stay.
    const isReplaced = isPanelMade(world, system.id) && panelOf(world, system.id)!.isSuccessor;
    if (!(keepsBackups(world, system) || isReplaced) || system.created_at > world.daysAgo(DAYS_APART)) continue;
    const { count, protectedOnes, most } = SHOWN[system.id] ?? USUAL;
    const [{ software_version, software_date }] = system.panels;
    const asItWas = { ...system, known: { ...system.known } };
    for (let age = count; age > 0; age--) {
      const isOldest = age === count;
      const isOld = isOldest && system.id === OLDEST_OF_OLD_FIRMWARE;
      rows.push({
        Id: ++Id,
        PanelId: system.id,
        CreatedUtc: world.daysAgo(age * DAYS_APART),
        FirmwareVersion: isOld ? '202' : software_version,
        FirmwareDate: isOld ? '03-14-19' : software_date,
        Protected: count - age < protectedOnes,
        Type: isOldest ? 'Original' : age % 3 ? 'Scheduled' : 'Manual',
        content: () => {
          const { data, codes } = panelFor(world, asItWas).backup();
          return { data, codes: isOld ? [] : codes };
        },
      });
    }
    if (!most) continue;
    const schedule = planFor(world, 7, most);
    schedules.set(system.id, system.id === SWITCHED_OFF ? { ...schedule, Enabled: false, NextRunUtc: null } : schedule);
  }
  return { backups: new Table<StoredBackup, 'Id'>(112_000, rows, 'Id'), schedules, orders: new Map() };
}
