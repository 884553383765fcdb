/*
 * Generates the events that panels reported and derives from them which troubles a system has now.
 * The history is filled once per world from several sources: the lodge's daily routine, a busy
 * center, a rule for generated systems and a list of single cases. All of them go through one
 * function that sets the default message and both times. Current troubles are not stored but
 * follow from the latest event of each kind, so a new report is enough to raise one.
 */
import { MINUTE, HOUR, DAY } from '@/common/lib/time-spans';
import type { TroubleFlags } from '@/common/api/report-rows';
import { refuse } from '../../core/errors';
import { makeSwitch, switches } from '../../core/switches';
import { Table, type World } from '../../core/world';
import { isCellular, type System, systems } from './systems';

/**
 * The flags area, user and zone say which of the numbers in an event have a meaning for its type.
 */
export interface EventType {
  readonly id: number;
  readonly subcategory: string;
  readonly name: string;
  readonly group: 'Troubles' | 'Alarms' | 'Openings and Closings';
  /** What else such an event refers to. */
  readonly area?: true;
  readonly user?: true;
  readonly zone?: true;
}

const PREFIX = 'Event::Subcategory::';
const MESSAGE = `${PREFIX}SystemMessage::`;

/**
 * The keys are the event kinds used throughout this module. The satisfies check tests each entry
 * while as const keeps the exact keys, so a misspelt kind is a compile error.
 */
export const EVENT_TYPES = {
  alarm: { id: 11, subcategory: `${PREFIX}ZoneAlarm::Base`, name: 'Alarm', group: 'Alarms', area: true, zone: true },
  opening: {
    id: 15,
    subcategory: `${PREFIX}AreaOpening::Base`,
    name: 'Opening',
    group: 'Openings and Closings',
    area: true,
    user: true,
  },
  closing: {
    id: 16,
    subcategory: `${PREFIX}AreaClosing::Base`,
    name: 'Closing',
    group: 'Openings and Closings',
    area: true,
    user: true,
  },
  trouble: {
    id: 23,
    subcategory: `${PREFIX}ZoneDeviceTrouble::Base`,
    name: 'Zone/Device Trouble',
    group: 'Troubles',
    zone: true,
  },
  zWaveBattery: {
    id: 30,
    subcategory: `${PREFIX}LowBattery::Base`,
    name: 'Z-Wave Device Low Battery',
    group: 'Troubles',
  },
  acFailure: { id: 31, subcategory: `${MESSAGE}ACPowerFailure`, name: 'AC Power Failure', group: 'Troubles' },
  acRestored: { id: 32, subcategory: `${MESSAGE}ACPowerRestored`, name: 'AC Power Restored', group: 'Troubles' },
  lowBattery: { id: 34, subcategory: `${MESSAGE}LowBattery`, name: 'Low Battery', group: 'Troubles' },
  systemTest: { id: 36, subcategory: `${MESSAGE}SystemTest`, name: 'System Test', group: 'Troubles' },
  zoneInactivity: { id: 77, subcategory: `${MESSAGE}ZoneInactivity`, name: 'Zone Inactivity', group: 'Troubles' },
  poorSignal: { id: 78, subcategory: `${MESSAGE}PoorCellSignal`, name: 'Poor Cell Signal', group: 'Troubles' },
  armInactivity: { id: 79, subcategory: `${MESSAGE}ArmInactivity`, name: 'Arm Inactivity', group: 'Troubles' },
} as const satisfies Record<string, EventType>;
export type EventKind = keyof typeof EVENT_TYPES;

/** An event that a panel reported. */
export interface PanelEvent {
  id: number;
  panel_id: number;
  kind: EventKind;
  message: string;
  /** What the panel's clock showed, written as if it were UTC. */
  event_at: string;
  /**
   * The real instant in UTC. Troubles are judged by this time, not by the panel's clock.
   */
  created_at: string;
  area: number | null;
  user: number | null;
  zone: number | null;
}

/**
 * The long form writes the offset like "GMT-08:00", which the next function cuts apart by
 * position.
 */
const pacific = new Intl.DateTimeFormat('en-US', { timeZone: 'America/Los_Angeles', timeZoneName: 'longOffset' });

/** The clocks of all panels show Pacific time. */
function panelClock(instant: number): number {
  // The characters 3 to 5 hold the sign and the hours, as "-08" in winter and "-07" in summer. The
  // minutes can be ignored because Pacific offsets are whole hours.
  const offset = pacific.formatToParts(instant).find(({ type }) => type === 'timeZoneName')!.value;
  return instant + Number(offset.slice(3, 6)) * HOUR;
}

