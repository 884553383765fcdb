/*
 * Turns an audit event into one line of text. `describe` picks a function from `EVENTS` by the
 * kind of event, which returns a `Deed`: a verb and, if the call alone would say too little, what
 * it was done to. Missing parts are filled in from the row: the kind of thing from its resource or
 * concept, then its number, then its name. `detailsOf` reads the additional data, which is JSON of
 * varying shape, and is also used for filtering rows and naming who acted.
 */
import type { AuditRow } from '@/common/api/report-rows';
import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { TEMP_DEALER_APP_USER } from '@/common/config/workflow';
import { date } from '@/common/filters/dates';
import { titlecase } from '@/common/filters/text';
import { GYBusService } from '@/common/lib/bus-addresses';

/** The additional data of an event, which depends on its kind. */
interface Details {
  readonly Successful?: boolean;
  readonly Route?: string;
  /**
   * Unknown on purpose, as it comes straight from the JSON; it must be checked to be an array
   * before use.
   */
  readonly Records?: unknown;
  readonly FailMessage?: string | null;
  readonly HoursTillDestruction?: number;
  readonly BackupType?: string;
  readonly CreatedUtc?: string;
  readonly oldCustomerName?: string;
}

/** The additional data of an event. Empty if it is unreadable, so that the other rows can still be shown. */
export function detailsOf({ event_data }: Pick<AuditRow, 'event_data'>): Details {
  try {
    // Missing data becomes an empty string, which `JSON.parse` rejects, so it ends in the `catch`
    // like broken JSON.
    const details: unknown = JSON.parse(event_data ?? '');
    // `typeof null` is also "object", hence the second check. Plain numbers and strings count as
    // no details.
    return typeof details === 'object' && details !== null ? details : {};
  } catch {
    return {};
  }
}

// ---- What it was done to --------------------------------------------------------------------------------------------

const conceptOf = (key: unknown) =>
  typeof key === 'string' && Object.hasOwn(PANEL_CONCEPTS, key) ? PANEL_CONCEPTS[key as ConceptKey] : undefined;

/**
 * The order matters: "statuses" first becomes "status", and the last rule then spares it because
 * of the "u" before its "s". In the same way "addresses" stops at "address", while "devices" just
 * loses its "s".
 */
const singular = (word: string) =>
  word
    .replace(/ies$/, 'y')
    .replace(/(ss|us|x|ch|sh)es$/, '$1')
    .replace(/([^su])s$/, '$1');

/** The kind of thing, in words: "Zone", "Control System". */
function kindOf({ api, concept }: AuditRow): string {
  const known = api === 'panels' ? conceptOf(concept) : undefined;
  return known
    ? (known.single_name ?? known.data_name)
    : titlecase(singular((concept || api || '').replaceAll('_', ' ')));
}

/** Only these have numbers that users know. */
const isNumbered = (concept: string) => ['receivers', 'service request'].includes(concept) || conceptOf(concept);

function numberOf({ api, api_id, concept, concept_id }: AuditRow): string {
  // A concept has its own id; without one, the event is about the resource itself.
  const number = Number(concept ? concept_id : api_id);
  // The negated comparison also catches NaN, so a missing id gives no number, just as 0 does.
  if (!(number > 0) || !isNumbered(concept || api || '')) return '';
  return ` ${concept === 'device_informations' ? GYBusService.getHyNum(number) : number}`;
}

/** The name of a person may say first what they are: "App User|Jane". */
function splitName(name: string): { target?: string; name: string } {
  // "App User|Jane" gives the target "App User" and the name "Jane"; "a|b|c" gives "a" and "b -
  // c". With no bar or more than two, the text is taken as an ordinary name and stays whole.
  const [target, ...rest] = name.split('|');
  if (rest.length !== 1 && rest.length !== 2) return { name };
  return { target: target || undefined, name: rest.filter(Boolean).join(' - ') };
}

// ---- What was done --------------------------------------------------------------------------------------------------

interface Deed {
  /**
   * Stands first in the line. If nothing else is set, kind, number and name follow from the row.
   */
  readonly verb: string;
  /** The kind of thing. Default: as the call says. */
  readonly target?: string;
  /** The name also contains the kind of thing, like "App User|Jane". */
  readonly splits?: boolean;
}

/** Calls for which "Created" would be wrong or say too little, by resource, concept and action. */
const POSTED: Readonly<Record<string, Deed>> = {
  'dealers/users': { verb: 'Created', target: 'Personnel' },
  'panels/app_features': { verb: 'Sent', target: 'App Feature Setup' },
  'panels/zone_informations/bypass': { verb: 'Bypassed' },
  'panels/zone_informations/reset_bypass': { verb: 'Reset', target: 'Bypassed Zone' },
  'panels/barrier_operator_statuses': { verb: 'Changed', target: 'Z-Wave Garage Door State' },
  'panels/light_statuses': { verb: 'Changed', target: 'Z-Wave Light State' },
  'panels/lock_statuses': { verb: 'Changed', target: 'Z-Wave Lock State' },
  'panels/thermostat_statuses': { verb: 'Changed', target: 'Z-Wave Thermostat State' },
  'panels/output_statuses': { verb: 'Changed', target: 'Output State' },
  'panels/arm': { verb: 'Armed', target: 'System' },
  'panels/disarm': { verb: 'Disarmed', target: 'System' },
  'panels/doors/lockdown': { verb: 'Initiated', target: 'Lockdown' },
  'panels/available_firmwares': { verb: 'Requested', target: 'System Firmware Update' },
  'users/reset_access': { verb: 'Reset', target: 'Password for User' },
  'users/upload_image': { verb: 'Uploaded Image for', splits: true },
  'credentials/person': { verb: 'Created', target: 'User for Credential' },
  'video_devices/test_connection': { verb: 'Tested', target: 'Camera Connection' },
  'control_systems/video_devices': { verb: 'Added' },
};

