/*
 * Computes the statistics that panels report from the panel's data and the day, so daily and
 * hourly rows are worked out on each call and not stored. `moments` gives the times, and
 * `valuesOn` and `signalOn` give the values for them. Requested reports are the exception:
 * `reportNow` saves its values in `messages`, and `dailyReports` merges them with the daily rows.
 * Days count back from the start of the world, so a day after the start is negative.
 */
import { HOUR, DAY } from '@/common/lib/time-spans';
import type { HourlySignalRow } from '@/common/api/report-rows';
import type { PanelStatistic, RefreshedStatistic, StatisticValues } from '@/common/api/statistics';
import { isCommunicator, isZNL } from '@/common/config/panel-models';
import { Table, type World } from '../../core/world';
import { events } from '../systems/events';
import { isCellular, type System } from '../systems/systems';

const DAYS = 60;
const HOURS = 30 * 24;

const NOTHING: StatisticValues = {
  current_cell_signal: null,
  strongest_cell_signal: null,
  weakest_cell_signal: null,
  cell_retries: null,
  network_retries: null,
  ac_voltage: null,
  dc_voltage: null,
};

/** Values of some panels that differ from the general rule, by the days before the start. */
const SPECIAL: Readonly<Record<number, (day: number) => Partial<StatisticValues>>> = {
  // Day 12 has 2 retries by the general rule for cellular panels, since 12 % 5 is 2, and the 7
  // replaces them. Day 4 blanks the whole report, voltages included.
  5001(day) {
    if (day === 4) return NOTHING;
    return day === 12 ? { cell_retries: 7 } : {};
  },
  5006: () => ({ network_retries: null }),
  // Zero and negative days are those from the start on. `reportNow` passes day 0, so requested
  // reports begin from these values too.
  5007: (day) => (day <= 0 ? { network_retries: 5, dc_voltage: 120 } : {}),
  5009: () => ({ ac_voltage: 100, dc_voltage: 37 }),
  5011: () => NOTHING,
};

/** The average signal of some panels, and how much it varies. */
const SIGNALS: Readonly<Record<number, readonly [middle: number, swing: number]>> = { 5001: [76, 12], 5007: [84, 2] };
const BELOW_THE_MIDDLE = 3;

/**
 * The table comes first: a panel listed there keeps its middle even if it has a poor signal.
 * Otherwise a weak panel gets 94, and panel 5003, for example, gets 60 + 3 = 63.
 */
const middleOf = (panelId: number, isWeak: boolean) => SIGNALS[panelId]?.[0] ?? (isWeak ? 94 : 60 + (panelId % 20));

/** The weakest signal in a panel's latest report. A higher number is a weaker signal. */
export const weakestSignal = (panelId: number, isWeak: boolean): number => middleOf(panelId, isWeak) + BELOW_THE_MIDDLE;

function signalOn(world: World, { id }: System, day: number): number {
  const isWeak = world.of(weakPanels).has(id);
  // A wave around the middle. Panel 5001 on day 6 gives 76 + 12 * sin(1.5), rounded to 88. On day
  // 0 the sine is 0, so `weakestSignal` agrees with the weakest value of that day.
  return Math.round(middleOf(id, isWeak) + (SIGNALS[id]?.[1] ?? 2) * Math.sin(day / 4));
}
const weakPanels = (world: World) =>
  new Set(
    world
      .of(events)
      .filter(({ kind }) => kind === 'poorSignal')
      .map(({ panel_id }) => panel_id),
  );

function valuesOn(world: World, system: System, day: number): StatisticValues {
  const [panel] = system.panels;
  const runsOnLittle = isZNL(panel.hardware_model) || isCommunicator(panel.hardware_model);
  const signal = signalOn(world, system, day);
  // The order of the spreads matters: null for everything, then what suits the panel's connection,
  // and the exceptions last so that they win.
  return {
    ...NOTHING,
    ...(isCellular(panel) && {
      current_cell_signal: signal,
      strongest_cell_signal: signal - 2,
      weakest_cell_signal: signal + BELOW_THE_MIDDLE,
      cell_retries: day % 5 === 2 ? 2 : null,
    }),
    ...(panel.comm_type !== 'cell' && { network_retries: day % 7 === 3 ? 1 : null }),
    ac_voltage: runsOnLittle ? 121 : 138,
    dc_voltage: runsOnLittle ? 41 : 135,
    ...SPECIAL[system.id]?.(day),
  };
}

const FIRST_VERSION = 122;
const NEVER_REPORTED = 5008;