/** Adds an event to the history of a panel. */
export function report(
  history: Table<PanelEvent>,
  panelId: number,
  kind: EventKind,
  at: number,
  details: Partial<Pick<PanelEvent, 'area' | 'user' | 'zone' | 'message'>> = {},
): PanelEvent {
  // The details are spread last, so a given message, area, user or zone replaces the default.
  // Without them a low battery reads "LOW BATTERY".
  return history.add({
    panel_id: panelId,
    kind,
    message: EVENT_TYPES[kind].name.toUpperCase(),
    event_at: new Date(panelClock(at)).toISOString(),
    created_at: new Date(at).toISOString(),
    area: null,
    user: null,
    zone: null,
    ...details,
  });
}

/** The troubles of generated systems. An id that leaves 1 when divided by 40 has the first one, and so on. */
const BY_RULE: readonly EventKind[] = ['lowBattery', 'acFailure', 'alarm', 'trouble', 'poorSignal', 'armInactivity'];
/**
 * Minutes count back from the start of the world. The rows need not be in order of time, since
 * readers look for the latest event.
 */
const TROUBLED: readonly (readonly [number, EventKind, minutesAgo: number])[] = [
  [5003, 'armInactivity', 700],
  [5006, 'lowBattery', 600],
  [5015, 'poorSignal', 300],
  [5020, 'trouble', 240],
  [5022, 'alarm', 10],
  [5006, 'systemTest', 24 * 60],
  [5013, 'zWaveBattery', 2 * 24 * 60],
  [5003, 'zoneInactivity', 5 * 24 * 60],
  [5016, 'systemTest', 3 * 24 * 60],
];

/**
 * A kind that is missing here gives undefined, which makes report use its empty default.
 */
const DETAILS: Partial<Record<EventKind, Partial<PanelEvent>>> = {
  alarm: { area: 1, zone: 1, message: 'ALARM IN ZONE 1' },
  trouble: { zone: 2, message: 'TROUBLE IN ZONE 2' },
};

/** When the areas of the lodge are opened and closed on weekdays, on its own clock, and by which user. */
const LODGE_HOURS = [
  { hour: 8, kind: 'opening', area: 1, user: 1 },
  { hour: 9, kind: 'opening', area: 2, user: 2 },
  { hour: 10, kind: 'opening', area: 3, user: 10 },
  { hour: 16, kind: 'closing', area: 3, user: 10 },
  { hour: 17, kind: 'closing', area: 2, user: 2 },
  { hour: 18, kind: 'closing', area: 1, user: 1 },
] as const;
/** The alarms in the lodge last week. */
const LODGE_ALARMS = [
  { zone: 5, days: 3 },
  { zone: 11, days: 4 },
];

const by = (kind: EventKind, user: number) => `${EVENT_TYPES[kind].name.toUpperCase()} BY USER ${user}`;

function* openings(start: number) {
  // Runs from 30 days ago to today, so the oldest events come first.
  for (let day = 30; day >= 0; day--) {
    // Midnight on the panel's clock. Rounding down to whole days works because the shown time is
    // written as if it were UTC.
    const midnight = Math.floor(panelClock(start - day * DAY) / DAY) * DAY;
    // The weekday must be read in UTC for the same reason; 0 is Sunday and 6 is Saturday.
    if ([0, 6].includes(new Date(midnight).getUTCDay())) continue;
    for (const { hour, ...event } of LODGE_HOURS) {
      const shown = midnight + hour * HOUR;
      // Turns the shown hour back into a real instant. In winter, 08:00 read as UTC shows as
      // 00:00, so the difference of 8 hours is added and the result is 16:00 UTC. The offset is
      // looked up at the shown time rather than the real one, which could matter only around a
      // clock change; those fall on Sundays, which are skipped.
      const at = shown + (shown - panelClock(shown));
      // Leaves out the hours of today that haven't come yet at the start.
      if (at <= start) yield { ...event, at };
    }
  }
}

/** The conference centre has many events, as people come and go day and night. */
const BUSY = { panel: 5002, events: 5000, areas: 32, users: 2000 };
function* comingsAndGoings(start: number) {
  for (let n = 0; n < BUSY.events; n++) {
    const kind = n % 2 ? 'closing' : 'opening';
    // Two events in a row share this number, so an opening is followed by the closing of the same
    // area by the same user. Events 0 and 1 are area 1 and user 1, events 64 and 65 are area 1
    // again but user 33.
    const pair = n >> 1;
    // Spreads the events evenly over 30 days, which puts 5000 of them about 8.6 minutes apart. The
    // last one lies one such step before the start.
    const at = start - 30 * DAY * (1 - n / BUSY.events);
    yield { kind, at, area: (pair % BUSY.areas) + 1, user: (pair % BUSY.users) + 1 } as const;
  }
}

