import type { ArmedStatus } from '@/common/api/panels';
import type { World } from '../../core/world';
import { panelOf } from '../../panels/panels';
import type { System } from '../systems/systems';

interface ArmingState {
  readonly armed: Set<number>;
  /** The armed areas in the panel's last report. Undefined if it was never asked. */
  known?: ReadonlySet<number>;
}

const ARMED_AT_THE_START: Readonly<Record<number, readonly number[]>> = { 5002: [1, 2, 3, 4, 5] };
const NEVER_ASKED = 5008;

const armingStates = () => new Map<number, ArmingState>();

/** Which areas of a panel are armed, and what the cloud knows of that. */
export function armingStateOf(world: World, { id, panels: [panel] }: System): ArmingState {
  const all = world.of(armingStates);
  const armed = new Set(ARMED_AT_THE_START[id]);
  const isKnown = panel?.arming_system && id !== NEVER_ASKED;
  const state = all.get(id) ?? { armed, known: isKnown ? new Set(armed) : undefined };
  all.set(id, state);
  return state;
}

/** The panel reports to the cloud which areas are armed. */
export function report(state: ArmingState): ReadonlySet<number> {
  return (state.known = new Set(state.armed));
}

/** The areas in the panel's own programming, by number. */
export const areasOf = (world: World, { id }: System) =>
  (panelOf(world, id)?.own.list('area_informations') ?? []).map(({ number, name }) => ({
    number: Number(number),
    name: String(name),
  }));

/** What the status is called when exactly these areas are armed. */
const MODES: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  HA: { '1': 'HOME', '1,2,3': 'AWAY' },
  HSA: { '1': 'HOME', '1,2': 'SLEEP', '1,2,3': 'AWAY' },
  AP: { '1': 'PERIMETER', '1,2': 'ALL' },
};

export function armedStatus(world: World, system: System, armed: ReadonlySet<number>): ArmedStatus {
  const { arming } = system.known;
  const areas = areasOf(world, system);
  const numbers = areas.flatMap(({ number }) => (armed.has(number) ? number : [])).join(',');
  return {
    armed_areas: numbers || null,
    armed_mode: numbers ? (MODES[arming]?.[numbers] ?? 'ARMED') : 'OFF',
    arming_system: arming,
    area_statuses: areas.map((area) => ({ ...area, armed_status: armed.has(area.number) ? 'armed' : 'disarmed' })),
  };
}