/** Whether a panel can report statistics, which older firmware can't. */
export const reportsStatistics = ({ panels: [panel] }: System): boolean =>
  Number(panel?.software_version ?? 0) >= FIRST_VERSION;
/**
 * Versions 191 to 599, and from 691 on. A missing version counts as 0 and fails.
 */
const tellsHours = ({ panels: [panel] }: System) => {
  const version = Number(panel?.software_version ?? 0);
  return isCellular(panel) && version >= 191 && (version < 600 || version >= 691);
};
const hasReported = (system: System) =>
  system.id !== NEVER_REPORTED &&
  reportsStatistics(system) &&
  system.panels[0].online &&
  !!system.panels[0].arming_system;

/** The moments of something that repeats, the newest first, with their distance from the start in days. */
function moments(world: World, { created_at }: System, first: number, gap: number, count: number) {
  // The last step counted from `first` that isn't after the clock's time, so new rows appear as
  // the clock advances and old ones keep their times. Moments before the system's creation are
  // dropped after counting, so a new system gets fewer than `count`.
  const newest = first + Math.floor((world.clock.now() - first) / gap) * gap;
  return Array.from({ length: count }, (_, place) => newest - place * gap)
    .filter((at) => at >= Date.parse(created_at))
    .map((at) => ({ at: new Date(at).toISOString(), day: (first - at) / DAY }));
}

/** A report that was requested. */
interface Message extends Pick<RefreshedStatistic, 'created_at' | 'cell_roaming'> {
  readonly id: number;
  readonly panelId: number;
  readonly values: StatisticValues;
}
export const messages = () => new Table<Message>(112_001);

/** The reports of a panel, the newest first: one each day, and those that were requested. */
export function dailyReports(world: World, system: System): PanelStatistic[] {
  const asked = world.of(messages).filter(({ panelId }) => panelId === system.id);
  const sent = asked.map(({ created_at, values }) => ({ reported_at: created_at, ...values }));
  if (!hasReported(system)) return sent.toReversed();
  const daily = moments(world, system, world.start - HOUR, DAY, DAYS).map(({ at, day }) => ({
    reported_at: at,
    ...valuesOn(world, system, day),
  }));
  // Sorting puts a requested report among the daily ones by its time.
  return [...sent, ...daily].toSorted((a, b) => Date.parse(b.reported_at) - Date.parse(a.reported_at));
}

/** The panel reports its current values, which are a little different each time. */
export function reportNow(world: World, system: System): Message {
  const place = world.of(messages).filter(({ panelId }) => panelId === system.id).length;
  const change = 1 + (place % 2);
  // Null has to stay null, as adding to it would make a number. A signal of 76 becomes 77 on the
  // first request and 78 on the second.
  const changed = (value: number | null) => value && value + change;
  const values = valuesOn(world, system, 0);
  const lacksBattery = system.id === 5007 && place % 2 === 1;
  return world.of(messages).add({
    panelId: system.id,
    created_at: new Date(world.clock.now()).toISOString(),
    values: {
      ...values,
      current_cell_signal: changed(values.current_cell_signal),
      weakest_cell_signal: changed(values.weakest_cell_signal),
      ac_voltage: changed(values.ac_voltage),
      dc_voltage: lacksBattery ? null : changed(values.dc_voltage),
    },
    cell_roaming: isCellular(system.panels[0]) ? Boolean(system.panels[0].country_code) : null,
  });
}

const TOWERS = ['16', '17', '18'];
const MARKED_TOWERS = ['16', '<b>17</b>', '18'];

/** The signal of each hour, the newest first. */
export function hourlySignals(world: World, system: System): HourlySignalRow[] {
  if (!hasReported(system) || !tellsHours(system)) return [];
  const towers = system.id === 5001 ? MARKED_TOWERS : TOWERS;
  // Undefined equals no date, so other panels lose no hours below.
  const silentDay = system.id === 5001 ? world.daysAgo(9).slice(0, 10) : undefined;
  return moments(world, system, world.start, HOUR, HOURS)
    .filter(({ at }) => at.slice(0, 10) !== silentDay)
    .map(({ at, day }) => {
      // The UTC hour picks the tower: 0 to 7 the first, 8 to 15 the second, then the third. It
      // also adds 0 to 3 to the signal: hour 7 adds 35 % 4 = 3.
      const hour = new Date(at).getUTCHours();
      return {
        reported_at: at,
        hour,
        current_cell_signal: signalOn(world, system, day) + ((hour * 5) % 4),
        cell_tower_id: towers[Math.floor(hour / 8)],
      };
    });
}