function posted({ api, concept, action }: AuditRow): Deed {
  // The entry with the action wins over the general one. For zones, "bypass" finds its own entry,
  // while a plain POST finds neither and reads "Added Zone".
  const known = POSTED[`${api}/${concept}/${action}`] ?? POSTED[`${api}/${concept}`];
  if (known) return known;
  // Things on a panel that have a singular name are added, all others are created.
  return { verb: api === 'panels' && conceptOf(concept)?.single_name ? 'Added' : 'Created' };
}

/**
 * Only names from the `users` resource are split; elsewhere a bar is part of the name.
 */
const updated = ({ api }: AuditRow): Deed => ({ verb: 'Updated', splits: api === 'users' });

function synchronised(row: AuditRow): Deed {
  const { Successful, Route, Records, FailMessage } = detailsOf(row);
  const concept = conceptOf(Route);
  const items = concept ? (concept.single_name ?? concept.data_name) : 'Data';
  // `Records` holds internal numbers, which for devices must be converted to those that users
  // know.
  const numbers = Array.isArray(Records)
    ? Records.map((number) => (items === 'Device' ? GYBusService.getHyNum(Number(number)) : Number(number)))
    : undefined;
  // Sorts by value and after the conversion, so that devices appear in the order of the numbers
  // shown. A sort without comparator would put 12 before 2.
  const target = numbers ? `${items}s ${numbers.sort((a, b) => a - b).join(', ')}` : items;
  if (Successful) return { verb: 'Synchronized', target };
  return { verb: 'Attempted to Synchronize', target: FailMessage ? `${target} - ${FailMessage}` : target };
}

function borrowed(row: AuditRow): Deed {
  // Missing or unreadable hours become 0, which leaves the duration out: 1 gives " for 1 hour", 24
  // gives " for 24 hours".
  const hours = Number(detailsOf(row).HoursTillDestruction) || 0;
  const lasting = hours ? ` for ${hours} hour${hours > 1 ? 's' : ''}` : '';
  const verb = row.action === 'create' ? 'Added' : row.action === 'edit' ? 'Updated' : 'Extended';
  return { verb, target: `${TEMP_DEALER_APP_USER.BUTTON_LABEL} access${lasting}` };
}

const BACKED_UP: Readonly<Record<string, Deed>> = {
  create: { verb: 'Created', target: 'Programming Backup' },
  backupFailed: { verb: 'Programming Backup', target: 'Failed' },
  deleteBackups: { verb: 'Deleted', target: 'All Programming Backups' },
  deleteSchedule: { verb: 'Deleted', target: 'Programming Backup Schedule' },
  deleteBackup: { verb: 'Deleted', target: 'Programming Backup' },
};

function backedUp(row: AuditRow): Deed {
  const { CreatedUtc } = detailsOf(row);
  // Handled apart from `BACKED_UP`, as its text depends on the row: the date of the backup is
  // added if the details contain it.
  if (row.action === 'finalizeRestoral')
    return { verb: 'Restored', target: `Programming Backup${CreatedUtc ? ` from ${date(CreatedUtc, 'short')}` : ''}` };
  // An action missing from the table still gives a line, which then starts with the bare event
  // type.
  return BACKED_UP[row.action ?? ''] ?? { verb: 'PROG_BACKUP' };
}

const EVENTS: Readonly<Record<string, (row: AuditRow) => Deed>> = {
  POST: posted,
  PATCH: updated,
  PUT: updated,
  // Names no target, so `describe` takes the kind from the row, as in "Deleted Video Device:
  // Yard".
  DELETE: () => ({ verb: 'Deleted' }),
  CACHE_SYNC: synchronised,
  TEMP_USER: borrowed,
  PROG_BACKUP: backedUp,
  PANEL_CUSTOMER_MOVE: (row) => ({
    verb: 'Moved System From Customer: ',
    target: detailsOf(row).oldCustomerName ?? 'Unknown',
  }),
};

/** What was done, in a line of plain text: "Updated Zone 5: FRONT DOOR". */
export function describe(row: AuditRow): string {
  // An event type without an entry is shown by its own name instead of failing, so one unfamiliar
  // row cannot break the table.
  const { verb, target, splits } = EVENTS[row.event_type]?.(row) ?? { verb: row.event_type };
  const whole = row.concept_item_name?.trim() ?? '';
  const said = splits ? splitName(whole) : { name: whole };
  // A kind contained in the name comes first, then that of the deed, then the one derived from the
  // row. `numberOf` brings its own leading blank, so nothing is left over without a number. A
  // PATCH of zone 5 gives "Updated", "Zone" and " 5".
  const line = `${verb} ${said.target ?? target ?? kindOf(row)}${numberOf(row)}`;
  return said.name ? `${line}: ${said.name}` : line;
}