/** Adds the trouble of a generated system. Each kind of trouble is on one system in forty. */
export function reportByRule(history: Table<PanelEvent>, id: number, start: number): void {
  // System 6001 leaves 1 and gets index 0, a low battery. A remainder of 0 or above 6 falls
  // outside the list, gives undefined and reports nothing.
  const kind = BY_RULE[(id % 40) - 1];
  // The age is between 1 and 11 hours, which is inside the shortest window in which a trouble is
  // shown, so these troubles are current at the start.
  if (kind) report(history, id, kind, start - ((id % 11) + 1) * HOUR, DETAILS[kind]);
}

/** What the panels reported in the last 30 days. */
export function events(world: World): Table<PanelEvent> {
  // Ids follow the order of adding, source by source, so sorting by id doesn't sort by time.
  const history = new Table<PanelEvent>(1_000_001);
  const { start } = world;
  for (const { at, kind, area, user } of openings(start))
    report(history, 5001, kind, at, { area, user, message: by(kind, user) });
  for (const { zone, days } of LODGE_ALARMS)
    report(history, 5001, 'alarm', start - days * DAY, { area: 1, zone, message: `ALARM IN ZONE ${zone}` });
  for (const { at, kind, area, user } of comingsAndGoings(start))
    report(history, BUSY.panel, kind, at, { area, user, message: by(kind, user) });
  // Systems up to 6000 are left out of the rule; their troubles come from the list in the next
  // line.
  for (const { id } of world.of(systems)) if (id > 6000) reportByRule(history, id, start);
  for (const [id, kind, minutes] of TROUBLED) report(history, id, kind, start - minutes * MINUTE, DETAILS[kind]);
  return history;
}

/**
 * The days say how long an event counts as a current trouble. A power failure has no limit and
 * lasts until a restoration is reported.
 */
const SHOWN: readonly (readonly [EventKind, keyof TroubleFlags, days: number])[] = [
  ['armInactivity', 'arm_inactivity', 7],
  ['poorSignal', 'cell_signal', 1],
  ['trouble', 'trouble', 1],
  ['alarm', 'alarm', 1],
  ['lowBattery', 'low_battery', 7],
  ['acFailure', 'ac_trouble', Infinity],
];

/** Returns the current troubles of a system, which follow from its latest events. */
export function troubles(history: Iterable<PanelEvent>, now: number): (system: System) => TroubleFlags {
  // The history is read once here, and the returned function then answers for any number of
  // systems by lookup. Events that are added later aren't seen until this is called again.
  const latest = new Map<string, number>();
  for (const { panel_id, kind, created_at } of history) {
    const key = `${panel_id} ${kind}`;
    // Takes the maximum because the history isn't sorted by time.
    latest.set(key, Math.max(latest.get(key) ?? 0, Date.parse(created_at)));
  }
  // Minus infinity stands for an event that never happened, so it lies before any limit.
  const since = (id: number, kind: EventKind) => latest.get(`${id} ${kind}`) ?? -Infinity;
  return ({ id, panels }) => {
    const flags = SHOWN.map(([kind, flag, days]) => {
      const at = since(id, kind);
      // A restoration must be later than the failure to end it. Poor signal is ignored for a
      // system without a cellular panel, whatever its history says.
      const isOver =
        (kind === 'acFailure' && since(id, 'acRestored') > at) || (kind === 'poorSignal' && !panels.some(isCellular));
      // With infinite days the limit is minus infinity: any recorded failure is later, but a
      // missing one is equal and so gives 0.
      return [flag, at > now - days * DAY && !isOver ? 1 : 0];
    });
    return Object.fromEntries(flags) as TroubleFlags;
  };
}

switches.alarm = makeSwitch(
  'Starts or ends an alarm in a system.',
  { id: 'number', on: 'yes or no' },
  (world, { id, on = true }) => {
    const system = world.of(systems).get(id);
    if (!system) throw refuse(404, 'There is no such system.');
    // The flag and the history are separate. Starting an alarm sets the flag and adds an event at
    // the world's current time; ending it clears the flag and adds none.
    system.known.isInAlarm = on;
    if (on) report(world.of(events), system.id, 'alarm', world.clock.now(), DETAILS.alarm);
  },
);
