/*
 * Answers what is asked of one panel: its programmed items, backups, signal statistics, and the
 * reports on users and profiles. The simple lists stand in a table by name, while the two reports
 * join or filter the programmed items themselves. Except for wholeBackup, the functions take the
 * id of a panel and check no rights, so a caller must do that first.
 */
import type { PanelItem, PanelUserRow, ProfileRow } from '@/common/api/report-rows';
import type { ProgBackup, ProgBackupContent } from '@/common/api/backups';
import type { Caller } from '../../access/caller';
import { notFound } from '../../core/errors';
import type { World } from '../../core/world';
import { archive, type StoredBackup } from '../../world/panels/backups';
import { hourlySignals } from '../../world/panels/statistics';
import { EVENT_TYPES } from '../../world/systems/events';
import { systems } from '../../world/systems/systems';
import type { Item } from '../../panels/memory';
import { programmed } from '../../world/panels/programming';

const entry = ({ number, name }: Item): PanelItem => ({ record_number: Number(number), name: String(name) });
const numbersOf = (list: unknown): number[] => (Array.isArray(list) ? list.map(Number) : []);

function toRow(backup: StoredBackup): ProgBackup {
  // The content is a function that makes the data of the backup. It is left out here, so that a
  // list of backups does not carry it.
  const { content: _, ...row } = backup;
  return row;
}

/** A backup with its whole content, if the caller may see the panel. */
export function wholeBackup(world: World, caller: Caller, id: unknown): ProgBackupContent {
  // The backup is looked up before the rights are checked, because only the backup tells which
  // panel it belongs to. Its content is made after the check.
  const backup = world.of(archive).backups.get(id);
  if (!backup) throw notFound();
  caller.must('canViewProgramming').system(backup.PanelId);
  const { data, codes } = backup.content();
  // The data goes out as JSON text inside the row. Of the codes, the row tells only whether there
  // are any.
  return { ...toRow(backup), Data: JSON.stringify(data), CodesStored: codes.length > 0 };
}

/** What the reporting service knows of one panel, by the names after `panels(5001)/`. */
const LISTS: Readonly<Record<string, (world: World, panelId: number) => object[]>> = {
  areas: (world, id) => programmed(world, id, 'area_informations').map(entry),
  zones: (world, id) => programmed(world, id, 'zone_informations').map(entry),
  user_codes: (world, id) => programmed(world, id, 'user_codes').map(entry),
  profiles: (world, id) => programmed(world, id, 'profiles').map(entry),
  'hv.GetPanelProgBackups': (world, id) =>
    world
      .of(archive)
      .backups.filter(({ PanelId }) => PanelId === id)
      .map(toRow),
  'hv.GetPanelStatistics': (world, id) => hourlySignals(world, world.of(systems).get(id)!),
  // This list is the same for all panels, so it ignores its arguments.
  filtered_event_subcategories: () =>
    Object.values(EVENT_TYPES).map((type) => ({
      subcategory_id: type.id,
      // A related record, made only when it is asked for. Each field tells whether the type has
      // such a key at all, whatever its value.
      event_report_client_filter: () => ({
        display_name: type.name,
        area: 'area' in type,
        user: 'user' in type,
        zone: 'zone' in type,
      }),
    })),
};

export function panelList(world: World, panelId: number, name: string): object[] | undefined {
  return Object.hasOwn(LISTS, name) ? LISTS[name](world, panelId) : undefined;
}

/**
 * A user has up to four profiles, each in a field of its own.
 */
const PROFILES = ['profile1', 'profile2', 'profile3', 'profile4'] as const;

/** The users of a panel, with the names of their profiles. If no profile is wanted, it lists all users. */
export function usersReport(world: World, panelId: number, wanted: readonly number[]): PanelUserRow[] {
  const profiles = programmed(world, panelId, 'profiles').map(entry);
  // With [6] wanted, a user stays if any of the four fields holds 6, as a number or as text.
  const users = programmed(world, panelId, 'user_codes').filter(
    (user) => !wanted.length || PROFILES.some((profile) => wanted.includes(Number(user[profile]))),
  );
  return users.map((user) => {
    // A field that is not set becomes NaN, which equals no number, so its name is null.
    const nameOf = (profile: (typeof PROFILES)[number]) =>
      profiles.find(({ record_number }) => record_number === Number(user[profile]))?.name ?? null;
    return {
      ...entry(user),
      user_level: (user.user_level as string | undefined) ?? null,
      profile1_name: nameOf('profile1'),
      profile2_name: nameOf('profile2'),
      profile3_name: nameOf('profile3'),
      profile4_name: nameOf('profile4'),
    };
  });
}

/** The areas that each profile opens. If no area is wanted, it lists all profiles. */
export function profilesReport(world: World, panelId: number, wanted: readonly number[]): ProfileRow[] {
  // The areas are turned into numbers before the filter compares them: ['1', '2'] becomes [1, 2]
  // and matches a wanted 2. A profile without a list of areas is shown only if no area is wanted.
  return programmed(world, panelId, 'profiles')
    .map(({ number, name, accessible_areas }) => ({
      name: String(name),
      number: Number(number),
      access_areas: numbersOf(accessible_areas),
    }))
    .filter(({ access_areas }) => !wanted.length || access_areas.some((area) => wanted.includes(area)));
}
